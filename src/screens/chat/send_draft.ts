import { type ConversationHolder, NothingSentError } from '#account/chat/conversation_holder.ts';
import type { ValueHolder } from '#core/value_holder.ts';

/** The field is free for the next text at once. What was not even stored comes back, in front of that. */
export async function sendDraft(
  draft: ValueHolder<string>,
  conversation: Pick<ConversationHolder, 'sendText'>,
): Promise<void> {
  const written = draft.peek();
  if (written.trim() === '') return;
  draft.value = '';
  try {
    await conversation.sendText(written);
  } catch (error) {
    if (error instanceof NothingSentError)
      draft.update((begun) => (begun ? `${written}\n${begun}` : written));
    throw error;
  }
}
