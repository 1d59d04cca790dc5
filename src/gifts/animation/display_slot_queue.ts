import { type Age, ageFromNow } from '#core/age.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { changesCameraPicture, type Effect } from '#data/media_ref.ts';

/** An effect in the queue. */
export interface TimedEntry {
  readonly effect: Effect;
  /** How long a picture without a duration of its own stays. */
  readonly displayMs: number;
  /** The maximum time for loading the file. */
  readonly timeoutMs: number;
  /** Higher values play first. */
  readonly priority: number;
  /** How many times it is shown. */
  readonly repeats: number;
  /** How long it may wait for its turn before it is dropped. No limit by default. */
  readonly maxWaitMs?: number;
}

interface WaitingEntry extends TimedEntry {
  readonly waited: Age;
}

/** When the queue is longer than this, the entries at its end are dropped. */
const MAX_WAITING = 50;

/** A queue of effects that play one at a time: by priority, then in order of arrival. */
export class DisplaySlotQueue {
  private readonly currentHolder = new ValueHolder<TimedEntry | null>(null);
  /** In reverse: the next entry is last. */
  private waiting: readonly WaitingEntry[] = [];
  private closed = false;

  /** The entry being played, or null. */
  readonly current: ReadonlySignal<TimedEntry | null> = this.currentHolder;

  insertItemSorted(entry: TimedEntry): void {
    if (this.closed || changesCameraPicture(entry.effect)) return;
    const waiting = [{ ...entry, waited: ageFromNow() }, ...this.waiting].sort(
      (a, b) => a.priority - b.priority,
    );
    this.waiting = waiting.slice(-MAX_WAITING);
    if (!this.currentHolder.peek()) this.takeNext();
  }

  /** Ends the current entry. One that could not be shown is not repeated. */
  entryFinished(seen = true): void {
    const finished = this.currentHolder.peek();
    if (this.closed) return;
    this.currentHolder.value = null;
    const again = seen && finished && finished.repeats > 1 && { ...finished, repeats: finished.repeats - 1 };
    if (!again) this.takeNext();
    else if ((this.waiting.at(-1)?.priority ?? 0) > again.priority) this.insertItemSorted(again);
    else this.currentHolder.value = again;
  }

  release(): void {
    this.closed = true;
    this.currentHolder.release();
  }

  private takeNext(): void {
    this.waiting = this.waiting.filter(({ waited, maxWaitMs }) => !maxWaitMs || waited() <= maxWaitMs);
    const next = this.waiting.at(-1);
    if (!next) return;
    this.waiting = this.waiting.slice(0, -1);
    this.currentHolder.value = next;
  }
}
