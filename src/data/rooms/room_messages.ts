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
import type { UserId } from '../ids.ts';
import { optionalName } from '../people/person_name.ts';
import { newUserInfoFromProfile, readUserInfoFromJson, type UserInfo } from '../people/user_info.ts';
import { newUserProfile } from '../people/user_profile.ts';
import { roomMessageWire as wire } from './wire.ts';

/**
 * The kind of a chat line in a room. A plain text instead of an `enumeration` member, because lines are copied
 * from the room's worker, and a copy of a member is not equal to it.
 */
export type RoomMessageKind =
  | 'chat'
  /** A message of the service, perhaps with a link. */
  | 'official'
  /** Asks the person to follow the host. */
  | 'followPrompt'
  | 'notice'
  | 'arrival'
  | 'gift';

/** One line of a room's chat, from the room server or created here. */
export interface RoomChatLine {
  readonly kind: RoomMessageKind;
  /** The room server's id; null for a line created here. */
  readonly id: number | null;
  readonly text: string;
  readonly sender: UserInfo;
  /** The person whom a chat line addresses. */
  readonly target: UserInfo | null;
  /** The link of an official line. */
  readonly link: string | null;
  /** The gift of a gift line, shown when the line has no text. */
  readonly gift: GiftMessagePayload | null;
}

export interface GiftMessagePayload {
  readonly giftId: number;
  readonly giftName: string;
  readonly giftCount: number;
}

/** A gift that someone gave, as a chat line shows it. */
export interface GiftMessage extends GiftMessagePayload {
  readonly sender: UserInfo;
  /** Shown instead of the gift. */
  readonly note: string | null;
}

/** A gift that arrives in the room. */
export interface RoomGift extends GiftMessage {
  /** The service's number for the kind of gift; -1 when missing. */
  readonly giftKind: number;
  readonly receiverId: UserId;
  /** Identifies a run of gifts. One line shows the whole run, after it has ended. */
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
      displayName: optionalName(map, wire.targetName),
      masked: optionalBool(map, wire.targetMasked),
      cardSkinId: optionalInt(map, wire.targetSkinId),
    }),
  );
}

/** Separates a text from its link, which stands between two marks. */
function splitLink(text: string): Pick<RoomChatLine, 'text' | 'link'> {
  const start = text.indexOf(wire.linkStart);
  const end = text.indexOf(wire.linkEnd);
  if (start < 0 || end < start) return { text, link: null };
  const link = text.slice(start + wire.linkStart.length, end);
  return { text: text.replaceAll(wire.linkStart + link + wire.linkEnd, ''), link };
}

export function readGiftMessage(value: unknown): GiftMessage {
  const map = decodeJsonMap(value);
  requiredText(map, wire.receiverId); // a gift without a receiver is invalid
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
