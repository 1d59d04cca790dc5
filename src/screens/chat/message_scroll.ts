import { Scope } from '#core/scope.ts';
import type { DrawnRows } from './drawn_rows.ts';

/** Soon enough for older messages to be here before they are to be seen, in pixels. */
const LOAD_DISTANCE = 3000;
/** Longer ways to the newest message are no pleasure to watch. */
const LONGEST_WAY = 3000;

/**
 * The scroll position of a list of messages. At its end it stays there, whatever comes or grows; anywhere
 * else the browser itself holds in place what is seen, also in the middle of a scroll.
 */
export class MessageScroll {
  private readonly scope = new Scope();
  private atEnd = true;
  /** How far it could be scrolled when it was last looked at. */
  private range = 0;

  constructor(
    private readonly element: HTMLElement,
    /** Around the drawn rows. */
    private readonly rows: HTMLElement,
    private readonly drawn: DrawnRows,
    private readonly onNearOldest: () => void,
  ) {
    const scrolled = () => {
      const range = element.scrollHeight - element.clientHeight;
      // While something grows, the end is ahead of the position without anyone having left it.
      if (this.toEnd < 2) this.atEnd = true;
      else if (range === this.range) this.atEnd = false;
      this.range = range;
      this.look();
    };
    element.addEventListener('scroll', scrolled, { signal: this.scope.signal, passive: true });
    const sizes = new ResizeObserver(() => this.stay());
    sizes.observe(element);
    sizes.observe(element.firstElementChild as Element);
    this.scope.own(() => sizes.disconnect());
    this.stay();
  }

  /** Draws what is near to what is seen. */
  look(): void {
    const measure = (row: number) => (this.rows.children[row] as HTMLElement).offsetHeight;
    this.drawn.look(this.toEnd, this.element.clientHeight, measure);
    if (this.element.scrollTop < LOAD_DISTANCE) this.onNearOldest();
  }

  scrollToNewest(): void {
    const behavior = this.toEnd > LONGEST_WAY ? 'instant' : 'smooth';
    this.atEnd = true;
    this.element.scrollTo({ top: this.element.scrollHeight, behavior });
  }

  release(): void {
    this.scope.release();
  }

  private get toEnd(): number {
    const { scrollHeight, clientHeight, scrollTop } = this.element;
    return scrollHeight - clientHeight - scrollTop;
  }

  private stay(): void {
    if (this.atEnd) this.element.scrollTop = this.element.scrollHeight;
  }
}
