import { Emitter, type Events } from '#core/emitter.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

export interface PageMove {
  readonly index: number;
  readonly animated: boolean;
}

/** A screen's pixels keep pages from resting quite exactly: this share of their length is no turn. */
const AT_REST = 0.01;

/** Which page a pager shows. A tab bar and whoever else follows or turns the pages share it. */
export class PagePosition {
  private readonly chosen: ValueHolder<number>;
  private readonly scrolled: ValueHolder<number>;
  private readonly rested: ValueHolder<number>;
  private readonly asked = new Emitter<PageMove>();

  /** The page shown, or the one that is being turned to. */
  readonly index: ReadonlySignal<number>;
  /** 1.25 is a quarter of the way from page 1 to page 2. */
  readonly between: ReadonlySignal<number>;
  /** The page at which they came to rest last: while pages turn, it is still the one before. */
  readonly resting: ReadonlySignal<number>;
  /** For the pager: it is to turn to a page. */
  readonly moves: Events<PageMove> = this.asked;

  constructor(first = 0) {
    this.chosen = new ValueHolder(first);
    this.scrolled = new ValueHolder(first);
    this.rested = new ValueHolder(first);
    this.index = this.chosen;
    this.between = this.scrolled;
    this.resting = this.rested;
  }

  goTo(index: number, { animated = true } = {}): void {
    this.chosen.value = index;
    if (this.asked.listened) this.asked.emit({ index, animated });
    else this.follow(index);
  }

  /** For the pager: the person or an animation has moved the pages here. */
  follow(between: number, index = Math.round(between)): void {
    const nearest = Math.round(between);
    const rests = Math.abs(between - nearest) < AT_REST;
    this.scrolled.value = rests ? nearest : between;
    this.chosen.value = index;
    if (rests) this.rested.value = nearest;
  }

  release(): void {
    this.asked.release();
    this.chosen.release();
    this.scrolled.release();
    this.rested.release();
  }
}
