import { textTable } from '#core/text_table.ts';

/** A room or post that can be played. */
export const playbackWire = textTable({
  id: 'id',
  streamUrl: 'streamUrl',
  available: 'available',
  muted: 'muted',
  entry: 'entry',
  price: 'price',
  owner: 'owner',
  kind: 'kind',
});

/** A post in a list, with its author's profile in the same map, and a category of posts. */
export const itemWire = textTable({
  id: 'id',
  imageUrl: 'imageUrl',
  coverUrl: 'coverUrl',
  caption: 'caption',
  count: 'count',
  kind: 'kind',
  categoryId: 'categoryId',
  name: 'name',
  categoryName: 'categoryName',
  itemCount: 'itemCount',
  pressedImageUrl: 'pressedImageUrl',
  videoUrl: 'videoUrl',
  offer: 'offer',
  price: 'price',
  takesTickets: 'takesTickets',
  ticketCost: 'ticketCost',
  ownTickets: 'ownTickets',
  unlocked: 'unlocked',
});

/** Records that one page passes to another. */
export const handoverWire = textTable({
  id: 'id',
  coverUrl: 'coverUrl',
  title: 'title',
  description: 'description',
  cornerLabel: 'cornerLabel',
  tags: 'tags',
  lastClip: 'lastClip',
  position: 'position',
  seconds: 'seconds',
  url: 'url',
  caption: 'caption',
  clipCount: 'clipCount',
  waitingClips: 'waitingClips',
  wholePrice: 'wholePrice',
  clipPrice: 'clipPrice',
  freeClips: 'freeClips',
});

export const clipWire = textTable({
  id: 'id',
  mediaKey: 'mediaKey',
  title: 'title',
  coverUrl: 'coverUrl',
  number: 'number',
  seconds: 'seconds',
  playable: 'playable',
});

/** Series of clips, as viewers see them. */
export const seriesClipWire = textTable({
  id: 'id',
  title: 'title',
  status: 'status',
  playCount: 'playCount',
  clips: 'clips',
  clipId: 'clipId',
  number: 'number',
  coverUrl: 'coverUrl',
  seconds: 'seconds',
  free: 'free',
  limited: 'limited',
  unlocked: 'unlocked',
  author: 'author',
  liked: 'liked',
  likeCount: 'likeCount',
  videoUrl: 'videoUrl',
  clipPrice: 'clipPrice',
  wholePrice: 'wholePrice',
  offerUrl: 'offerUrl',
});
