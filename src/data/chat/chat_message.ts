import { enumeration, type MemberOf } from '#core/enumeration.ts';
import {
  asIntOrNull,
  asTextOrNull,
  coerceToInt,
  coerceToText,
  decodeJsonMap,
  type JsonMap,
  optionalInt,
  optionalText,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import type { SqlRow, SqlValue } from '#platform/platform.ts';
import type { ChatId } from '../ids.ts';
import { MessageBodyKind } from './message_body.ts';
import { asSeconds } from './message_time.ts';
import { repairContentText } from './repair_content_text.ts';
import { contentWire, messageWire as wire } from './wire.ts';

/** The delivery state of a message, stored by its name. */
export const ChatMessageStatus = enumeration('ChatMessageStatus', {
  sending: {},
  sent: {},
  failed: {},
  /** Refused because the peer accepts no messages from this person. */
  blocked: {},
});
export type ChatMessageStatus = MemberOf<typeof ChatMessageStatus>;

/** One message between the signed-in person and a peer. People are identified by their chat ids (`aliasId`). */
export interface ChatMessage {
  /** Row id on this device; null until the message is stored. */
  readonly localId: number | null;
  /** Id given by the service; null until the service has the message. */
  readonly serverId: number | null;
  /** Identifies the message for as long as it exists. Use it as the key of list rows. */
  readonly messageKey: string;
  readonly peerId: ChatId;
  readonly senderId: ChatId;
  readonly receiverId: ChatId | null;
  readonly category: number;
  /** Pass it to `parseRouteLink` together with the content. */
  readonly kind: number;
  readonly content: string;
  /** Seconds since 1970. */
  readonly time: number;
  readonly read: boolean;
  readonly status: ChatMessageStatus;
  /** Why the message was not sent, as a text for the person. */
  readonly statusNote: string | null;
  /** When the last attempt to send it began. */
  readonly statusTime: Date | null;
}

/** The category of messages between two people. */
const DEFAULT_CATEGORY = 2;

/** Begins the key of a message that came from the service; its server id follows. */
export const RECEIVED_KEY = 'server_';

/** Kinds of entries that the service writes between the messages for its own use. */
export const CONTROL_KINDS: readonly number[] = [2, 9, 11];

export const isSpecialEntryKind = (kind: number) => CONTROL_KINDS.includes(kind);

/** An incoming message has the peer as its sender. */
export const isOutgoing = ({ senderId, peerId }: ChatMessage) => senderId !== peerId;

/** The kind of a message, or of a conversation's last message, in a service's answer; -1 when missing. */
export const kindOf = (map: JsonMap) => coerceToInt(map[wire.kind]) ?? -1;

/**
 * Returns null for anything but a message between the signed-in person (`selfId`) and someone else, and for an
 * impossible time.
 */
export function readChatMessageFromJson(map: JsonMap, selfId: ChatId): ChatMessage | null {
  const serverId = coerceToInt(map[wire.id]);
  const senderId = asTextOrNull(map[wire.sender]);
  const receiverId = asTextOrNull(map[wire.receiver]);
  const kind = kindOf(map);
  if (serverId === null || !senderId || isSpecialEntryKind(kind)) return null;

  const mine = senderId === selfId;
  const content = repairContentText(coerceToText(map[wire.content]) ?? '');
  const peerId = (mine ? receiverId : senderId) || (mine && receiverOfGift(kind, content));
  const time = asSeconds(coerceToInt(map[wire.time]) ?? Math.floor(Date.now() / 1000));
  if (!peerId || time === null) return null;
  return {
    localId: null,
    serverId,
    messageKey: RECEIVED_KEY + serverId,
    peerId,
    senderId,
    receiverId,
    category: coerceToInt(map[wire.category]) ?? DEFAULT_CATEGORY,
    kind,
    content,
    time,
    read: mine,
    status: ChatMessageStatus.sent,
    statusNote: null,
    statusTime: null,
  };
}

/** Finds the receiver of a gift in its content, which may be the only place that names them. */
function receiverOfGift(kind: number, content: string): ChatId | null {
  if (kind !== MessageBodyKind.gift.code) return null;
  const map = decodeJsonMap(content);
  return asTextOrNull(map[contentWire.receiverId] ?? map[contentWire.toUser]);
}

/** Creates a message from the signed-in person, not stored yet. `time` is in milliseconds. */
export function composeChatMessage({
  kind,
  time,
  status = ChatMessageStatus.sending,
  ...rest
}: Pick<ChatMessage, 'senderId' | 'peerId' | 'content'> & {
  kind: MessageBodyKind;
  time: number;
  status?: ChatMessageStatus;
}): ChatMessage {
  return {
    ...rest,
    localId: null,
    serverId: null,
    messageKey: crypto.randomUUID(),
    receiverId: rest.peerId,
    category: DEFAULT_CATEGORY,
    kind: kind.code,
    time: Math.floor(time / 1000),
    read: true,
    status,
    statusNote: null,
    statusTime: status === ChatMessageStatus.sending ? new Date(time) : null,
  };
}

/** The columns of a new message, in the order of `chatMessageToRow`. */
export const messageColumns = [
  'owner',
  'peer_id',
  'server_id',
  'message_key',
  'sender_id',
  'receiver_id',
  'category',
  'kind',
  'content',
  'time',
  'read',
  'status',
  'status_note',
  'status_time',
] as const;

export function chatMessageToRow(message: ChatMessage, owner: string): SqlValue[] {
  return [
    owner,
    message.peerId,
    message.serverId,
    message.messageKey,
    message.senderId,
    message.receiverId,
    message.category,
    message.kind,
    message.content,
    message.time,
    message.read ? 1 : 0,
    message.status.name,
    message.statusNote,
    message.statusTime?.getTime() ?? null,
  ];
}

export function readChatMessageFromMap(row: SqlRow): ChatMessage {
  const statusTime = asIntOrNull(row['status_time']);
  return {
    localId: requiredInt(row, 'id'),
    serverId: optionalInt(row, 'server_id'),
    messageKey: requiredText(row, 'message_key'),
    peerId: requiredText(row, 'peer_id'),
    senderId: requiredText(row, 'sender_id'),
    receiverId: optionalText(row, 'receiver_id'),
    category: requiredInt(row, 'category'),
    kind: requiredInt(row, 'kind'),
    content: requiredText(row, 'content'),
    time: asSeconds(requiredInt(row, 'time')) ?? 0,
    read: requiredInt(row, 'read') !== 0,
    status: ChatMessageStatus.named(requiredText(row, 'status')),
    statusNote: optionalText(row, 'status_note'),
    statusTime: statusTime === null ? null : new Date(statusTime),
  };
}

/**
 * The largest difference between a message's time on the device and in the service, from clock errors and
 * delivery.
 */
export const MAX_TIME_DIFFERENCE_S = 300;

/** When the last attempt to send an own message began, in seconds. */
export const lastTried = ({ statusTime, time }: ChatMessage) =>
  statusTime ? Math.floor(statusTime.getTime() / 1000) : time;

/**
 * Shows own messages that are still unconfirmed here in place of the service's copies. The service may return an
 * own message before it answers the request that sent it, or that answer may be lost. A copy is always stored
 * after the original; an earlier message with the same text is a different one.
 */
export function withoutEarlyCopies(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const unsettled = messages.filter(
    ({ status }) => status === ChatMessageStatus.sending || status === ChatMessageStatus.failed,
  );
  if (unsettled.length === 0) return messages;
  const copies = new Map<ChatMessage, ChatMessage>();
  for (const message of unsettled) {
    const copy = messages.find(
      (one) =>
        one.content === message.content &&
        one.senderId === message.senderId &&
        one.kind === message.kind &&
        one.messageKey === RECEIVED_KEY + one.serverId &&
        (one.localId ?? 0) > (message.localId ?? 0) &&
        Math.abs(one.time - lastTried(message)) <= MAX_TIME_DIFFERENCE_S &&
        !copies.has(one),
    );
    if (copy) copies.set(copy, message);
  }
  if (copies.size === 0) return messages;
  const originals = new Set(copies.values());
  return messages.flatMap((one) => copies.get(one) ?? (originals.has(one) ? [] : one));
}

/** The path on this device of a message's picture that is not uploaded yet. Only unsent messages may have one. */
export function localFileOf({ serverId, kind, content }: ChatMessage): string | null {
  return serverId === null && kind === MessageBodyKind.picture.code ? localFileIn(content) : null;
}

export const localFileIn = (content: string) =>
  coerceToText(decodeJsonMap(content)[contentWire.localFile]) || null;
