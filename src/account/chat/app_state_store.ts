import type { ReadonlySignal } from '#core/value_holder.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { ConversationHolder } from './conversation_holder.ts';

/**
 * The private chats of the signed-in person, kept on the device and in step with the gateway. There is
 * one for as long as somebody is signed in: views take it with `useOptionalHolder(AppStateStore)`.
 */
export abstract class AppStateStore {
  /** The latest first. It is there without a network too. */
  abstract readonly conversations: ReadonlySignal<readonly ConversationRow[]>;

  /** Over all conversations, for badges. */
  abstract readonly unreadTotal: ReadonlySignal<number>;

  /**
   * The conversation with a person, by their chat id, for one page:
   *
   *     const conversation = useController(() => store.openConversation(peerId));
   *
   * Pages of the same conversation share it. The three that were left last keep their messages.
   */
  abstract openConversation(peerId: string): ConversationHolder;

  /** Asks the gateway what is new, as at the start: for a pull at the list. Fails with its failure. */
  abstract syncConversations(): Promise<void>;

  /** Here and at the service; the peer keeps theirs. */
  abstract deleteConversation(peerId: string): Promise<void>;
}
