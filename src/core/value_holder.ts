import { type ReadonlySignal, Signal } from '@preact/signals-core';

export type { ReadonlySignal };

/**
 * A signal that only its owner writes. Hand it out as a `ReadonlySignal`. After release it keeps its last
 * value and ignores writes.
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

  /** Replaces the value with what `change` returns, without subscribing to it. */
  update(change: (current: T) => T): void {
    this.value = change(this.peek());
  }

  release(): void {
    this.closed = true;
  }
}
