import {
  asIntOrNull,
  asTextOrNull,
  coerceToBool,
  decodeJsonMap,
  type JsonMap,
  optionalText,
  readJsonList,
  readOrNull,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import type { RoomId, UserId } from '../ids.ts';
import { readUserProfileFromMap } from '../people/user_profile.ts';
import { roomDetailWire as wire } from './wire.ts';

/** The address of the room server; its texts are empty when the room has none. */
export interface RoomServerAddress {
  readonly host: string;
  readonly port: string;
}

/** Boxes with coins that open in the room after a while, for those who are there. */
export interface RoomBoxes {
  readonly id: number;
  readonly title: string;
  /** Milliseconds since 1970; zero when no box is waiting. */
  readonly opensAt: number;
  readonly count: number;
  readonly coins: number;
}

/** A picture at the edge of a room that links to a page. */
export interface RoomLinkEntry {
  readonly iconUrl: string;
  readonly link: string;
  /** Identifies the entry in reports. */
  readonly entryId: string;
}

/** The badge of a room's fans: its label and tier are the room's, its level is the person's. */
export interface FanBadge {
  readonly label: string;
  /** 1 to 3; selects the colours. */
  readonly tier: number;
  readonly level: number;
}

/** The details of a room, which the gateway returns when it is opened. */
export interface RoomDetail {
  readonly id: RoomId;
  readonly server: RoomServerAddress;
  readonly boxes: RoomBoxes | null;
  /** Shown at the left edge. */
  readonly promoEntries: readonly RoomLinkEntry[];
  /** Shown at the right edge. */
  readonly toolEntries: readonly RoomLinkEntry[];
  /** The content of the room's QR code. */
  readonly qrText: string | null;
  readonly coverUrl: string | null;
  readonly fans: ReadonlyMap<UserId, FanBadge>;
}

export function readRoomDetail(value: unknown): RoomDetail {
  const map = decodeJsonMap(value);
  readUserProfileFromMap(map); // the map must also hold the host's profile
  return {
    id: requiredText(map, wire.roomId),
    server: readRoomServerAddress(map),
    boxes: readOrNull(() => readRoomBoxes(map[wire.boxes])),
    promoEntries: readJsonList(map[wire.promoEntries], readPromoEntry),
    toolEntries: readJsonList(map[wire.toolEntries], readToolEntry),
    qrText: optionalText(map, wire.qrText),
    coverUrl: optionalText(map, wire.coverUrl),
    fans: readFans(map[wire.fans]),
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

function readPromoEntry(value: unknown): RoomLinkEntry {
  const map = decodeJsonMap(value);
  return { ...readPictureAndLink(map), entryId: requiredText(map, wire.id) };
}

function readToolEntry(value: unknown): RoomLinkEntry {
  const map = decodeJsonMap(value);
  return { ...readPictureAndLink(map), entryId: `tool_${requiredInt(map, wire.number)}` };
}

const readPictureAndLink = (map: JsonMap) => ({
  iconUrl: requiredText(map, wire.iconUrl),
  link: requiredText(map, wire.link),
});

function readFans(value: unknown): ReadonlyMap<UserId, FanBadge> {
  const map = decodeJsonMap(value);
  const [label, tier] = [asTextOrNull(map[wire.label]), asIntOrNull(map[wire.tier]) ?? 0];
  if (!label || tier < 1) return new Map();
  const levels = Object.entries(decodeJsonMap(map[wire.levels]));
  const badges = levels.map(([id, level]) => [id, { label, tier, level: asIntOrNull(level) ?? 0 }] as const);
  return new Map(badges.filter(([, { level }]) => level >= 1));
}

/** What a room sends to someone who enters: chat lines, and whether effects and chat are off. */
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

/** The host's offer to take calls from people in the room. */
export interface CallOffer {
  /** The `id` of the `CallEntryRecord` to call. */
  readonly calleeId: number;
  /** In coins per minute. */
  readonly price: number;
}

/** Reads the offer from an answer; null when the host takes no calls. */
export function readCallOffer(value: unknown): CallOffer | null {
  const map = decodeJsonMap(decodeJsonMap(value)[wire.callOffer]);
  return readOrNull(() => ({
    calleeId: requiredInt(map, wire.calleeId),
    price: requiredInt(map, wire.price),
  }));
}
