import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

/** A text that a person types. What is wrong with it is told when they leave it or want to go on. */
export class CheckedField {
  readonly text = new ValueHolder('');
  private readonly fault = new ValueHolder<string | null>(null);
  readonly error: ReadonlySignal<string | null> = this.fault;

  /** `check` gives what is wrong with a text, or null. */
  constructor(private readonly check: (text: string) => string | null) {}

  validate(): boolean {
    this.fault.value = this.check(this.text.peek());
    return this.fault.peek() === null;
  }

  /** The focus has left it. */
  left(): void {
    if (this.text.peek() !== '') this.validate();
  }

  /** Typing mends a fault at once, but is never told of one. */
  typed(): void {
    if (this.fault.peek() !== null) this.validate();
  }

  fill(text: string): void {
    this.text.value = text;
    this.fault.value = null;
  }
}

/** A phone number or id as the service knows it, however the person or the device wrote it. */
export function plainNumber(text: string): string {
  return text.replace(/[\s-]/g, '').replace(/^\+?86(?=1\d{10}$)/, '');
}
