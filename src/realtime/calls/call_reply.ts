import { decodeJsonMap, type JsonMap, optionalText, requiredInt, requiredText } from '#core/json.ts';
import type { UserId } from '#data/ids.ts';
import { callWire as wire } from './wire.ts';

/** The other person's reply to a call request; `entryId` identifies the request. */
export type CallReply =
  | {
      readonly kind: 'answered';
      readonly entryId: number;
      readonly userId: UserId;
      readonly userName: string;
    }
  | { readonly kind: 'declined'; readonly entryId: number; readonly reason: string | null }
  /** They no longer take calls. */
  | { readonly kind: 'unavailable'; readonly entryId: number };

/** Null for a message of the same kind about something else, such as the end of a call. */
export function readCallReply(message: JsonMap): CallReply | null {
  if (message[wire.answered] != null) {
    const answer = decodeJsonMap(message[wire.answered]);
    return {
      kind: 'answered',
      entryId: requiredInt(answer, wire.id),
      userId: requiredText(answer, wire.userId),
      userName: requiredText(answer, wire.userName),
    };
  }
  if (message[wire.declined] != null) {
    const answer = decodeJsonMap(message[wire.declined]);
    return {
      kind: 'declined',
      entryId: requiredInt(answer, wire.id),
      reason: optionalText(answer, wire.reason),
    };
  }
  if (message[wire.unavailable] != null) {
    return { kind: 'unavailable', entryId: Number(requiredText(message, wire.unavailable)) };
  }
  return null;
}
