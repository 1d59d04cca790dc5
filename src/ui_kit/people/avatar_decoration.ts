import {
  type CatalogueEntry,
  type ConfigListBundle,
  DecorationPlace,
  DecorationReason,
} from '#data/config_list_bundle.ts';
import type { UserProfile } from '#data/user_profile.ts';

/** The one thing that is drawn around a person's picture, or at its edge. */
export type AvatarDecoration =
  | { readonly kind: 'frame'; readonly entry: CatalogueEntry }
  /** For high grades without a frame of their own in the catalogue. */
  | { readonly kind: 'gradeFrame'; readonly grade: number }
  | { readonly kind: 'gradeBadge'; readonly grade: number }
  | { readonly kind: 'vipBadge' };

export interface AvatarLook {
  /** The person shows neither name nor picture. */
  readonly masked?: boolean;
  /** Where there is no frame, a small sign may stand at the edge. */
  readonly badges?: boolean;
}

const FIRST_FRAMED_GRADE = 6;
const HIGHEST_FRAME = 7;

type Worn = Pick<UserProfile, 'equipped' | 'grade' | 'nobleId' | 'vip' | 'decorationsHidden'>;

/** What the person chose comes first, then what they have earned. */
export function findAvatarDecoration(
  catalogue: Pick<ConfigListBundle, 'decorations'> | null,
  { equipped, grade, nobleId, vip, decorationsHidden }: Worn,
  { masked = false, badges = true }: AvatarLook = {},
): AvatarDecoration | null {
  const find = (reason: DecorationReason, id: number | null) => {
    if ((id ?? 0) < 1) return undefined;
    const entry = catalogue?.decorations.find(
      (one) =>
        one.place === DecorationPlace.avatar &&
        one.reason === reason &&
        one.ids.includes(id ?? 0) &&
        (!masked || one.forMasked === true),
    );
    return entry && canBeDrawn(entry) ? ({ kind: 'frame', entry } as const) : undefined;
  };
  if (masked) {
    return (decorationsHidden === false && find(DecorationReason.equipped, equipped.avatarFrameId)) || null;
  }
  const earned = grade ?? 0;
  const gradeFrame = { kind: 'gradeFrame', grade: Math.min(earned, HIGHEST_FRAME) } as const;
  return (
    find(DecorationReason.equipped, equipped.avatarFrameId) ??
    find(DecorationReason.grade, grade) ??
    (earned >= FIRST_FRAMED_GRADE ? gradeFrame : undefined) ??
    (badges && earned >= 1 ? ({ kind: 'gradeBadge', grade: earned } as const) : undefined) ??
    find(DecorationReason.noble, nobleId) ??
    (badges && vip ? ({ kind: 'vipBadge' } as const) : null)
  );
}

const canBeDrawn = ({ movie, imageUrl, width, height }: CatalogueEntry) =>
  movie !== null || Boolean(imageUrl && width && height);

/** Frames are drawn around a picture of this size. */
const CANVAS = 240;

/** How large picture and frame are, in a square place: a frame that would not fit makes the picture smaller. */
export function fitAvatarSize(size: number, place: number, frame: { width: number; height: number }) {
  const [width, height] = [frame.width / CANVAS, frame.height / CANVAS];
  const picture = Math.min(size, place / width, place / height);
  return { picture, width: width * picture, height: height * picture };
}
