/*
 * Reads an entry of a list of people: the profile from the entry's own members, the room's id from
 * a map nested in it.
 */
import { decodeJsonMap, optionalText } from '#core/json.ts';
import type { RoomId } from '../ids.ts';
import { readUserProfileFromMap, type UserProfile } from './user_profile.ts';
import { listedProfileWire as wire } from './wire.ts';

/** A person in a list, with their open room. */
export interface ListedProfile {
  readonly profile: UserProfile;
  readonly roomId: RoomId | null;
}

export function readListedProfile(value: unknown): ListedProfile {
  const map = decodeJsonMap(value);
  // An empty map under `room` still hides `openRoom`, since `??` passes over only null and
  // undefined.
  const room = decodeJsonMap(map[wire.room] ?? map[wire.openRoom]);
  return { profile: readUserProfileFromMap(map), roomId: optionalText(room, wire.roomId) };
}
