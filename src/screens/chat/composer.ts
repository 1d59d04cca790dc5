import { type ConversationHolder, NothingSentError } from '#account/chat/conversation_holder.ts';
import { ValueHolder } from '#core/value_holder.ts';

/** What the person is writing, and its way into the conversation. */
export class Composer {
  readonly text = new ValueHolder('');

  constructor(private readonly conversation: Pick<ConversationHolder, 'sendText'>) {}

  /** The field is free for the next text at once. What was not even stored comes back, in front of that. */
  async send(): Promise<void> {
    const written = this.text.peek();
    if (written.trim() === '') return;
    this.text.value = '';
    try {
      await this.conversation.sendText(written);
    } catch (error) {
      if (error instanceof NothingSentError) {
        this.text.update((begun) => (begun ? `${written}\n${begun}` : written));
      }
      throw error;
    }
  }

  release(): void {
    this.text.release();
  }
}
