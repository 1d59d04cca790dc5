import { useSignalEffect } from '@preact/signals';
import { useRef } from 'preact/hooks';
import type { MessageHistory } from '#account/chat/conversation_holder.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type ChatMessage, ChatMessageStatus, isOutgoing } from '#data/chat/chat_message.ts';
import { messagePreviewText } from '#screens/inbox/previews.ts';
import './new_message_notice.css';

/** Time for a screen reader to notice the text. Left in the page, it would be read as a second message. */
const SAID_MS = 1000;

/**
 * Announces a new message to screen readers. The list itself cannot do that, because older messages are added
 * to it too when the person scrolls back.
 */
export function NewMessageNotice({ history }: { history: ReadonlySignal<MessageHistory> }) {
  const place = useRef<HTMLDivElement>(null);
  const last = useRef<ChatMessage | undefined>(undefined);
  useSignalEffect(() => {
    const { loading, messages } = history.value;
    const before = last.current;
    const latest = messages.findLast(({ status }) => status !== ChatMessageStatus.sending); // those always come last
    last.current = latest;
    if (loading || !before || !latest || latest.messageKey === before.messageKey) return;
    if (isOutgoing(latest) || latest.time < before.time || !place.current) return;
    const text = document.createTextNode(messagePreviewText(latest.kind, latest.content));
    place.current.replaceChildren(text);
    setTimeout(() => text.remove(), SAID_MS);
  });
  return <div ref={place} class="new-message-notice" role="status" />;
}
