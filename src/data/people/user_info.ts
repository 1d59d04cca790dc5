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
import { optionalName } from './person_name.ts';
import { type EquippedItems, newUserProfile, type UserProfile } from './user_profile.ts';
import { roomUserWire as wire } from './wire.ts';

const AVATAR_FRAME = 1;

/** A person's rank in one room. */
export interface RoomRank {
  /** From 1 to 3; 0 for none. */
  readonly level: number;
  /** Closeness to the room, from 1 to 10, each with its own sign; 0 for none. */
  readonly points: number;
  /** The bonus for keeping the level, from 1 to 3; 0 for none. */
  readonly bonus: number;
  /** A permanent friend of the room; shown from 3 points on. */
  readonly lasting: boolean | null;
}

/** Someone in a live room. */
export interface UserInfo extends UserProfile {
  readonly rank: RoomRank;
  /** 1 to 3 for the people who have given the room most. */
  readonly honorCount: number | null;
  /** The banner and the animation shown when they enter: ids in the material catalogue. */
  readonly bannerId: number | null;
  readonly entranceEffectId: number | null;
  /** Sorts the room's audience, highest first; `orderWeight` decides between equal scores. */
  readonly priorityScore: number;
  readonly orderWeight: number | null;
  readonly title: string | null;
  /** The room server wants them in the list of the audience. */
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

/** Creates the room form of a person whom the room server has not described. */
export function newUserInfoFromProfile(profile: UserProfile): UserInfo {
  return { ...unranked, ...profile };
}

/** Throws without an id, or when a member has the wrong type. */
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
    displayName: optionalName(map, wire.displayName),
    level: optionalInt(map, wire.level),
    grade: optionalInt(map, wire.grade),
    hostLevel: optionalInt(map, wire.hostLevel),
    nobleId: optionalInt(map, wire.nobleId),
    nameDecorationId: coerceToInt(map[wire.nameDecorationId]),
    equipped: readRoomUserItems(map),
    cardSkinId: optionalInt(map, wire.cardSkinId),
    vip: optionalBool(map, wire.vip),
    vipLevel: optionalInt(map, wire.vipLevel),
    certified: optionalBool(map, wire.certified),
    masked: optionalBool(map, wire.masked, wire.hidden),
  });
}

/** The room server only says whether a person wears a label, not which one. */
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

/** Whether the person appears in the audience list and when entering. */
export function hasAnyUserFlag({ vip, certified, listed }: UserInfo): boolean {
  return vip === true || certified === true || listed === true;
}

/** Whether their arrival gets its own chat line. */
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

/** Criteria for sorting people in a room, the most important first; higher values come first. */
const rankKeys: readonly ((user: UserInfo) => number | null)[] = [
  ({ rank }) => rank.level,
  ({ priorityScore }) => priorityScore,
  ({ grade }) => grade,
  ({ vip }) => Number(vip),
  ({ honorCount }) => honorCount,
  ({ level }) => level,
  ({ orderWeight }) => orderWeight,
];

/** Negative when `one` comes first. */
export function compareUserRank(one: UserInfo, other: UserInfo): number {
  for (const key of rankKeys) {
    const difference = (key(other) ?? 0) - (key(one) ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}
