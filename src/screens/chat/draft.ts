import { type ConversationHolder, NothingSentError } from '#account/chat/conversation_holder.ts';
import type { ValueHolder } from '#core/value_holder.ts';

interface Returned {
  readonly number: number;
  readonly written: string;
}

/** Sends the text that the person is writing. Texts that could not be stored return to its beginning, in order. */
export class Draft {
  private sent = 0;
  /** Returned texts that still stand unchanged at the beginning of the draft. */
  private returned: readonly Returned[] = [];

  constructor(readonly text: ValueHolder<string>) {}

  /** Sends the text and clears the field at once. */
  async send(conversation: Pick<ConversationHolder, 'sendText'>): Promise<void> {
    const written = this.text.peek();
    if (written.trim() === '') return;
    const number = ++this.sent;
    this.text.value = '';
    this.returned = [];
    try {
      await conversation.sendText(written);
    } catch (error) {
      if (error instanceof NothingSentError) this.takeBack({ number, written });
      throw error;
    }
  }

  private takeBack(text: Returned): void {
    let begun = this.text.peek();
    const before = linesOf(this.returned);
    if (begun === before || begun.startsWith(`${before}\n`)) begun = begun.slice(before.length + 1);
    else this.returned = []; // the person has edited them
    this.returned = [...this.returned, text].sort((one, other) => one.number - other.number);
    this.text.value = begun ? `${linesOf(this.returned)}\n${begun}` : linesOf(this.returned);
  }
}

const linesOf = (texts: readonly Returned[]) => texts.map(({ written }) => written).join('\n');
