/*
 * Reads one playable room or recording from a map. The kind is checked first and then left out of
 * the result. The owner is a nested map read as a profile, so an owner without an id fails the
 * whole record.
 */
import { decodeJsonMap, JsonReadError, requiredInt, requiredText } from '#core/json.ts';
import { RecordKind } from './labeled_item.ts';
import { readUserProfileFromMap, type UserProfile } from './user_profile.ts';
import { playbackWire as wire } from './wire.ts';

/** What is needed to play a live room or its recording. */
export interface PlaybackRecord {
  readonly id: string;
  readonly streamUrl: string;
  readonly available: boolean;
  readonly muted: boolean;
  /** What coming in costs, where it costs something. */
  readonly entryPrice: number | null;
  readonly owner: UserProfile;
}

export function readProfileEntryFromJson(value: unknown): PlaybackRecord {
  const map = decodeJsonMap(value);
  // Codes 0 and 7 pass; another one, such as 3, throws before other members are read.
  if (!RecordKind.withCode(map[wire.kind])) throw new JsonReadError(`${wire.kind}: unknown`);
  // `available` needs true itself and `muted` the number 1; other values give false.
  return {
    id: requiredText(map, wire.id),
    streamUrl: requiredText(map, wire.streamUrl),
    available: map[wire.available] === true,
    muted: map[wire.muted] === 1,
    entryPrice: map[wire.entry] == null ? null : requiredInt(decodeJsonMap(map[wire.entry]), wire.price),
    owner: readUserProfileFromMap(map[wire.owner]),
  };
}
