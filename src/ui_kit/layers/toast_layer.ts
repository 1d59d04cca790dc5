import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

export interface Toast {
  readonly text: string;
  /** How long it stays. */
  readonly ms: number;
}

/** The short notices over one area, and whether touches there are held off while work is under way. */
export class ToastLayer {
  private readonly notice = new ValueHolder<Toast | undefined>(undefined);
  private readonly blocks = new ValueHolder<ReadonlySet<object>>(new Set());

  /** One at a time: a newer notice takes the place of the one that is shown. */
  readonly current: ReadonlySignal<Toast | undefined> = this.notice;
  readonly blocking: ReadonlySignal<ReadonlySet<object>> = this.blocks;

  show(text: string, ms = readingMs(text)): void {
    if (text) this.notice.value = { text, ms };
  }

  /** Takes one notice away, unless another stands in its place by now. */
  dismiss(toast: Toast): void {
    if (this.notice.peek() === toast) this.notice.value = undefined;
  }

  /** Shows that work is under way and lets no touch through, until the returned function is called. */
  block(): () => void {
    const block = {};
    this.blocks.update((blocks) => new Set(blocks).add(block));
    return () => this.blocks.update((blocks) => new Set([...blocks].filter((one) => one !== block)));
  }
}

function readingMs(text: string): number {
  return Math.min(6000, 1600 + text.length * 90);
}
