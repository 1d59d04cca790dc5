import type { JsonMap } from '#core/json.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import type { MessageBodyKind } from '#data/chat/message_body.ts';

/** Whether the signed-in person may write to the peer; `pending` until the service has answered. */
export type ChatAvailability = 'pending' | 'allowed' | 'refused';

export interface ChatAccess {
  readonly availability: ChatAvailability;
  /** The service's words for a refusal, empty when it has none. */
  readonly message: string;
  /** The service's number for what would open the conversation. */
  readonly detail: number | null;
}

/** What is here of a conversation's messages. */
export interface MessageHistory {
  /** The oldest first. Each keeps its `messageKey`; a changed message is another object. */
  readonly messages: readonly ChatMessage[];
  /** The first page is not here yet. */
  readonly loading: boolean;
  readonly loadingOlder: boolean;
  /** There are older ones. */
  readonly hasOlder: boolean;
  /** Of the last load that failed; what was here stays. */
  readonly error: unknown;
}

/** Nothing was sent and nothing is shown: what was typed belongs back into its field. */
export class NothingSentError extends Error {
  override readonly name = 'NothingSentError';
}

/** One private conversation, for the pages that show it. */
export abstract class ConversationHolder {
  abstract readonly peerId: string;
  abstract readonly history: ReadonlySignal<MessageHistory>;
  abstract readonly access: ReadonlySignal<ChatAccess>;

  /** Loads what the device has, then asks the gateway what is missing. */
  abstract start(): void;

  /** The page has gone: once for each time the conversation was opened. */
  abstract release(): void;

  /**
   * The page is in front: what arrives counts as read, until the returned function is called. While the
   * application itself is hidden nothing does.
   */
  abstract show(): () => void;

  /**
   * Shows the text as `sending` and sends it. A failure has a message for the person; the text stays in
   * the list as `failed` or `blocked`, unless it is a `NothingSentError`.
   */
  abstract sendText(text: string): Promise<void>;

  /** A picture that is uploaded already, or a card: the content as `parseRouteLink` reads it. */
  abstract send(kind: MessageBodyKind, content: JsonMap): Promise<void>;

  /** Once more, for a `failed` message. It arrives once, also when the service had it all along. */
  abstract resendFailedMessage(message: ChatMessage): Promise<void>;

  abstract loadOlderMessages(): Promise<void>;

  /** Asks again whether the person may write, after something that may have changed it. */
  abstract refreshAvailability(): Promise<void>;
}
