import { type JsonMap, optionalText, requiredBool, requiredInt, requiredText } from '#core/json.ts';
import type { UserId } from '../ids.ts';
import type { CallOffer } from './room_detail.ts';
import { roomContestEventWire, roomEventWire, roomEventPayloadWire as wire } from './wire.ts';

export type RoomEventKind = keyof typeof roomEventWire;
export type ContestEventKind = keyof typeof roomContestEventWire;

/** An event in a room. The code that handles it reads its payload. */
export interface RoomEvent<K = RoomEventKind> {
  readonly kind: K;
  readonly payload: JsonMap;
}

export const findRoomEventKind = (name: string) => nameOf(roomEventWire, name);
export const findContestEventKind = (name: string) => nameOf(roomContestEventWire, name);

function nameOf<T extends Record<string, string>>(table: T, text: string): keyof T | undefined {
  return Object.keys(table).find((name) => table[name] === text);
}

/** An item that anyone in the room may claim from `opensAt` on. */
export interface ClaimableItem {
  readonly itemId: string;
  /** Milliseconds since 1970. */
  readonly opensAt: number;
}

export function readClaimableItem(payload: JsonMap): ClaimableItem {
  return { itemId: requiredText(payload, wire.itemId), opensAt: requiredInt(payload, wire.opensAt) };
}

/** Someone was removed from the room. */
interface Removal {
  readonly userId: UserId;
  /** The text for everyone else; empty when they are not informed. */
  readonly notice: string;
  /** The text for the removed person. */
  readonly message: string | null;
}

export function readRemoval(payload: JsonMap): Removal {
  return {
    userId: requiredText(payload, wire.userId),
    notice: requiredText(payload, wire.notice),
    message: optionalText(payload, wire.message),
  };
}

/** Whether the room's tasks are running, and their progress. */
export interface TaskProgress {
  readonly running: boolean;
  readonly value: number;
}

export function readTaskProgress(payload: JsonMap): TaskProgress {
  return { running: requiredBool(payload, wire.running), value: requiredInt(payload, wire.value) };
}

/** Reads when the room's countdown ends, in milliseconds since 1970. */
export const readCountdownEnd = (payload: JsonMap): number => requiredInt(payload, wire.endsAt);

const TAKES_CALLS = 2;

/** Reads the host's new call offer; null when they have stopped taking calls. */
export function readCallOfferChange(payload: JsonMap): CallOffer | null {
  const offer = { calleeId: requiredInt(payload, wire.calleeId), price: requiredInt(payload, wire.price) };
  return payload[wire.state] === TAKES_CALLS ? offer : null;
}
