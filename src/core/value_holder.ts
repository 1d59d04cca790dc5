import { type ReadonlySignal, Signal } from '@preact/signals-core';

export type { ReadonlySignal };

/**
 * One value that anyone may watch and only its owner writes. Hand it out as a `ReadonlySignal`.
 * After release it keeps its last value: a late answer changes nothing.
 */
export class ValueHolder<T> extends Signal<T> {
  private closed = false;

  constructor(value: T) {
    super(value);
  }

  override get value(): T {
    return super.value;
  }

  override set value(next: T) {
    if (!this.closed) super.value = next;
  }

  /** Writes what `change` makes of the present value, without following it. */
  update(change: (current: T) => T): void {
    this.value = change(this.peek());
  }

  release(): void {
    this.closed = true;
  }
}
