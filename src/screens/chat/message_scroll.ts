import { Scope } from '#core/scope.ts';
import { scrollBehavior } from '#ui_kit/frame/reduced_motion.ts';
import type { DrawnRows } from './drawn_rows.ts';

/** Older messages are loaded at this distance from the oldest one, in pixels. */
const LOAD_DISTANCE = 4000;
/** Space above the oldest message while older ones are loading. */
const MARGIN = 60;
/** From further away, scrolling to the newest message starts with a jump. */
const MAX_SMOOTH_SCROLL = 3000;

/**
 * The scroll position of a message list. At the end it stays there when messages arrive or grow. Anywhere else
 * the browser's scroll anchoring keeps the visible messages in place, even during a scroll.
 */
export class MessageScroll {
  private readonly scope = new Scope();
  private atEnd = true;
  /** When last noted: height of the messages minus height of the visible area. */
  private height = 0;
  /** When last noted: distance to the end. */
  private distance = 0;

  constructor(
    private readonly element: HTMLElement,
    /** The element around the drawn rows. */
    private readonly rows: HTMLElement,
    private readonly drawn: DrawnRows,
    private readonly onNearOldest: () => void,
  ) {
    const messages = rows.parentElement as HTMLElement;
    const scrolled = () => {
      const { height, distance } = this;
      this.note();
      // While a row grows, or on the way to the end, the end moves away without the person scrolling.
      if (this.distance < 2) this.atEnd = true;
      else if (this.height === height && this.distance > distance) this.atEnd = false;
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

  /** Draws the rows near the visible part. */
  look(): void {
    const measure = (row: number) => (this.rows.children[row] as HTMLElement).offsetHeight;
    this.drawn.look(this.toEnd, this.element.clientHeight, measure);
    if (this.drawn.ahead < LOAD_DISTANCE) this.onNearOldest();
  }

  scrollToNewest(): void {
    const behavior = this.toEnd > MAX_SMOOTH_SCROLL ? 'instant' : scrollBehavior();
    this.atEnd = true;
    this.element.scrollTo({ top: this.element.scrollHeight, behavior });
  }

  /** Call whenever something was added, removed or resized. */
  stay(): void {
    if (!this.atEnd) return;
    this.element.scrollTop = this.element.scrollHeight;
    this.note(); // often nothing scrolls, so no event follows
  }

  /** Call when the space above has changed. After a jump the browser has no element to anchor to. */
  keepDistance(): void {
    if (!this.atEnd && Math.abs(this.toEnd - this.distance) > this.element.clientHeight) {
      this.element.scrollTop += this.toEnd - this.distance;
    }
  }

  release(): void {
    this.scope.release();
  }

  private note(): void {
    const messages = this.rows.parentElement as HTMLElement;
    this.height = messages.offsetHeight - this.element.clientHeight;
    this.distance = this.toEnd;
  }

  /** Stops at the oldest message: the space above it is empty. */
  private stopAtOldest(): void {
    if (!this.drawn.part.peek().hasOldest) return;
    const { element } = this;
    const above = this.rows.getBoundingClientRect().top - element.getBoundingClientRect().top;
    if (above > MARGIN) element.scrollTop += above - MARGIN;
    // At the very top the browser does not anchor when older messages are added.
    else if (element.scrollTop === 0) element.scrollTop = 1;
  }

  private get toEnd(): number {
    const { scrollHeight, clientHeight, scrollTop } = this.element;
    return scrollHeight - clientHeight - scrollTop;
  }
}
