import { Emitter, type Events } from './emitter.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

export type ListChange =
  | { readonly kind: 'insert'; readonly index: number; readonly count: number }
  | { readonly kind: 'remove'; readonly index: number };

/**
 * A list that tells each of its changes, for views that show them one by one: an insertion once the items
 * are there, a removal while the item still is.
 */
export class ChangingList<T> {
  private readonly holder = new ValueHolder<readonly T[]>([]);
  private readonly told = new Emitter<ListChange>();

  readonly items: ReadonlySignal<readonly T[]> = this.holder;
  readonly changes: Events<ListChange> = this.told;

  insert(index: number, items: readonly T[]): void {
    if (items.length === 0) return;
    this.holder.update((before) => before.toSpliced(index, 0, ...items));
    this.told.emit({ kind: 'insert', index, count: items.length });
  }

  remove(index: number): void {
    this.told.emit({ kind: 'remove', index });
    this.holder.update((before) => before.toSpliced(index, 1));
  }

  release(): void {
    this.holder.release();
    this.told.release();
  }
}
