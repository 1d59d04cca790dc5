import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

export interface Toast {
  readonly text: string;
  /** How long the toast stays. */
  readonly ms: number;
}

/** The toasts of an area, and its busy state, which blocks touches. */
export class ToastLayer {
  private readonly currentHolder = new ValueHolder<Toast | undefined>(undefined);
  private readonly blockingHolder = new ValueHolder<ReadonlySet<object>>(new Set());

  /** The toast shown. A newer one replaces it. */
  readonly current: ReadonlySignal<Toast | undefined> = this.currentHolder;
  readonly blocking: ReadonlySignal<ReadonlySet<object>> = this.blockingHolder;

  show(text: string, ms = readingMs(text)): void {
    if (text) this.currentHolder.value = { text, ms };
  }

  /** Removes a toast, unless a newer one has replaced it. */
  dismiss(toast: Toast): void {
    if (this.currentHolder.peek() === toast) this.currentHolder.value = undefined;
  }

  /** Blocks touches and shows the busy indicator until the returned function is called. */
  block(): () => void {
    const block = {};
    this.blockingHolder.update((blocks) => new Set(blocks).add(block));
    return () => this.blockingHolder.update((blocks) => new Set([...blocks].filter((one) => one !== block)));
  }
}

function readingMs(text: string): number {
  return Math.min(6000, 1600 + text.length * 90);
}
