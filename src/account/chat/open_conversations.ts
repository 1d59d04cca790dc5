import { LruMap } from '#core/lru_map.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import type { ChatId } from '#data/ids.ts';
import { ConversationHolder, type ConversationServices } from './conversation_holder.ts';

/** How many closed conversations keep their messages in memory. */
const MAX_CLOSED_CONVERSATIONS = 3;

/** The conversations in memory, by peer: those that pages show, and the last ones closed. */
export class OpenConversations {
  private readonly holders = new Map<ChatId, ConversationHolder>();
  private readonly closed = new LruMap<ChatId, ConversationHolder>(
    MAX_CLOSED_CONVERSATIONS,
    (peerId, left) => {
      this.holders.delete(peerId);
      left.end();
    },
  );

  /** Opens a conversation for one more page, which releases it. Pages of the same conversation share it. */
  enter(peerId: ChatId, services: ConversationServices): ConversationHolder {
    const conversation =
      this.holders.get(peerId) ??
      new ConversationHolder(peerId, services, (left) => this.closed.set(peerId, left));
    this.holders.set(peerId, conversation);
    this.closed.delete(peerId);
    return conversation.enter();
  }

  find(peerId: ChatId): ConversationHolder | undefined {
    return this.holders.get(peerId);
  }

  /** Adds or updates the messages in their conversations. */
  merge(messages: readonly ChatMessage[]): void {
    for (const conversation of this.holders.values()) conversation.merge(messages);
  }

  /** Loads what is missing in the conversations that pages show. */
  refresh(): void {
    for (const [peerId, conversation] of this.holders) {
      if (!this.closed.has(peerId)) void conversation.refresh();
    }
  }

  clear(): void {
    for (const conversation of this.holders.values()) conversation.clear();
  }

  release(): void {
    for (const conversation of this.holders.values()) conversation.end();
  }
}
