import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, requiredInt, requiredText } from '#core/json.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { roomListWire as wire } from './wire.ts';

/** What someone found in one of a room's boxes. */
export interface BoxFind {
  readonly finder: string;
  readonly thing: string;
  readonly count: number;
}

export function readBoxFind(value: unknown): BoxFind {
  const map = decodeJsonMap(value);
  return {
    finder: requiredText(map, wire.finder),
    thing: requiredText(map, wire.thing),
    count: requiredInt(map, wire.count),
  };
}

/** A person in one of a room's rankings. */
export interface CategoryUserEntry {
  readonly user: UserProfile;
  readonly place: number;
  readonly score: number;
}

export function readCategoryUserEntry(value: unknown): CategoryUserEntry {
  const map = decodeJsonMap(value);
  return {
    user: readUserProfileFromMap(map[wire.user]),
    place: requiredInt(map, wire.place),
    score: requiredInt(map, wire.score),
  };
}

/** An entry of a room's bar of modes. */
export const RoomMode = enumeration('RoomMode', {
  plain: { code: 0 },
  tasks: { code: 1 },
  boxes: { code: 2 },
  games: { code: 3 },
  /** The list of what people found in the boxes. */
  finds: { code: 4 },
  unknown: { code: -1 },
});
export type RoomMode = MemberOf<typeof RoomMode>;

export function readRoomMode(value: unknown): RoomMode {
  return RoomMode.withCode(decodeJsonMap(value)[wire.mode], RoomMode.unknown);
}
