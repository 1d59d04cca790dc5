import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

/** A text field that shows its error when the person leaves it or submits the form. */
export class CheckedField {
  readonly text = new ValueHolder('');
  private readonly errorHolder = new ValueHolder<string | null>(null);
  readonly error: ReadonlySignal<string | null> = this.errorHolder;

  /** `check` returns the error of a text, or null. */
  constructor(private readonly check: (text: string) => string | null) {}

  validate(): boolean {
    this.errorHolder.value = this.check(this.text.peek());
    return this.errorHolder.peek() === null;
  }

  /** Call when the field loses the focus. */
  left(): void {
    if (this.text.peek() !== '') this.validate();
  }

  /** Typing can clear an error but never shows one. */
  typed(): void {
    if (this.errorHolder.peek() !== null) this.validate();
  }

  fill(text: string): void {
    this.text.value = text;
    this.errorHolder.value = null;
  }
}

/**
 * Normalizes a typed phone number, id or code to the form that the service uses. Chinese keyboards may type wide
 * digits, and a number copied from the contacts comes with invisible characters.
 */
export function plainNumber(text: string): string {
  const plain = text.normalize('NFKC').replace(/[\s\p{Cf}\p{Pd}]/gu, '');
  return plain.replace(/^\+?86(?=1\d{10}$)/, '');
}
