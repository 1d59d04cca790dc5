import { computed } from '@preact/signals-core';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

const CLIPS_BETWEEN = 10;

/** Counts the clips watched since the application started, to suggest a live room now and then. */
export class WatchedClips {
  private readonly count = new ValueHolder(CLIPS_BETWEEN);

  readonly offerDue: ReadonlySignal<boolean> = computed(() => this.count.value >= CLIPS_BETWEEN);

  countOne(): void {
    this.count.update((count) => count + 1);
  }

  offerMade(): void {
    this.count.value = 0;
  }

  release(): void {
    this.count.release();
  }
}
