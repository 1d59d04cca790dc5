import { textTable } from '#core/text_table.ts';

export const bannerWire = textTable({ id: 'id', imageUrl: 'imageUrl', linkUrl: 'linkUrl', kind: 'kind' });

/** The material catalogue and its records. */
export const catalogueWire = textTable({
  gifts: 'gifts',
  giftTabs: 'giftTabs',
  badges: 'badges',
  bubbles: 'bubbles',
  decorations: 'decorations',
  entranceEffects: 'entranceEffects',
  cardSkins: 'cardSkins',
  eventKinds: 'eventKinds',
  levelBorders: 'levelBorders',
  namedPictures: 'namedPictures',
  entranceBanners: 'entranceBanners',
  materials: 'materials',

  id: 'id',
  name: 'name',
  imageUrl: 'imageUrl',
  movieUrl: 'movieUrl',
  topImageUrl: 'topImageUrl',
  topMovieUrl: 'topMovieUrl',
  bottomImageUrl: 'bottomImageUrl',
  bottomMovieUrl: 'bottomMovieUrl',
  place: 'place',
  reason: 'reason',
  width: 'width',
  height: 'height',
  ids: 'ids',
  forMasked: 'forMasked',
  level: 'level',
  url: 'url',
  kind: 'kind',
});

/** A voice recording in which someone introduces themselves, in the same map as their profile. */
export const voiceClipWire = textTable({ url: 'voiceUrl', seconds: 'voiceSeconds' });
