/*
 * Feeds the notice one history after another and reads its status element, which should fill only
 * for a new message of the other person and then empty itself.
 */
import { expect, test } from 'vitest';
import type { MessageHistory } from '#account/chat/conversation_holder.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { ChatMessageStatus } from '#data/chat/chat_message.ts';
import { chatMessage, chatMessages } from '#testing/chat_messages.ts';
import { render } from '#testing/render.tsx';
import { NewMessageNotice } from './new_message_notice.tsx';

test('announces only new messages of the other person to a screen reader', async () => {
  const history = new ValueHolder<MessageHistory>({
    messages: chatMessages(5, 6),
    loading: false,
    loadingOlder: false,
    hasOlder: true,
    error: null,
  });
  const show = (messages: MessageHistory['messages']) => history.update((last) => ({ ...last, messages }));
  const status = render(<NewMessageNotice history={history} />).getByRole('status');
  // The timer starts inside a frame, so effects that wait for a drawn frame have time to run
  // before the next step.
  const frames = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve, 50)));
  await frames(); // it starts listening after its first frame
  show(chatMessages(1, 6)); // older messages
  await frames();
  show([...chatMessages(1, 6), chatMessage(7, { senderId: 'self' })]);
  await frames();
  expect(status.element().textContent).toBe('');
  show(chatMessages(1, 8));
  await expect.element(status).toHaveTextContent('第8条');
  await expect.element(status).toBeEmptyDOMElement();
  // An unsent message stands last. The notice has to skip it, or message 9 in front of it would go
  // unannounced.
  const sending = chatMessage(10, { senderId: 'self', status: ChatMessageStatus.sending });
  show([...chatMessages(1, 9), sending]);
  await expect.element(status).toHaveTextContent('第9条');
});
