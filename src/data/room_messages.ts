import {
  asIntOrNull,
  decodeJsonMap,
  type JsonMap,
  optionalBool,
  optionalInt,
  optionalText,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import { newUserInfoFromProfile, readUserInfoFromJson, type UserInfo } from './user_info.ts';
import { newUserProfile } from './user_profile.ts';
import { roomMessageWire as wire } from './wire.ts';

/**
 * What a line of a room tells. A text, not the member of an `enumeration`: lines cross from the room's
 * worker as copies, and a copy is no member.
 */
export type RoomMessageKind =
  | 'chat'
  /** The service speaks, perhaps with a link. */
  | 'official'
  /** Asks to follow the host. */
  | 'followPrompt'
  | 'notice'
  | 'arrival'
  | 'gift';

/** One line of what happens in a room, from the room server or made here. */
export interface RoomChatLine {
  readonly kind: RoomMessageKind;
  /** The room server's number; null for what is made here. */
  readonly id: number | null;
  readonly text: string;
  readonly sender: UserInfo;
  /** Whom a chat line speaks to. */
  readonly target: UserInfo | null;
  /** Where an official line leads. */
  readonly link: string | null;
  /** Of a gift line: it is told when there is no text. */
  readonly gift: GiftMessagePayload | null;
}

export interface GiftMessagePayload {
  readonly giftId: number;
  readonly giftName: string;
  readonly giftCount: number;
}

/** A gift that somebody gave, as a line tells of it. */
export interface GiftMessage extends GiftMessagePayload {
  readonly sender: UserInfo;
  /** Is told in place of the gift. */
  readonly note: string | null;
}

/** A gift as it arrives in the room. */
export interface RoomGift extends GiftMessage {
  /** As the service numbers kinds of gifts, -1 when it does not say. */
  readonly giftKind: number;
  readonly receiverId: string;
  /** One of a run of gifts: a line tells of the whole run, once it is over. */
  readonly runId: string | null;
}

export function newRoomChatLine(
  line: Pick<RoomChatLine, 'kind' | 'text' | 'sender'> & Partial<RoomChatLine>,
): RoomChatLine {
  return { id: null, target: null, link: null, gift: null, ...line };
}

export function readRoomChatLine(value: unknown): RoomChatLine {
  const map = decodeJsonMap(value);
  const sender = readUserInfoFromJson(map);
  const line = { id: requiredInt(map, wire.lineId), sender, target: readTarget(map) };
  const text = requiredText(map, wire.text);
  if (sender.id === wire.officialId)
    return newRoomChatLine({ ...line, kind: 'official', ...splitLink(text) });
  return newRoomChatLine({ ...line, kind: sender.id === wire.noticeId ? 'notice' : 'chat', text });
}

function readTarget(map: JsonMap): UserInfo | null {
  const id = map[wire.targetId];
  if (typeof id !== 'string' || id === '') return null;
  return newUserInfoFromProfile(
    newUserProfile({
      id,
      displayName: optionalText(map, wire.targetName),
      masked: optionalBool(map, wire.targetMasked),
      cardSkinId: optionalInt(map, wire.targetSkinId),
    }),
  );
}

/** The text without its link, which stands between two marks. */
function splitLink(text: string): Pick<RoomChatLine, 'text' | 'link'> {
  const start = text.indexOf(wire.linkStart);
  const end = text.indexOf(wire.linkEnd);
  if (start < 0 || end < start) return { text, link: null };
  const link = text.slice(start + wire.linkStart.length, end);
  return { text: text.replaceAll(wire.linkStart + link + wire.linkEnd, ''), link };
}

export function readGiftMessage(value: unknown): GiftMessage {
  const map = decodeJsonMap(value);
  requiredText(map, wire.receiverId); // a gift for nobody is none
  return {
    giftId: requiredInt(map, wire.giftId),
    giftName: requiredText(map, wire.giftName),
    giftCount: requiredInt(map, wire.giftCount),
    sender: readUserInfoFromJson(map),
    note: optionalText(map, wire.note),
  };
}

export function readRoomGift(value: unknown): RoomGift {
  const map = decodeJsonMap(value);
  return {
    ...readGiftMessage(map),
    giftKind: asIntOrNull(map[wire.giftKind]) ?? -1,
    receiverId: requiredText(map, wire.receiverId),
    runId: optionalText(map, wire.runId),
  };
}
