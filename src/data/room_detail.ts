import {
  coerceToBool,
  decodeJsonMap,
  type JsonMap,
  optionalText,
  readJsonList,
  readOrNull,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { readUserProfileFromMap } from './user_profile.ts';
import { roomDetailWire as wire } from './wire.ts';

/** Where the room server answers; empty texts when the room has none. */
export interface RoomServerAddress {
  readonly host: string;
  readonly port: string;
}

/** The boxes that open in the room after a while, with coins for those who are there. */
export interface RoomBoxes {
  readonly id: number;
  readonly title: string;
  /** Milliseconds since the epoch, zero when none is waiting. */
  readonly opensAt: number;
  readonly count: number;
  readonly coins: number;
}

export interface RoomNotice {
  readonly id: string;
  readonly title: string;
  readonly text: string;
}

/** A gift that the host hopes for. */
export interface RoomWish {
  readonly count: number;
  readonly name: string;
  readonly iconUrl: string;
}

/** What is told of a room when it is opened. */
export interface RoomDetail {
  readonly id: string;
  readonly server: RoomServerAddress;
  readonly boxes: RoomBoxes | null;
  readonly notices: readonly RoomNotice[];
  readonly wishes: readonly RoomWish[];
  /** What the room's QR code holds. */
  readonly qrText: string | null;
  readonly coverUrl: string | null;
}

export function readRoomDetail(value: unknown): RoomDetail {
  const map = decodeJsonMap(value);
  readUserProfileFromMap(map); // the host stands in the same map; without one it is no room
  return {
    id: requiredText(map, wire.roomId),
    server: readRoomServerAddress(map),
    boxes: readOrNull(() => readRoomBoxes(map[wire.boxes])),
    notices: readJsonList(map[wire.notices], readRoomNotice),
    wishes: readJsonList(map[wire.wishes], readRoomWish),
    qrText: optionalText(map, wire.qrText),
    coverUrl: optionalText(map, wire.coverUrl),
  };
}

function readRoomServerAddress(value: unknown): RoomServerAddress {
  const map = decodeJsonMap(value);
  return { host: optionalText(map, wire.host) ?? '', port: optionalText(map, wire.port) ?? '' };
}

function readRoomBoxes(value: unknown): RoomBoxes {
  const map = decodeJsonMap(value);
  return {
    id: requiredInt(map, wire.id),
    title: requiredText(map, wire.title),
    opensAt: requiredInt(map, wire.opensAt),
    count: requiredInt(map, wire.count),
    coins: requiredInt(map, wire.coins),
  };
}

function readRoomNotice(value: unknown): RoomNotice {
  const map = decodeJsonMap(value);
  return {
    id: requiredText(map, wire.id),
    title: requiredText(map, wire.title),
    text: requiredText(map, wire.text),
  };
}

function readRoomWish(value: unknown): RoomWish {
  const map = decodeJsonMap(value);
  return {
    count: requiredInt(map, wire.count),
    name: requiredText(map, wire.name),
    iconUrl: requiredText(map, wire.iconUrl),
  };
}

/** What a room sends to someone who comes in, and what it keeps from them. */
export interface RoomEntryReply {
  readonly lines: readonly JsonMap[] | null;
  readonly effectsOff: boolean;
  readonly chatOff: boolean;
}

export function readRoomEntryReply(value: unknown): RoomEntryReply {
  const map = decodeJsonMap(value);
  return {
    lines: map[wire.lines] == null ? null : readJsonList(map[wire.lines], decodeJsonMap),
    effectsOff: coerceToBool(map[wire.effectsOff]) ?? false,
    chatOff: coerceToBool(map[wire.chatOff]) ?? false,
  };
}

/** How far the gifts have come towards the goal that is pinned to the room. */
export interface PinnedGoal {
  readonly goal: number;
  readonly reached: number;
}

/** The pinned goal of an answer, or none when the room has none that can be read. */
export function readPinnedGoal(value: unknown): PinnedGoal | null {
  const map = decodeJsonMap(decodeJsonMap(value)[wire.pinned]);
  return readOrNull(() => ({ goal: requiredInt(map, wire.goal), reached: requiredInt(map, wire.reached) }));
}
