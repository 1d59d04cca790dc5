import {
  type CatalogueEntry,
  type ConfigListBundle,
  DecorationPlace,
  DecorationReason,
} from '#data/config_list_bundle.ts';
import type { UserInfo } from '#data/user_info.ts';
import type { UserProfile } from '#data/user_profile.ts';

/** The one thing that is drawn around a person's picture, or at its edge. */
export type AvatarDecoration =
  | { readonly kind: 'frame'; readonly entry: CatalogueEntry }
  /** For high noble ranks without a frame of their own in the catalogue: 6 and 7. */
  | { readonly kind: 'nobleFrame'; readonly rank: number }
  /** For the room's knights without a frame of their own in the catalogue: 1 to 3. */
  | { readonly kind: 'knightFrame'; readonly level: number }
  /** For the noble ranks below: 1 to 5. */
  | { readonly kind: 'nobleBadge'; readonly rank: number }
  | { readonly kind: 'vipBadge' }
  /** For those who have given the room most: 1 to 3. */
  | { readonly kind: 'honorBadge'; readonly honor: number };

export interface AvatarLook {
  /** The person shows neither name nor picture. */
  readonly masked?: boolean;
  /** Where there is no frame, a small sign may stand at the edge. */
  readonly badges?: boolean;
  /** Shown as somebody of a room: what they have earned there comes first. */
  readonly inRoom?: Partial<Pick<UserInfo, 'rank' | 'honorCount'>>;
}

const FIRST_FRAMED_RANK = 6;
const HIGHEST_FRAME = 7;
const HIGHEST_IN_ROOM = 3;

type Worn = Pick<UserProfile, 'equipped' | 'grade' | 'nobleId' | 'vip' | 'decorationsHidden'>;

/** What the person chose comes first, then what they have earned. */
export function findAvatarDecoration(
  catalogue: Pick<ConfigListBundle, 'decorations'> | null,
  { equipped, grade, nobleId, vip, decorationsHidden }: Worn,
  { masked = false, badges = true, inRoom: { rank, honorCount } = {} }: AvatarLook = {},
): AvatarDecoration | null {
  const find = (reason: DecorationReason, id: number | null | undefined) => {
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
  const noble = Math.min(nobleId ?? 0, HIGHEST_FRAME);
  const knight = Math.min(rank?.level ?? 0, HIGHEST_IN_ROOM);
  const honor = Math.min(honorCount ?? 0, HIGHEST_IN_ROOM);
  return (
    find(DecorationReason.knightBonus, rank?.bonus) ??
    find(DecorationReason.knight, rank?.level) ??
    (knight >= 1 ? ({ kind: 'knightFrame', level: knight } as const) : undefined) ??
    find(DecorationReason.equipped, equipped.avatarFrameId) ??
    find(DecorationReason.noble, nobleId) ??
    (noble >= FIRST_FRAMED_RANK ? ({ kind: 'nobleFrame', rank: noble } as const) : undefined) ??
    (badges && noble >= 1 ? ({ kind: 'nobleBadge', rank: noble } as const) : undefined) ??
    find(DecorationReason.grade, grade) ??
    (badges && vip ? ({ kind: 'vipBadge' } as const) : undefined) ??
    (badges && honor >= 1 ? ({ kind: 'honorBadge', honor } as const) : null)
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
