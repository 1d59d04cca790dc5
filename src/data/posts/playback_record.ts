import { decodeJsonMap, JsonReadError, requiredInt, requiredText } from '#core/json.ts';
import type { RoomId } from '../ids.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { RecordKind } from './labeled_item.ts';
import { playbackWire as wire } from './wire.ts';

/** The data for playing a live room or its recording. */
export interface PlaybackRecord {
  readonly id: RoomId;
  readonly streamUrl: string;
  readonly available: boolean;
  readonly muted: boolean;
  /** The price of entering, if there is one. */
  readonly entryPrice: number | null;
  readonly owner: UserProfile;
}

/** Reads a playback record. */
export function readProfileEntryFromJson(value: unknown): PlaybackRecord {
  const map = decodeJsonMap(value);
  if (!RecordKind.withCode(map[wire.kind])) throw new JsonReadError(`${wire.kind}: unknown`);
  return {
    id: requiredText(map, wire.id),
    streamUrl: requiredText(map, wire.streamUrl),
    available: map[wire.available] === true,
    muted: map[wire.muted] === 1,
    entryPrice: map[wire.entry] == null ? null : requiredInt(decodeJsonMap(map[wire.entry]), wire.price),
    owner: readUserProfileFromMap(map[wire.owner]),
  };
}
