import {
  asIntOrNull,
  coerceToInt,
  decodeJsonMap,
  type JsonMap,
  optionalBool,
  optionalInt,
  optionalText,
  requiredText,
} from '#core/json.ts';
import { type EquippedItems, newUserProfile, type UserProfile } from './user_profile.ts';
import { roomUserWire as wire } from './wire.ts';

const AVATAR_FRAME = 1;

/** What a person has earned in one room. */
export interface RoomRank {
  /** 0 for none, up to 3. */
  readonly level: number;
  /** How close a friend of the room: 0 for none, from 1 to 10 each with a finer sign. */
  readonly points: number;
  /** For keeping the level: 0 for none, up to 3. */
  readonly bonus: number;
  /** A friend for good, which shows from 3 points on. */
  readonly lasting: boolean | null;
}

/** Somebody in a live room. */
export interface UserInfo extends UserProfile {
  readonly rank: RoomRank;
  /** 1 to 3 for those who have given the room most. */
  readonly honorCount: number | null;
  /** What comes with their name, and what is played, as they come in: ids in the material catalogue. */
  readonly bannerId: number | null;
  readonly entranceEffectId: number | null;
  /** The larger, the further ahead among those who are there; `orderWeight` decides between equals. */
  readonly priorityScore: number;
  readonly orderWeight: number | null;
  readonly title: string | null;
  /** The room server wants them shown among those who are there. */
  readonly listed: boolean | null;
}

const unranked = {
  rank: { level: 0, points: 0, bonus: 0, lasting: null },
  honorCount: null,
  bannerId: null,
  entranceEffectId: null,
  priorityScore: 0,
  orderWeight: null,
  title: null,
  listed: null,
};

/** Somebody of whom the room server has not told. */
export function newUserInfoFromProfile(profile: UserProfile): UserInfo {
  return { ...unranked, ...profile };
}

/** Fails without an id, or when a member is of another kind than it should be. */
export function readUserInfoFromJson(value: unknown): UserInfo {
  const map = decodeJsonMap(value);
  return {
    ...readRoomUserProfile(map),
    rank: {
      level: optionalInt(map, wire.rankLevel) ?? 0,
      points: asIntOrNull(map[wire.rankPoints]) ?? 0,
      bonus: optionalInt(map, wire.rankBonus) ?? 0,
      lasting: optionalBool(map, wire.rankLasting),
    },
    honorCount: optionalInt(map, wire.honorCount),
    bannerId: optionalInt(decodeJsonMap(map[wire.entrance]), wire.bannerId),
    entranceEffectId: optionalInt(map, wire.entranceEffectId, wire.secondEffectId),
    priorityScore: coerceToInt(map[wire.priorityScore]) ?? 0,
    orderWeight: optionalInt(map, wire.orderWeight),
    title: optionalText(map, wire.title),
    listed: optionalBool(map, wire.listed),
  };
}

function readRoomUserProfile(map: JsonMap): UserProfile {
  return newUserProfile({
    id: requiredText(map, wire.userId),
    avatarUrl: optionalText(map, wire.avatarUrl, wire.picture),
    displayName: optionalText(map, wire.displayName),
    level: optionalInt(map, wire.level),
    grade: optionalInt(map, wire.grade),
    hostLevel: optionalInt(map, wire.hostLevel),
    nobleId: optionalInt(map, wire.nobleId),
    nameDecorationId: coerceToInt(map[wire.nameDecorationId]),
    equipped: readRoomUserItems(map),
    cardSkinId: optionalInt(map, wire.cardSkinId),
    vip: optionalBool(map, wire.vip),
    certified: optionalBool(map, wire.certified),
    masked: optionalBool(map, wire.masked, wire.hidden),
  });
}

/** The room server says only that a person wears a label, not which. */
function readRoomUserItems(map: JsonMap): EquippedItems {
  return {
    labelId: map[wire.label] === wire.noLabel ? null : -1,
    badgeId: optionalInt(map, wire.badgeId),
    avatarFrameId: readAvatarFrameId(map[wire.worn]),
    bubbleId: optionalInt(map, wire.bubbleId),
  };
}

function readAvatarFrameId(worn: unknown): number | null {
  if (!Array.isArray(worn)) return null;
  const frame = worn
    .map(decodeJsonMap)
    .find((item) => item[wire.wornKind] === AVATAR_FRAME && item[wire.wornId] != null);
  return frame ? optionalInt(frame, wire.wornId) : null;
}

/** Shown among those who are there and those who come. */
export function hasAnyUserFlag({ vip, certified, listed }: UserInfo): boolean {
  return vip === true || certified === true || listed === true;
}

/** Their coming is worth a line of its own. */
export function isNotableUser(user: UserInfo): boolean {
  return (
    (user.grade ?? 0) >= 3 ||
    user.masked === true ||
    user.rank.level >= 2 ||
    user.rank.bonus >= 1 ||
    (user.honorCount ?? 0) >= 1 ||
    (user.entranceEffectId ?? 0) >= 1
  );
}

/** By what decides who stands ahead, the most important first; more of it comes before less. */
const rankKeys: readonly ((user: UserInfo) => number | null)[] = [
  ({ rank }) => rank.level,
  ({ priorityScore }) => priorityScore,
  ({ grade }) => grade,
  ({ masked }) => Number(masked),
  ({ honorCount }) => honorCount,
  ({ level }) => level,
  ({ orderWeight }) => orderWeight,
];

/** Negative when the first one stands ahead. */
export function compareUserRank(one: UserInfo, other: UserInfo): number {
  for (const key of rankKeys) {
    const difference = (key(other) ?? 0) - (key(one) ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}
