import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { changesCameraPicture, type Effect } from '#data/media_ref.ts';

/** An effect that waits for its turn on the screen. */
export interface TimedEntry {
  readonly effect: Effect;
  /** How long a picture stays that has no time of its own. */
  readonly displayMs: number;
  /** How long a file may take to come. */
  readonly timeoutMs: number;
  /** The higher goes first. */
  readonly priority: number;
  /** How many times it is shown. */
  readonly repeats: number;
}

/** When more wait than anybody would see, those are left out whose turn is farthest. */
const MOST_WAITING = 50;

/** Lets effects appear one at a time: the most important first, those of one priority as they came. */
export class DisplaySlotQueue {
  private readonly slot = new ValueHolder<TimedEntry | null>(null);
  /** The next one stands last. */
  private waiting: readonly TimedEntry[] = [];
  private closed = false;

  /** What is on the screen; null while nothing is. */
  readonly current: ReadonlySignal<TimedEntry | null> = this.slot;

  insertItemSorted(entry: TimedEntry): void {
    if (this.closed || changesCameraPicture(entry.effect)) return;
    const waiting = [entry, ...this.waiting].sort((a, b) => a.priority - b.priority);
    this.waiting = waiting.slice(-MOST_WAITING);
    if (!this.slot.peek()) this.takeNext();
  }

  /** The present entry has been seen to its end. One that could not be shown is not repeated. */
  entryFinished(seen = true): void {
    const finished = this.slot.peek();
    if (this.closed) return;
    this.slot.value = null;
    const again = seen && finished && finished.repeats > 1 && { ...finished, repeats: finished.repeats - 1 };
    if (!again) this.takeNext();
    else if ((this.waiting.at(-1)?.priority ?? 0) > again.priority) this.insertItemSorted(again);
    else this.slot.value = again;
  }

  release(): void {
    this.closed = true;
    this.slot.release();
  }

  private takeNext(): void {
    const next = this.waiting.at(-1);
    if (!next) return;
    this.waiting = this.waiting.slice(0, -1);
    this.slot.value = next;
  }
}
