import {
  type CatalogueEntry,
  type ConfigListBundle,
  DecorationPlace,
  DecorationReason,
} from '#data/config_list_bundle.ts';
import type { UserInfo } from '#data/people/user_info.ts';
import type { UserProfile } from '#data/people/user_profile.ts';

/** The frame around a person's picture, or the badge at its edge. A picture has one at most. */
export type AvatarDecoration =
  | { readonly kind: 'frame'; readonly entry: CatalogueEntry }
  /** For the noble ranks 6 and 7, if the catalogue has no frame for them. */
  | { readonly kind: 'nobleFrame'; readonly rank: number }
  /** For the room's knights of level 1 to 3, if the catalogue has no frame for them. */
  | { readonly kind: 'knightFrame'; readonly level: number }
  | { readonly kind: 'podiumFrame'; readonly place: number }
  /** For the noble ranks 1 to 5. */
  | { readonly kind: 'nobleBadge'; readonly rank: number }
  | { readonly kind: 'vipBadge' }
  /** For the room's top givers, level 1 to 3. */
  | { readonly kind: 'honorBadge'; readonly honor: number };

export interface AvatarLook {
  /** The person hides their name and picture. */
  readonly masked?: boolean;
  /** Whether a picture without a frame may have a small badge at its edge. */
  readonly badges?: boolean;
  /** What the person has earned in the current room, which takes precedence. */
  readonly inRoom?: Partial<Pick<UserInfo, 'rank' | 'honorCount'>>;
  /** The person's place on a podium, whose frame replaces their own. */
  readonly podium?: number;
}

const MIN_FRAMED_RANK = 6;
export const MAX_NOBLE_RANK = 7;
const MAX_ROOM_LEVEL = 3;

type Worn = Pick<UserProfile, 'equipped' | 'grade' | 'nobleId' | 'vip' | 'decorationsHidden'>;

/** Finds the decoration with the highest precedence: the room's, the chosen one, then the earned ones. */
export function findAvatarDecoration(
  catalogue: Pick<ConfigListBundle, 'decorations'> | null,
  { equipped, grade, nobleId, vip, decorationsHidden }: Worn,
  { masked = false, badges = true, inRoom: { rank, honorCount } = {}, podium }: AvatarLook = {},
): AvatarDecoration | null {
  if (podium) return { kind: 'podiumFrame', place: podium };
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
  const noble = Math.min(nobleId ?? 0, MAX_NOBLE_RANK);
  const knight = Math.min(rank?.level ?? 0, MAX_ROOM_LEVEL);
  const honor = Math.min(honorCount ?? 0, MAX_ROOM_LEVEL);
  return (
    find(DecorationReason.knightBonus, rank?.bonus) ??
    find(DecorationReason.knight, rank?.level) ??
    (knight >= 1 ? ({ kind: 'knightFrame', level: knight } as const) : undefined) ??
    find(DecorationReason.equipped, equipped.avatarFrameId) ??
    find(DecorationReason.noble, nobleId) ??
    (noble >= MIN_FRAMED_RANK ? ({ kind: 'nobleFrame', rank: noble } as const) : undefined) ??
    (badges && noble >= 1 ? ({ kind: 'nobleBadge', rank: noble } as const) : undefined) ??
    find(DecorationReason.grade, grade) ??
    (badges && vip ? ({ kind: 'vipBadge' } as const) : undefined) ??
    (badges && honor >= 1 ? ({ kind: 'honorBadge', honor } as const) : null)
  );
}

const canBeDrawn = ({ movie, imageUrl, width, height }: CatalogueEntry) =>
  movie !== null || Boolean(imageUrl && width && height);

/** The size of the picture that frames are designed for. */
const CANVAS = 240;

/** Computes the sizes of picture and frame in a square. The picture shrinks where its frame would not fit. */
export function fitAvatarSize(size: number, place: number, frame: { width: number; height: number }) {
  const [width, height] = [frame.width / CANVAS, frame.height / CANVAS];
  const picture = Math.min(size, place / width, place / height);
  return { picture, width: width * picture, height: height * picture };
}
