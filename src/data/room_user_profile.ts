/*
 * Turns the room server's map of a person into the same `UserProfile` that the rest of the program
 * uses, by way of `newUserProfile`. Worn items are gathered separately, and the avatar frame has
 * to be searched for in a list of mixed items.
 */
import {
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

/** A person as the room server tells of one: with the values of a profile that a room shows. */
export function readRoomUserProfile(map: JsonMap): UserProfile {
  // Only the id is required: without it the reading throws.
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

/**
 * Gives the id of the first frame that has one. With kinds and ids 2/5, 1/none and 1/8, the first
 * is filtered out, the second yields null, and the result is 8.
 */
function readAvatarFrameId(worn: unknown): number | null {
  if (!Array.isArray(worn)) return null;
  // The comparison is strict: a kind sent as the text '1' does not count as a frame.
  const frames = worn.map(decodeJsonMap).filter((item) => item[wire.wornKind] === AVATAR_FRAME);
  return frames.map((frame) => optionalInt(frame, wire.wornId)).find((id) => id !== null) ?? null;
}
