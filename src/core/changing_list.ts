import { Emitter, type Events } from './emitter.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

export interface ListChange {
  readonly kind: 'insert' | 'remove';
  readonly index: number;
  readonly count: number;
}

/**
 * A list that tells each of its changes, for views that show them one by one: an insertion once the items
 * are there, a removal while they still are.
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

  remove(index: number, count: number): void {
    if (count <= 0) return;
    this.told.emit({ kind: 'remove', index, count });
    this.holder.update((before) => before.toSpliced(index, count));
  }

  release(): void {
    this.holder.release();
    this.told.release();
  }
}
