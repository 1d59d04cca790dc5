import type { ChatMessage } from './chat_message.ts';

/** The last entry of a conversation, in short. */
export interface MessageSummary {
  readonly kind: number;
  readonly text: string;
  /** Seconds since 1970. */
  readonly time: number | null;
}

/** One conversation as the conversation list shows it. */
export interface ConversationRow {
  readonly peerId: string;
  readonly lastMessage: ChatMessage | null;
  /** What the service told of its last entry: it may come before the message itself. */
  readonly lastEntry: MessageSummary | null;
  readonly unreadCount: number;
  /** Seconds since 1970. */
  readonly latestTime: number | null;
}
