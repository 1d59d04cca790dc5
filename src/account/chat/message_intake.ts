import { coerceToInt, type JsonMap, JsonReadError } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { ChatDatabase } from '#data/chat/chat_database.ts';
import {
  type ChatMessage,
  isOutgoing,
  isSpecialEntryKind,
  kindOf,
  readChatMessageFromJson,
} from '#data/chat/chat_message.ts';
import { messageWire } from '#data/chat/wire.ts';
import type { ChatRequests } from './chat_requests.ts';

/** Pushed messages that come closer together than this are stored in one go. */
const GATHER_MS = 30;

/** How far apart the clocks of device and service, and a message's way, may put its two times. */
const LARGEST_TIME_DIFFERENCE_S = 300;

export interface MessageIntakeOptions {
  readonly database: ChatDatabase;
  readonly requests: Pick<ChatRequests, 'requestPagedList' | 'requestWithIdAndCount'>;
  /** The chat id of the signed-in person, as soon as it is known. */
  readonly selfChatId: ReadonlySignal<string | null>;
  /** Up to which message a conversation was read on other devices. */
  readUpTo(peerId: string): number;
  /** The person is looking at the conversation. */
  isConversationActive(peerId: string): boolean;
  /** Told of what is stored now, after each page and each handful of pushed messages. */
  onStored(messages: readonly ChatMessage[]): void;
  /** There may be messages before a pushed one that never arrived. */
  onPushed(peerId: string, messageId: number): void;
}

/** Brings messages from the service to the device, whichever way they come. */
export class MessageIntake {
  private readonly scope = new Scope();
  private pushed: ChatMessage[] = [];

  constructor(private readonly options: MessageIntakeOptions) {}

  /** Fetches page after page until the conversation has reached the target, or there is no more. */
  readonly loadConversation = async (peerId: string, target: () => number): Promise<void> => {
    const { database, requests, selfChatId } = this.options;
    const selfId = selfChatId.peek();
    if (selfId === null) return;
    let cursor = await database.readConversationCursor(peerId);
    const failed = await database.loadFailedMessages(peerId);
    while (cursor === null || cursor < target()) {
      const page = await requests.requestPagedList(peerId, cursor);
      if (this.scope.released || page.length === 0) return;
      const top = Math.max(...page.map((map) => coerceToInt(map[messageWire.id]) ?? 0));
      const messages = page.flatMap((map) => readChatMessageFromJson(map, selfId) ?? []);
      await this.claimArrived(failed, messages);
      await this.store(messages, { peerId, cursor: top });
      if (top <= (cursor ?? 0)) return;
      cursor = top;
    }
  };

  /** A pushed message; null for a control entry, and while nobody can tell whose message it is. */
  readonly readPushed = (map: JsonMap): ChatMessage | null => {
    const selfId = this.options.selfChatId.peek();
    if (selfId === null || isSpecialEntryKind(kindOf(map))) return null;
    const message = readChatMessageFromJson(map, selfId);
    if (!message) throw new JsonReadError('not a chat message');
    return message;
  };

  readonly takePushed = (message: ChatMessage | null): void => {
    if (!message) return;
    if (this.pushed.length === 0) this.scope.after(GATHER_MS, () => void this.storePushed());
    this.pushed.push(message);
  };

  release(): void {
    this.scope.release();
  }

  private async storePushed(): Promise<void> {
    const messages = this.pushed;
    this.pushed = [];
    // What cannot be stored now comes once more with the load that follows.
    await this.store(messages).catch(() => {});
    for (const { peerId, serverId } of messages) this.options.onPushed(peerId, serverId ?? 0);
  }

  private async store(
    messages: readonly ChatMessage[],
    page?: { readonly peerId: string; readonly cursor: number },
  ): Promise<void> {
    const { database, requests, readUpTo, isConversationActive, onStored } = this.options;
    const isRead = ({ read, peerId, serverId }: ChatMessage) =>
      read || isConversationActive(peerId) || (serverId ?? 0) <= readUpTo(peerId);
    const stored = await database.storeChatMessages(
      messages.map((message) => (isRead(message) ? { ...message, read: true } : message)),
      page,
    );
    if (this.scope.released) return;
    onStored(stored);
    for (const [peerId, messageId] of latestIncoming(stored)) {
      if (isConversationActive(peerId)) requests.requestWithIdAndCount(messageId, peerId).catch(() => {});
    }
  }

  /**
   * The answer to a sent message may have been lost on its way: then it is `failed` here, but the service
   * brings it back with the others.
   */
  private async claimArrived(failed: ChatMessage[], arrived: readonly ChatMessage[]): Promise<void> {
    if (failed.length === 0) return;
    for (const copy of arrived.filter(isOutgoing)) {
      const at = failed.findIndex((message) => isSameMessage(message, copy));
      const [message] = at < 0 ? [] : failed.splice(at, 1);
      if (!message) continue;
      const { status, statusNote, statusTime, serverId } = copy;
      await this.options.database.updateMessageDelivery(message, {
        status,
        statusNote,
        statusTime,
        serverId,
      });
    }
  }
}

function latestIncoming(messages: readonly ChatMessage[]): Map<string, number> {
  const latest = new Map<string, number>();
  for (const message of messages) {
    const { peerId, serverId } = message;
    if (!isOutgoing(message)) latest.set(peerId, Math.max(serverId ?? 0, latest.get(peerId) ?? 0));
  }
  return latest;
}

function isSameMessage(failed: ChatMessage, arrived: ChatMessage): boolean {
  const triedAt = failed.statusTime ? failed.statusTime.getTime() / 1000 : failed.time;
  return (
    failed.kind === arrived.kind &&
    failed.content === arrived.content &&
    Math.abs(triedAt - arrived.time) < LARGEST_TIME_DIFFERENCE_S
  );
}
