import { batch } from '@preact/signals-core';
import { Emitter, type Events } from '#core/emitter.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

export interface PageMove {
  readonly index: number;
  readonly animated: boolean;
}

/** Pages rest only to the nearest pixel. An offset below this share of a page does not count as a turn. */
const AT_REST = 0.01;

interface Item {
  readonly id: string | number;
}

/** Which page a `Pager` shows. Shared with its tab bar and with other code that follows or turns the pages. */
export class PagePosition {
  private readonly indexHolder: ValueHolder<number>;
  private readonly betweenHolder: ValueHolder<number>;
  private readonly restingHolder: ValueHolder<number>;
  private readonly heldHolder = new ValueHolder(false);
  private readonly movesEmitter = new Emitter<PageMove>();
  /** What the pages show, if the view hands it to `keep`. */
  private items: readonly Item[] = [];

  /** The page shown, or the target while pages turn. */
  readonly index: ReadonlySignal<number>;
  /** The scroll position in pages: 1.25 is a quarter of the way from page 1 to page 2. */
  readonly between: ReadonlySignal<number>;
  /** The page at which the pager last came to rest. It does not change while pages turn. */
  readonly resting: ReadonlySignal<number>;
  /** Whether a finger or mouse holds the pages, also while it does not move them. */
  readonly held: ReadonlySignal<boolean> = this.heldHolder;
  /** The requests to turn to a page. The pager listens to them. */
  readonly moves: Events<PageMove> = this.movesEmitter;
  /** By how many places the pages have moved below the person. The pager follows once it has drawn them there. */
  shifted = 0;

  constructor(first = 0) {
    this.indexHolder = new ValueHolder(first);
    this.betweenHolder = new ValueHolder(first);
    this.restingHolder = new ValueHolder(first);
    this.index = this.indexHolder;
    this.between = this.betweenHolder;
    this.resting = this.restingHolder;
  }

  goTo(index: number, { animated = true } = {}): void {
    this.indexHolder.value = index;
    if (this.movesEmitter.listened) this.movesEmitter.emit({ index, animated });
    else this.follow(index);
  }

  /**
   * Call this with each new list of items, and draw the items that it returns. The item in front stays in front: the
   * pages move with it, and if the list has lost it, it is put back where it was. With `front` null the place stays
   * instead, whatever item is there now.
   */
  keep<T extends Item>(list: readonly T[], front = this.itemInFront as T | null): readonly T[] {
    const index = this.indexHolder.peek();
    if (!front) {
      this.items = list;
      this.shift(clamp(index, list.length - 1) - index);
      return list;
    }
    const before = nearestPlace(this.items, front, index) ?? index;
    const found = nearestPlace(list, front, before);
    const place = found ?? clamp(before, list.length);
    const items = found === undefined ? list.toSpliced(place, 0, front) : list;
    this.items = items;
    this.shift(place - before);
    return items;
  }

  /** Call this when the page in front is drawn this many places further on. Nothing moves for the person. */
  shift(by: number): void {
    if (by === 0) return;
    this.shifted += by;
    batch(() => {
      for (const holder of [this.indexHolder, this.betweenHolder, this.restingHolder]) {
        holder.update((at) => at + by);
      }
    });
  }

  /** Called by the pager when a finger or an animation has moved the pages. */
  follow(between: number, index = Math.round(between)): void {
    const nearest = Math.round(between);
    const rests = Math.abs(between - nearest) < AT_REST;
    this.betweenHolder.value = rests ? nearest : between;
    this.indexHolder.value = index;
    if (rests) this.restingHolder.value = nearest;
  }

  /** Called by the pager. */
  hold(held: boolean): void {
    this.heldHolder.value = held;
  }

  private get itemInFront(): Item | null {
    return this.items[this.indexHolder.peek()] ?? null;
  }

  release(): void {
    this.heldHolder.release();
    this.movesEmitter.release();
    this.indexHolder.release();
    this.betweenHolder.release();
    this.restingHolder.release();
  }
}

const clamp = (index: number, most: number) => Math.max(0, Math.min(index, most));

/** Where an item stands. Of several places with its id, that of the identical object wins, then the nearest one. */
function nearestPlace(list: readonly Item[], item: Item, index: number): number | undefined {
  const places = list.flatMap(({ id }, at) => (id === item.id ? [at] : []));
  const same = places.filter((at) => list[at] === item);
  return (same.length > 0 ? same : places).sort((a, b) => Math.abs(a - index) - Math.abs(b - index))[0];
}
