import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  coerceToBool,
  coerceToInt,
  coerceToText,
  decodeJsonMap,
  type JsonMap,
  JsonReadError,
} from '#core/json.ts';
import type { RoomId, UserId } from '#data/ids.ts';
import { roomBannerWire as wire } from './wire.ts';

/** The shape of a banner's background. */
export const BannerFrame = enumeration('BannerFrame', {
  plaque: { code: 1 },
  goldenPlaque: { code: 2 },
  ribbon: { code: 3 },
});
export type BannerFrame = MemberOf<typeof BannerFrame>;

/** An event of one room that is announced in all rooms. */
export interface RoomBanner {
  readonly frame: BannerFrame;
  /** The room of the event. */
  readonly roomId: RoomId;
  readonly giftId: number | null;
  readonly giverName: string | null;
  readonly hostName: string | null;
  /** The text, with placeholders for names, pictures and the gift. */
  readonly template: string;
  /** Ask for confirmation before switching to the room. */
  readonly asksFirst: boolean;
  /** The giver's level. From 1 on the banner has a special border. */
  readonly level: number;
  readonly pictureUrl: string | null;
  /** People who do not see this banner. */
  readonly skipUserIds: readonly UserId[];
  /** The values for the other placeholders. */
  readonly values: JsonMap;
}

/** Types of messages that are not shown as banners. */
const OTHER_TYPES = [2, 3, 5, 8];
/** From this type on, the banner's content is nested in `data`. */
const FIRST_NESTED_TYPE = 6;
const GIFT = 10;

export function readRoomBanner(message: JsonMap): RoomBanner {
  const type = coerceToInt(message[wire.type] ?? message[wire.messageType]) ?? 0;
  if (OTHER_TYPES.includes(type)) throw new JsonReadError(`${wire.type}: ${type} is no banner`);
  const inner = type < FIRST_NESTED_TYPE ? message : decodeJsonMap(message[wire.data]);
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
