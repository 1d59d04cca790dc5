import { type JsonMap, optionalText, requiredBool, requiredInt, requiredText } from '#core/json.ts';
import type { CallOffer } from './room_detail.ts';
import { roomCallEventWire, roomEventWire, roomEventPayloadWire as wire } from './wire.ts';

export type RoomEventKind = keyof typeof roomEventWire;
export type RoomCallEventKind = keyof typeof roomCallEventWire;

/** Something that happened in a room. Whoever acts on it reads the payload. */
export interface RoomEvent<K = RoomEventKind> {
  readonly kind: K;
  readonly payload: JsonMap;
}

export const findRoomEventKind = (name: string) => nameOf(roomEventWire, name);
export const findRoomCallEventKind = (name: string) => nameOf(roomCallEventWire, name);

function nameOf<T extends Record<string, string>>(table: T, text: string): keyof T | undefined {
  return Object.keys(table).find((name) => table[name] === text);
}

/** Something that anyone in the room may claim from a moment on. */
export interface ClaimableItem {
  readonly itemId: string;
  /** Milliseconds since the epoch. */
  readonly opensAt: number;
}

export function readClaimableItem(payload: JsonMap): ClaimableItem {
  return { itemId: requiredText(payload, wire.itemId), opensAt: requiredInt(payload, wire.opensAt) };
}

/** Somebody was sent out of the room. */
interface Removal {
  readonly userId: string;
  /** What the others read; empty when they are not told. */
  readonly notice: string;
  /** What the person reads. */
  readonly message: string | null;
}

export function readRemoval(payload: JsonMap): Removal {
  return {
    userId: requiredText(payload, wire.userId),
    notice: requiredText(payload, wire.notice),
    message: optionalText(payload, wire.message),
  };
}

/** Where everyone in the room is invited to. */
export const readInvitation = (payload: JsonMap): string => requiredText(payload, wire.link);

/** Whether the room's tasks run, and how far they are. */
export interface TaskProgress {
  readonly running: boolean;
  readonly value: number;
}

export function readTaskProgress(payload: JsonMap): TaskProgress {
  return { running: requiredBool(payload, wire.running), value: requiredInt(payload, wire.value) };
}

/** When the countdown that the room shows ends, in milliseconds since the epoch. */
export const readCountdownEnd = (payload: JsonMap): number => requiredInt(payload, wire.endsAt);

const TAKES_CALLS = 2;

/** What the host offers from now on; null when they have stopped to take calls. */
export function readCallOfferChange(payload: JsonMap): CallOffer | null {
  const offer = { calleeId: requiredInt(payload, wire.calleeId), price: requiredInt(payload, wire.price) };
  return payload[wire.state] === TAKES_CALLS ? offer : null;
}
