import { coerceToInt, type JsonMap, JsonReadError } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { ChatDatabase, LoadedRange } from '#data/chat/chat_database.ts';
import {
  type ChatMessage,
  isOutgoing,
  isSpecialEntryKind,
  kindOf,
  readChatMessageFromJson,
} from '#data/chat/chat_message.ts';
import { messageWire } from '#data/chat/wire.ts';
import type { ChatId } from '#data/ids.ts';
import type { ChatRequests } from './chat_requests.ts';
import type { MessageSender } from './message_sender.ts';
import type { NewestIds } from './newest_ids.ts';
import type { ReadPositions } from './read_positions.ts';

/** Pushed messages that arrive within this time are stored together. */
const GATHER_MS = 30;

interface MessageIntakeOptions {
  readonly database: ChatDatabase;
  readonly requests: Pick<ChatRequests, 'requestPagedList'>;
  /** The signed-in person's chat id, once known. */
  readonly selfChatId: ReadonlySignal<ChatId | null>;
  readonly newestIds: NewestIds;
  readonly readPositions: Pick<ReadPositions, 'of' | 'report'>;
  readonly sender: Pick<MessageSender, 'isUnderWay'>;
  /** Whether the conversation is on screen. */
  isConversationActive(peerId: ChatId): boolean;
  /** Receives the stored messages; many pages may follow each other. */
  onStored(messages: readonly ChatMessage[]): void;
  /** Called for each pushed message: earlier ones may be missing. */
  onPushed(message: ChatMessage): void;
}

/** Stores messages from the service, both loaded and pushed ones. */
export class MessageIntake {
  private readonly scope = new Scope();
  private pushed: ChatMessage[] = [];
  /**
   * How far conversations with an unreadable message are loaded. Their stored cursor stays before it, so that the
   * next start loads it again: the service may have corrected it by then.
   */
  private readonly loadedBeyond = new Map<ChatId, number>();

  constructor(private readonly options: MessageIntakeOptions) {}

  /** Loads pages until the conversation has reached the target or its end. */
  readonly loadConversation = async (peerId: ChatId, target: () => number): Promise<void> => {
    const { database, requests, selfChatId, newestIds } = this.options;
    const selfId = selfChatId.peek();
    if (selfId === null) return;
    let cursor = await database.readConversationCursor(peerId); // the stored position
    let after = this.loadedBeyond.get(peerId) ?? cursor;
    while (after === null || after < target()) {
      // The beginning of a conversation that the service has named cannot be empty.
      const hasMessages = after === null && Number.isFinite(newestIds.of(peerId));
      const page = await requests.requestPagedList(peerId, after, hasMessages);
      const isDeleted = cursor !== null && (await database.readConversationCursor(peerId)) === null;
      if (isDeleted || this.scope.released) return; // deleted in another window
      const ids = page.map((map) => coerceToInt(map[messageWire.id]) ?? 0);
      const newest = newestIds.of(peerId);
      const upTo = Math.max(0, ...ids.filter((id) => id <= newest));
      // Messages with wrong ids come last. They are stored, but the cursor stays before them.
      const last = upTo || Math.max(0, ...ids);
      if (last <= (after ?? 0)) break;
      const entries = page.filter((map) => !isSpecialEntryKind(kindOf(map)));
      const messages = entries.flatMap((map) => readChatMessageFromJson(map, selfId) ?? []);
      const movesCursor =
        upTo > 0 &&
        !this.loadedBeyond.has(peerId) &&
        (messages.length === entries.length || (await this.hasMessagesUpTo(peerId, upTo)));
      const range = movesCursor ? { peerId, after: cursor, upTo } : undefined;
      await this.store(messages, range);
      if (movesCursor) cursor = upTo;
      else if (upTo > 0) this.loadedBeyond.set(peerId, upTo);
      after = last;
    }
    await this.claimArrived(peerId);
  };

  /** The stored chats are lost: the next loads begin at the beginning. */
  startOver(): void {
    this.loadedBeyond.clear();
  }

  /** Reads a pushed message. Null for control entries, and while the person's own chat id is unknown. */
  readonly readPushed = (map: JsonMap): ChatMessage | null => {
    const selfId = this.options.selfChatId.peek();
    if (selfId === null || isSpecialEntryKind(kindOf(map))) return null;
    const message = readChatMessageFromJson(map, selfId);
    if (!message) throw new JsonReadError('not a chat message');
    return message;
  };

  readonly takePushed = (message: ChatMessage | null): void => {
    if (!message) return;
    this.options.newestIds.takePushed(message.peerId, message.serverId ?? 0);
    if (this.pushed.length === 0) this.scope.after(GATHER_MS, () => void this.storePushed());
    this.pushed.push(message);
  };

  /** Stores the pushed messages now, without waiting for more. */
  async storePushed(): Promise<void> {
    const messages = this.pushed;
    this.pushed = [];
    if (messages.length === 0) return;
    // If storing fails, the load that follows brings the messages again.
    await this.store(messages).catch(() => {});
    for (const message of messages) this.options.onPushed(message);
  }

  release(): void {
    this.scope.release();
  }

  private async store(messages: readonly ChatMessage[], page?: LoadedRange): Promise<void> {
    const { database, onStored, readPositions, isConversationActive, newestIds } = this.options;
    const isRead = ({ read, peerId, serverId }: ChatMessage) =>
      read || isConversationActive(peerId) || (serverId ?? 0) <= readPositions.of(peerId);
    const stored = await database.storeChatMessages(
      messages.map((message) => (isRead(message) ? { ...message, read: true } : message)),
      page,
    );
    if (this.scope.released) return;
    onStored(stored);
    const named = stored.filter(({ peerId, serverId }) => (serverId ?? 0) <= newestIds.of(peerId));
    for (const [peerId, messageId] of latestIncoming(named)) {
      if (isConversationActive(peerId)) readPositions.report(messageId, peerId);
    }
  }

  /** Whether a page was loaded before. Then the cursor moves on: a second try is enough. */
  private async hasMessagesUpTo(peerId: ChatId, id: number): Promise<boolean> {
    const { messages } = await this.options.database.loadMessagePage(peerId);
    return messages.some(({ serverId }) => (serverId ?? 0) >= id);
  }

  /**
   * Settles sent messages whose answer was lost. Such a message is `failed` here, or still `sending` if the
   * host was away, but the service has returned it as another message.
   */
  private async claimArrived(peerId: ChatId): Promise<void> {
    const { database, sender, onStored } = this.options;
    for (const message of await database.loadUnsettledMessages(peerId)) {
      if (sender.isUnderWay(message)) continue;
      const copy = await database.findArrivedCopy(message);
      if (!copy) continue;
      const claimed = await database.updateMessageDelivery(message, copy);
      if (claimed) onStored([claimed]);
    }
  }
}

function latestIncoming(messages: readonly ChatMessage[]): Map<ChatId, number> {
  const latest = new Map<ChatId, number>();
  for (const message of messages) {
    const { peerId, serverId } = message;
    if (!isOutgoing(message)) latest.set(peerId, Math.max(serverId ?? 0, latest.get(peerId) ?? 0));
  }
  return latest;
}
