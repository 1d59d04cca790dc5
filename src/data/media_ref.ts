import { enumeration, type MemberOf } from '#core/enumeration.ts';

/**
 * The format of an animation's file: an archive that holds one, a movie that the page draws, or a video with
 * transparency.
 */
type MediaFileKind = 'archive' | 'movie' | 'vap' | 'other';

/** The address of an animation and the format of its file. */
export interface MediaRef {
  readonly address: string;
  readonly fileKind: MediaFileKind;
}

const endings: readonly (readonly [string, MediaFileKind])[] = [
  ['.zip', 'archive'],
  ['.svga', 'movie'],
  ['mp4', 'vap'],
];

/** Null for a missing or empty address. The extension before the query decides the kind. */
export function readMediaRef(address: string | null): MediaRef | null {
  if (!address) return null;
  const [file = ''] = address.split('?', 1);
  return { address, fileKind: endings.find(([ending]) => file.endsWith(ending))?.[1] ?? 'other' };
}

/**
 * How an effect is shown: a picture in the middle or at the lower edge of the screen, an animation or a video.
 * Stickers, masks and filters are drawn into the host's camera picture, on the host's device.
 */
export const EffectKind = enumeration('EffectKind', {
  unknown: { code: -1 },
  plain: { code: 0 },
  picture: { code: 1 },
  lowPicture: { code: 2 },
  sticker: { code: 3 },
  mask: { code: 4 },
  filter: { code: 5 },
  movie: { code: 7 },
  video: { code: 9 },
});
export type EffectKind = MemberOf<typeof EffectKind>;

export interface Effect {
  readonly kind: EffectKind;
  readonly media: MediaRef;
}

const cameraEffects = new Set<EffectKind>([EffectKind.sticker, EffectKind.mask, EffectKind.filter]);

export const changesCameraPicture = ({ kind }: Pick<Effect, 'kind'>): boolean => cameraEffects.has(kind);

/** Reads an effect from its address and kind; null without an address. */
export function readEffect(address: string | null, kind: unknown): Effect | null {
  const media = readMediaRef(address);
  return media && { media, kind: EffectKind.withCode(kind, EffectKind.unknown) };
}
