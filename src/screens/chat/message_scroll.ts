import { Scope } from '#core/scope.ts';
import { scrollBehavior } from '#ui_kit/reduced_motion.ts';
import type { DrawnRows } from './drawn_rows.ts';

/** Soon enough for older messages to be here before they are to be seen, in pixels. */
const LOAD_DISTANCE = 4000;
/** What can be seen above the oldest message while older ones are on their way. */
const MARGIN = 60;
/** Longer ways to the newest message are no pleasure to watch. */
const LONGEST_WAY = 3000;

/**
 * The scroll position of a list of messages. At its end it stays there, whatever comes or grows; anywhere
 * else the browser itself holds in place what is seen, also in the middle of a scroll.
 */
export class MessageScroll {
  private readonly scope = new Scope();
  private atEnd = true;
  /** When it was last scrolled: that of the messages, less that of the area in which they are seen. */
  private height = 0;
  /** At the same time: how far it was to the end. */
  private distance = 0;

  constructor(
    private readonly element: HTMLElement,
    /** Around the drawn rows. */
    private readonly rows: HTMLElement,
    private readonly drawn: DrawnRows,
    private readonly onNearOldest: () => void,
  ) {
    const messages = rows.parentElement as HTMLElement;
    const scrolled = () => {
      const height = messages.offsetHeight - element.clientHeight;
      const distance = this.toEnd;
      // While something grows, or on the way to the end, it is ahead without anyone having left it.
      if (distance < 2) this.atEnd = true;
      else if (height === this.height && distance > this.distance) this.atEnd = false;
      this.height = height;
      this.distance = distance;
      this.look();
      this.stopAtOldest();
    };
    element.addEventListener('scroll', scrolled, { signal: this.scope.signal, passive: true });
    const sizes = new ResizeObserver(() => this.stay());
    sizes.observe(element);
    sizes.observe(messages);
    this.scope.own(() => sizes.disconnect());
    this.stay();
  }

  /** Draws what is near to what is seen. */
  look(): void {
    const measure = (row: number) => (this.rows.children[row] as HTMLElement).offsetHeight;
    this.drawn.look(this.toEnd, this.element.clientHeight, measure);
    if (this.drawn.ahead < LOAD_DISTANCE) this.onNearOldest();
  }

  scrollToNewest(): void {
    const behavior = this.toEnd > LONGEST_WAY ? 'instant' : scrollBehavior();
    this.atEnd = true;
    this.element.scrollTo({ top: this.element.scrollHeight, behavior });
  }

  /** For whenever something has come, gone or become another size. */
  stay(): void {
    if (this.atEnd) this.element.scrollTop = this.element.scrollHeight;
  }

  /** For when the room above has changed: after a leap the browser finds nothing that it could hold in place. */
  keepDistance(): void {
    if (!this.atEnd && Math.abs(this.toEnd - this.distance) > this.element.clientHeight) {
      this.element.scrollTop += this.toEnd - this.distance;
    }
  }

  release(): void {
    this.scope.release();
  }

  /** There may be room above the oldest message, but nothing in it yet. */
  private stopAtOldest(): void {
    if (!this.drawn.part.peek().hasOldest) return;
    const { element } = this;
    const above = this.rows.getBoundingClientRect().top - element.getBoundingClientRect().top;
    if (above > MARGIN) element.scrollTop += above - MARGIN;
    // At the very top the browser would hold nothing in place when older messages come.
    else if (element.scrollTop === 0) element.scrollTop = 1;
  }

  private get toEnd(): number {
    const { scrollHeight, clientHeight, scrollTop } = this.element;
    return scrollHeight - clientHeight - scrollTop;
  }
}
