import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { parseIsoDate } from '#core/iso_date.ts';
import {
  coerceToInt,
  decodeJsonMap,
  filledText,
  type JsonMap,
  optionalBool,
  optionalInt,
  optionalText,
  readJsonList,
  requiredText,
} from '#core/json.ts';
import type { ChatId, UserId } from '../ids.ts';
import { optionalName } from './person_name.ts';
import { profileWire as wire } from './wire.ts';

export const Gender = enumeration('Gender', { male: { code: 'male' }, female: { code: 'female' } });
export type Gender = MemberOf<typeof Gender>;

/** A person's places in the rankings, each with the page that explains it. */
interface ProfileRanks {
  readonly day: number | null;
  readonly dayUrl: string | null;
  readonly month: number | null;
  readonly monthUrl: string | null;
}

/** What a person wears: ids in the material catalogue. */
export interface EquippedItems {
  /** The id of a label in the signed-in person's settings. Negative for a label that is not known here. */
  readonly labelId: number | null;
  readonly badgeId: number | null;
  readonly avatarFrameId: number | null;
  readonly bubbleId: number | null;
}

/** A person as others see them. A value that the service did not send is null, which differs from zero and false. */
export interface UserProfile {
  readonly id: UserId;
  /** The person's id in chats. */
  readonly aliasId: ChatId | null;
  readonly avatarUrl: string | null;
  readonly displayName: string | null;
  readonly gender: Gender | null;
  readonly birthday: Date | null;
  readonly signature: string | null;
  readonly location: string | null;
  /** Whether the signed-in person follows them. */
  readonly followed: boolean | null;
  readonly followingCount: number | null;
  readonly followerCount: number | null;
  readonly likedCount: number | null;
  readonly ranks: ProfileRanks;
  readonly level: number | null;
  /** A grade from 0 to over 100 for what the person has given. */
  readonly grade: number | null;
  /** Above zero for people who host rooms. */
  readonly hostLevel: number | null;
  readonly nobleId: number | null;
  readonly nameDecorationId: number | null;
  readonly cardSkinId: number | null;
  readonly equipped: EquippedItems;
  readonly vip: boolean | null;
  /** The level of a member, from 1 to over 200. */
  readonly vipLevel: number | null;
  readonly certified: boolean | null;
  /** The person is anonymous: shown without name and picture. */
  readonly masked: boolean | null;
  /** While anonymous, also hides decorations. */
  readonly decorationsHidden: boolean | null;
}

const unknown: Omit<UserProfile, 'id'> = {
  aliasId: null,
  avatarUrl: null,
  displayName: null,
  gender: null,
  birthday: null,
  signature: null,
  location: null,
  followed: null,
  followingCount: null,
  followerCount: null,
  likedCount: null,
  ranks: { day: null, dayUrl: null, month: null, monthUrl: null },
  level: null,
  grade: null,
  hostLevel: null,
  nobleId: null,
  nameDecorationId: null,
  cardSkinId: null,
  equipped: { labelId: null, badgeId: null, avatarFrameId: null, bubbleId: null },
  vip: null,
  vipLevel: null,
  certified: null,
  masked: null,
  decorationsHidden: null,
};

/** Creates a profile of which only some members are known. */
export function newUserProfile(known: Pick<UserProfile, 'id'> & Partial<UserProfile>): UserProfile {
  return { ...unknown, ...known };
}

/** Throws without an id, or when a member has the wrong type. */
export function readUserProfileFromMap(value: unknown): UserProfile {
  const map = decodeJsonMap(value);
  const cardSkinId = map[wire.cardSkinId];
  return {
    id: requiredText(map, wire.userId),
    aliasId: optionalText(map, wire.aliasId),
    avatarUrl: filledText(map, wire.avatarUrl, wire.headImage),
    displayName: optionalName(map, wire.displayName, wire.nickname),
    gender: Gender.withCode(map[wire.gender]) ?? null,
    birthday: parseIsoDate(optionalText(map, wire.birthday) ?? ''),
    signature: optionalText(map, wire.signature),
    location: optionalText(map, wire.location),
    followed: optionalBool(map, wire.followed, wire.inFollowing),
    followingCount: optionalInt(map, wire.followingCount),
    followerCount: optionalInt(map, wire.followerCount),
    likedCount: optionalInt(map, wire.likedCount),
    ranks: readProfileRanks(map),
    level: optionalInt(map, wire.level, wire.userLevel),
    grade: optionalInt(map, wire.grade, wire.memberGrade),
    hostLevel: optionalInt(map, wire.hostLevel, wire.broadcasterLevel),
    nobleId: optionalInt(map, wire.nobleId),
    nameDecorationId: coerceToInt(map[wire.nameDecorationId]),
    cardSkinId: typeof cardSkinId === 'number' ? coerceToInt(Math.trunc(cardSkinId)) : null,
    equipped: readEquippedItems(map),
    vip: optionalBool(map, wire.vip),
    vipLevel: optionalInt(map, wire.vipLevel),
    certified: optionalBool(map, wire.certified),
    masked: optionalBool(map, wire.masked, wire.incognito),
    decorationsHidden: optionalBool(map, wire.decorationsHidden, wire.incognito),
  };
}

function readProfileRanks(map: JsonMap): ProfileRanks {
  return {
    day: optionalInt(map, wire.dayRank),
    dayUrl: optionalText(map, wire.dayRankUrl),
    month: optionalInt(map, wire.monthRank),
    monthUrl: optionalText(map, wire.monthRankUrl),
  };
}

/** Reads them from a profile, or from the answer to a change in the shop. */
export function readEquippedItems(value: unknown): EquippedItems {
  const map = decodeJsonMap(value);
  return {
    labelId: optionalInt(map, wire.labelId, wire.wornLabelId, wire.label),
    badgeId: optionalInt(map, wire.badgeId, wire.wornBadgeId),
    avatarFrameId: optionalInt(map, wire.avatarFrameId, wire.wornFrameId, wire.frameId),
    bubbleId: optionalInt(map, wire.bubbleId),
  };
}

/** Reads the profiles of an answer, which is the list itself or a map that contains it. */
export function readUserProfileList(value: unknown): UserProfile[] {
  const map = decodeJsonMap(value);
  const list = Array.isArray(value) ? value : (map[wire.users] ?? map[wire.items]);
  return readJsonList(list, readUserProfileFromMap);
}

/** Returns a copy with the given values. A change of `followed` also changes the number of followers. */
export function copyUserProfile<T extends UserProfile>(
  profile: T,
  changes: { avatarUrl?: string; followed?: boolean; masked?: boolean },
): T {
  const followed = changes.followed ?? profile.followed;
  const moved = profile.followed === null || followed === profile.followed ? 0 : followed ? 1 : -1;
  const { followerCount } = profile;
  return {
    ...profile,
    avatarUrl: changes.avatarUrl ?? profile.avatarUrl,
    masked: changes.masked ?? profile.masked,
    followed,
    followerCount: followerCount === null ? null : Math.max(0, followerCount + moved),
  };
}
