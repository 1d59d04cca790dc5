import { computed } from '@preact/signals-core';
import { ValueHolder } from '#core/value_holder.ts';

/** Keeps the person in a room for as long as something in it needs their finger. */
export class FeedSwipeLock {
  private readonly locks = new ValueHolder(0);

  readonly swipeEnabled = computed(() => this.locks.value === 0);

  /** Returns the function that unlocks, once. */
  lock(): () => void {
    let locked = true;
    this.locks.update((count) => count + 1);
    return () => {
      if (locked) this.locks.update((count) => count - 1);
      locked = false;
    };
  }

  release(): void {
    this.locks.release();
  }
}
