import { Emitter, type Events } from '#core/emitter.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

export interface PageMove {
  readonly index: number;
  readonly animated: boolean;
}

/** Pages rest only to the nearest pixel. An offset below this share of a page does not count as a turn. */
const AT_REST = 0.01;

/** Which page a `Pager` shows. Shared with its tab bar and with other code that follows or turns the pages. */
export class PagePosition {
  private readonly indexHolder: ValueHolder<number>;
  private readonly betweenHolder: ValueHolder<number>;
  private readonly restingHolder: ValueHolder<number>;
  private readonly heldHolder = new ValueHolder(false);
  private readonly movesEmitter = new Emitter<PageMove>();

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

  release(): void {
    this.heldHolder.release();
    this.movesEmitter.release();
    this.indexHolder.release();
    this.betweenHolder.release();
    this.restingHolder.release();
  }
}
