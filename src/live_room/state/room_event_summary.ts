/*
 * Reads the service's summary of events into a note, which may be absent, and the states of the
 * daily goals. The goals keep the order in which the service lists them, and `open` is the
 * fallback state.
 */
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, optionalText, readJsonList, requiredInt, requiredText } from '#core/json.ts';
import { roomEventListWire as wire } from '../wire.ts';

/** The state of one of the room's daily goals. */
export const RoomAimState = enumeration('RoomAimState', {
  open: { code: 0 },
  begun: { code: 1 },
  reached: { code: 2 },
});
export type RoomAimState = MemberOf<typeof RoomAimState>;

/** A summary of all events, with the room's daily goals. */
export interface RoomEventSummary {
  readonly note: string | null;
  readonly aims: readonly RoomAimState[];
}

export function readRoomEventSummary(value: unknown): RoomEventSummary {
  const map = decodeJsonMap(value);
  return { note: optionalText(map, wire.note), aims: readJsonList(map[wire.aims], readRoomAim) };
}

function readRoomAim(value: unknown): RoomAimState {
  const map = decodeJsonMap(value);
  // Id and name are read but not kept: an entry without them is rejected as malformed.
  requiredInt(map, wire.aimId);
  requiredText(map, wire.aimName);
  return RoomAimState.withCode(map[wire.aimState], RoomAimState.open);
}
