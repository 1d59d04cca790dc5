import { Emitter, type Events } from './emitter.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

export interface ListChange {
  readonly kind: 'insert' | 'remove';
  readonly index: number;
  readonly count: number;
}

/**
 * A list that reports each insertion and removal, so that views can animate them. An insertion is reported
 * after the items are added, a removal before they are removed.
 */
export class ChangingList<T> {
  private readonly itemsHolder = new ValueHolder<readonly T[]>([]);
  private readonly changesEmitter = new Emitter<ListChange>();

  readonly items: ReadonlySignal<readonly T[]> = this.itemsHolder;
  readonly changes: Events<ListChange> = this.changesEmitter;

  insert(index: number, items: readonly T[]): void {
    if (items.length === 0) return;
    this.itemsHolder.update((before) => before.toSpliced(index, 0, ...items));
    this.changesEmitter.emit({ kind: 'insert', index, count: items.length });
  }

  remove(index: number, count: number): void {
    if (count <= 0) return;
    this.changesEmitter.emit({ kind: 'remove', index, count });
    this.itemsHolder.update((before) => before.toSpliced(index, count));
  }

  release(): void {
    this.itemsHolder.release();
    this.changesEmitter.release();
  }
}
