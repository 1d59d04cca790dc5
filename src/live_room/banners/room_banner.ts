import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  coerceToBool,
  coerceToInt,
  coerceToText,
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
} from '#core/json.ts';
import { roomBannerWire as wire } from './wire.ts';

/** On what a banner is written. */
export const BannerFrame = enumeration('BannerFrame', {
  plaque: { code: 1 },
  goldenPlaque: { code: 2 },
  ribbon: { code: 3 },
});
export type BannerFrame = MemberOf<typeof BannerFrame>;

/** Something that happened in one room and is told in all of them. */
export interface RoomBanner {
  readonly frame: BannerFrame;
  /** Where it happened. */
  readonly roomId: string;
  readonly giftId: number | null;
  readonly giverName: string | null;
  readonly hostName: string | null;
  /** What is written, with marks for names, pictures and the gift. */
  readonly template: string;
  /** Whoever wants to go there is asked once more. */
  readonly asksFirst: boolean;
  /** Of the giver; from 1 on the banner has a border of its own. */
  readonly level: number;
  readonly pictureUrl: string | null;
  /** People who are not to see it. */
  readonly skipUserIds: readonly string[];
  /** What else the marks refer to. */
  readonly values: JsonMap;
}

/** Kinds of messages that are none for a banner. */
const OTHER_TYPES = [2, 3, 5, 8];
/** From here on the banner is wrapped. */
const WRAPPED = 6;
const GIFT = 10;

export function readRoomBanner(message: JsonMap): RoomBanner {
  const type = coerceToInt(message[wire.type] ?? message[wire.messageType]) ?? 0;
  if (OTHER_TYPES.includes(type)) throw new JsonReadError(`${wire.type}: ${type} is no banner`);
  const inner = type < WRAPPED ? message : decodeJsonMap(message[wire.data]);
  const values = type !== GIFT && !textOf(inner, wire.template) ? message : inner;
  const banner: RoomBanner = {
    frame: BannerFrame.withCode(coerceToInt(values[wire.frame]), BannerFrame.plaque),
    roomId: needed(textOf(values, wire.roomId) ?? textOf(message, wire.roomId), wire.roomId),
    giftId: coerceToInt(values[wire.giftId]),
    giverName: textOf(values, wire.giverName),
    hostName: textOf(values, wire.hostName),
    template: needed(textOf(values, wire.template), wire.template),
    asksFirst: coerceToBool(values[wire.asksFirst]) ?? false,
    level: coerceToInt(values[wire.level]) ?? 0,
    pictureUrl: textOf(values, wire.pictureUrl),
    skipUserIds: (textOf(inner, wire.skipUserIds) ?? textOf(message, wire.skipUserIds) ?? '')
      .split(',')
      .map((id) => id.trim())
      .filter(Boolean),
    values,
  };
  if (type === GIFT) {
    needed(banner.giverName, wire.giverName);
    needed(banner.hostName, wire.hostName);
    needed(banner.giftId, wire.giftId);
    needed(textOf(values, wire.giftName), wire.giftName);
    needed(coerceToInt(values[wire.giftCount]), wire.giftCount);
  }
  return banner;
}

const textOf = (map: JsonMap, key: string) => coerceToText(map[key])?.trim() || null;

function needed<T>(value: T | null, key: string): T {
  if (value === null) throw new JsonReadError(`${key}: missing`);
  return value;
}
