import { computed } from '@preact/signals-core';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

const CLIPS_BETWEEN = 10;

/** Counts the clips that were watched since the application started: now and then something else is offered. */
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
