import {
  asIntOrNull,
  asTextOrNull,
  coerceToInt,
  coerceToText,
  decodeJsonMap,
  type JsonMap,
  optionalInt,
  readOrNull,
  requiredInt,
  requiredText,
} from '#core/json.ts';
import type { SqlRow } from '#platform/platform.ts';
import type { ChatId } from '../ids.ts';
import { readUserProfileFromMap, type UserProfile } from '../people/user_profile.ts';
import { profileWire } from '../people/wire.ts';
import { type ChatMessage, isSpecialEntryKind, kindOf, readChatMessageFromMap } from './chat_message.ts';
import { asSeconds } from './message_time.ts';
import { conversationWire, messageWire as wire } from './wire.ts';

/** A short form of a conversation's last message. */
export interface MessageSummary {
  readonly kind: number;
  readonly text: string;
  /** Seconds since 1970. */
  readonly time: number | null;
}

/** One conversation in the gateway's list. */
export interface ConversationEntry {
  readonly peerId: ChatId;
  /** Null when the last entry is a control entry. */
  readonly lastMessage: MessageSummary | null;
  /** The id of the last entry, of any kind. */
  readonly lastServerId: number | null;
  readonly lastIsControl: boolean;
  /** The server id up to which the person has read, on any device; null when the service does not say. */
  readonly readUpTo: number | null;
}

/** One conversation as the conversation list shows it. */
export interface ConversationRow {
  readonly peerId: ChatId;
  /** The peer as last seen, for use without a network. */
  readonly peer: UserProfile | null;
  readonly lastMessage: ChatMessage | null;
  /** The service's summary of the last entry, which may arrive before the message itself. */
  readonly lastEntry: MessageSummary | null;
  readonly unreadCount: number;
  /** Seconds since 1970. */
  readonly latestTime: number | null;
}

/** Null when the time is impossible. */
function readMessageSummary(map: JsonMap): MessageSummary | null {
  const told = coerceToInt(map[wire.time]);
  const time = asSeconds(told);
  if (told !== null && time === null) return null;
  return { kind: kindOf(map), text: coerceToText(map[wire.content]) ?? '', time };
}

export function readConversationEntry(value: unknown): ConversationEntry {
  const map = decodeJsonMap(value);
  const last = decodeJsonMap(map[conversationWire.lastMessage]);
  const lastIsControl = isSpecialEntryKind(kindOf(last));
  const hasMessage = Object.keys(last).length > 0 && !lastIsControl;
  return {
    peerId: requiredText(map, conversationWire.peerId),
    lastMessage: hasMessage ? readMessageSummary(last) : null,
    lastServerId: coerceToInt(last[wire.id]),
    lastIsControl,
    readUpTo: coerceToInt(map[conversationWire.readUpTo]),
  };
}

/** Writes the part of a profile that a list shows, in the form that `readUserProfileFromMap` reads. */
export function writePeerProfile({ id, aliasId, displayName, avatarUrl }: UserProfile): string {
  return JSON.stringify({
    [profileWire.userId]: id,
    [profileWire.aliasId]: aliasId,
    [profileWire.displayName]: displayName,
    [profileWire.avatarUrl]: avatarUrl,
  });
}

/** Reads a conversation row joined with its last message. */
export function readConversationRow(row: SqlRow): ConversationRow {
  const entryKind = optionalInt(row, 'entry_kind');
  const entryTime = asSeconds(asIntOrNull(row['entry_time']));
  const messageTime = asSeconds(asIntOrNull(row['last_message_time']));
  return {
    peerId: requiredText(row, 'peer_id'),
    peer: row['peer_profile'] ? readOrNull(() => readUserProfileFromMap(row['peer_profile'])) : null,
    lastMessage: row['id'] === null ? null : readOrNull(() => readChatMessageFromMap(row)),
    lastEntry:
      entryKind === null
        ? null
        : { kind: entryKind, text: asTextOrNull(row['entry_text']) ?? '', time: entryTime },
    unreadCount: requiredInt(row, 'unread_count'),
    latestTime: Math.max(messageTime ?? 0, entryTime ?? 0) || null,
  };
}
