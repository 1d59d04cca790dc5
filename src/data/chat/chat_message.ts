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
import { asSeconds } from '../message_time.ts';
import { MessageBodyKind } from './message_body.ts';
import { repairContentText } from './repair_content_text.ts';
import { contentWire, messageWire as wire } from './wire.ts';

/** What became of a message. It is stored by its name. */
export const ChatMessageStatus = enumeration('ChatMessageStatus', {
  sending: {},
  sent: {},
  failed: {},
  /** Refused: the peer takes no messages from this person. */
  blocked: {},
});
export type ChatMessageStatus = MemberOf<typeof ChatMessageStatus>;

/** One message between the signed-in person and a peer. People go by their chat ids (`aliasId`). */
export interface ChatMessage {
  /** Its number on this device; null until it is stored. */
  readonly localId: number | null;
  /** Given by the service; null until it has the message. */
  readonly serverId: number | null;
  /** Tells messages apart for as long as they exist: the key for rows of a list. */
  readonly messageKey: string;
  readonly peerId: string;
  readonly senderId: string;
  readonly receiverId: string | null;
  readonly category: number;
  /** Hand it to `parseRouteLink` together with the content. */
  readonly kind: number;
  readonly content: string;
  /** Seconds since 1970. */
  readonly time: number;
  readonly read: boolean;
  readonly status: ChatMessageStatus;
  /** Why it was not sent, in words for the person. */
  readonly statusNote: string | null;
  /** When it was last tried to send it. */
  readonly statusTime: Date | null;
}

/** Of a message between two people. */
const DEFAULT_CATEGORY = 2;

/** Begins the key of a message that came from the service, in front of its id there. */
export const RECEIVED_KEY = 'server_';

/** What the service writes between the messages for its own purposes. */
export const CONTROL_KINDS: readonly number[] = [2, 9, 11];

export const isSpecialEntryKind = (kind: number) => CONTROL_KINDS.includes(kind);

/** An incoming message has the peer as its sender. */
export const isOutgoing = ({ senderId, peerId }: ChatMessage) => senderId !== peerId;

/** The kind that a message, or the last one of a conversation, has on the wire; -1 when it has none. */
export const kindOf = (map: JsonMap) => coerceToInt(map[wire.kind]) ?? -1;

/**
 * Null for what is no message between the signed-in person (`selfId`) and someone else, and for one whose time
 * cannot be.
 */
export function readChatMessageFromJson(map: JsonMap, selfId: string): ChatMessage | null {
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

/** A gift may name its receiver only in its content. */
function receiverOfGift(kind: number, content: string): string | null {
  if (kind !== MessageBodyKind.gift.code) return null;
  const map = decodeJsonMap(content);
  return asTextOrNull(map[contentWire.receiverId] ?? map[contentWire.toUser]);
}

/** A message from the signed-in person, as it is before it is stored. `time` is in milliseconds. */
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

/** The columns that a new message fills, in the order of `chatMessageToRow`. */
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

/** How far apart the clocks of device and service, and a message's way, may put its two times. */
export const LARGEST_TIME_DIFFERENCE_S = 300;

/** When it was last tried to send an own message, in seconds. */
export const lastTried = ({ statusTime, time }: ChatMessage) =>
  statusTime ? Math.floor(statusTime.getTime() / 1000) : time;

/**
 * The service may bring an own message back before it has answered to its sending, or its answer may be
 * lost. Until it is clear that the two are one, only the one from this device is shown. The copy is always
 * stored after it: an older one with the same words is another message.
 */
export function withoutEarlyCopies(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  const unsettled = messages.filter(
    ({ status }) => status === ChatMessageStatus.sending || status === ChatMessageStatus.failed,
  );
  if (unsettled.length === 0) return messages;
  const copies = new Set<ChatMessage>();
  for (const message of unsettled) {
    const copy = messages.find(
      (one) =>
        one.content === message.content &&
        one.senderId === message.senderId &&
        one.kind === message.kind &&
        one.messageKey === RECEIVED_KEY + one.serverId &&
        (one.localId ?? 0) > (message.localId ?? 0) &&
        Math.abs(one.time - lastTried(message)) <= LARGEST_TIME_DIFFERENCE_S &&
        !copies.has(one),
    );
    if (copy) copies.add(copy);
  }
  return copies.size > 0 ? messages.filter((one) => !copies.has(one)) : messages;
}

/** The oldest first. */
export const compareMessages = (one: ChatMessage, other: ChatMessage) =>
  one.time - other.time || (one.localId ?? 0) - (other.localId ?? 0);

/**
 * A conversation's list with the incoming messages in it, the oldest first. A message that is there
 * already, by either of its ids, gives way to the incoming one.
 */
export function mergeChatMessagesSorted(
  current: readonly ChatMessage[],
  incoming: readonly ChatMessage[],
): readonly ChatMessage[] {
  const keys = new Set<string>();
  const serverIds = new Set<number | null>();
  const fresh = incoming.toReversed().filter(({ messageKey, serverId }) => {
    const replaced = keys.has(messageKey) || serverIds.has(serverId); // by a later one
    keys.add(messageKey);
    if (serverId !== null) serverIds.add(serverId);
    return !replaced;
  });
  const kept = current.filter(
    ({ messageKey, serverId }) => !keys.has(messageKey) && !serverIds.has(serverId),
  );
  return [...kept, ...fresh].sort(compareMessages);
}
