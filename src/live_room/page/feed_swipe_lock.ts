import { computed } from '@preact/signals-core';
import { useEffect } from 'preact/hooks';
import { ValueHolder } from '#core/value_holder.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';

/** Disables swiping to the next room while something in the room needs the finger. */
export class FeedSwipeLock {
  private readonly locks = new ValueHolder(0);

  readonly swipeEnabled = computed(() => this.locks.value === 0);

  /** Returns the function that unlocks. Further calls of it do nothing. */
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

/** Disables swiping to the next room while `locked` is true. */
export function useSwipeLock(locked: boolean): void {
  const swipes = useHolder(FeedSwipeLock);
  useEffect(() => (locked ? swipes.lock() : undefined), [swipes, locked]);
}
