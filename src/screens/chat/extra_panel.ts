import { ValueHolder } from '#core/value_holder.ts';

/** Whether the panel below the input bar is open, and the rotation of its button. */
export class ExtraPanel {
  readonly open = new ValueHolder(false);
  /** Only increases, so that the button always turns the same way. */
  readonly turns = new ValueHolder(0);

  toggle(): void {
    this.open.value = !this.open.peek();
    this.turns.value += 1 / 8;
  }

  close(): void {
    if (this.open.peek()) this.toggle();
  }

  release(): void {
    this.open.release();
    this.turns.release();
  }
}
