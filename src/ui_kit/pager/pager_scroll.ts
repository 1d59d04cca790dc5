import { Scope } from '#core/scope.ts';
import { followDrag } from '../controls/follow_drag.ts';
import { prefersReducedMotion } from '../frame/reduced_motion.ts';
import type { PageMove, PagePosition } from './page_position.ts';

/**
 * The way to a page further off: the page that is left stands beside the goal for as long as the turn
 * lasts, so that no page between them is passed or made.
 */
export interface Shortcut {
  readonly page: number;
  readonly place: number;
  readonly goal: number;
}

/** By the elements of the pagers. Scrolled from outside they would stop at a page that is there already. */
export const pagePositions = new WeakMap<Element, PagePosition>();

/** Turns of a wheel closer together are one gesture, and turn one page. */
const WHEEL_PAUSE_MS = 150;
/** Pixels a millisecond: a flick turns the page however short it was. */
const FLICK = 0.4;

/** Keeps the scroll position of a pager's element and its `PagePosition` together. */
export class PagerScroll {
  private readonly scope = new Scope();
  /** The page that is being turned to by itself; a finger makes its own way. */
  private goal: number | undefined;
  private shortcut: Shortcut | undefined;
  private mouseHolds = false;
  private lastWheel = Number.NEGATIVE_INFINITY;
  /** Of a page, with the fractions of pixels that the element's own figures leave out. */
  private size: number;

  constructor(
    private readonly element: HTMLElement,
    private readonly axis: 'x' | 'y',
    private readonly pages: PagePosition,
    private readonly takeShortcut: (shortcut: Shortcut | undefined) => void,
  ) {
    pagePositions.set(element, pages);
    this.size = this.clientSize;
    this.jump(pages.index.peek());
    this.scope.own(pages.moves.listen((move) => this.turn(move)));
    const sizes = new ResizeObserver(([entry]) => {
      const { width, height } = entry!.contentRect;
      this.size = axis === 'x' ? width : height;
      if (this.goal !== undefined) return;
      this.jump(pages.index.peek());
      pages.follow(pages.index.peek());
    });
    sizes.observe(element);
    this.scope.own(() => sizes.disconnect());
    const listen = <K extends keyof HTMLElementEventMap>(
      type: K,
      heard: (event: HTMLElementEventMap[K]) => void,
      options?: AddEventListenerOptions,
    ) => element.addEventListener(type, heard, { ...options, signal: this.scope.signal });
    listen('scroll', () => this.follow(), { passive: true });
    listen('scrollend', () => this.arrive());
    listen('pointerdown', () => {
      if (this.locked) return;
      this.goal = undefined;
      this.element.style.scrollSnapType = '';
    });
    this.scope.own(this.followMouse());
    listen('wheel', (event) => this.turnWithWheel(event), { passive: false });
    listen('dragstart', (event) => event.preventDefault());
  }

  release(): void {
    this.scope.release();
  }

  /** The pager has put the page that is left beside the goal. */
  along(shortcut: Shortcut | undefined): void {
    this.shortcut = shortcut;
    if (!shortcut) return;
    this.jump(shortcut.place);
    this.glide(shortcut.goal);
  }

  /** Where the style sheet keeps fingers from scrolling, a mouse and a wheel do not turn pages either. */
  private get locked(): boolean {
    return this.element.classList.contains('locked');
  }

  private get clientSize(): number {
    return this.axis === 'x' ? this.element.clientWidth : this.element.clientHeight;
  }

  private get offset(): number {
    return this.axis === 'x' ? this.element.scrollLeft : this.element.scrollTop;
  }

  private turn({ index, animated }: PageMove): void {
    const from = Math.round(this.offset / (this.size || 1));
    this.goal = index;
    if (!animated || prefersReducedMotion() || this.size === 0) {
      // The page is made only after this: until then the browser would snap back to one that is there.
      this.element.style.scrollSnapType = 'none';
      const there = Math.abs(this.offset - index * this.size) < 1;
      this.jump(index);
      if (there) this.arrive();
    } else if (Math.abs(index - from) <= 1) this.glide(index);
    else this.takeShortcut({ page: from, place: index - Math.sign(index - from), goal: index });
  }

  private jump(page: number): void {
    this.scrollTo(page * this.size, 'instant');
  }

  private glide(page: number): void {
    if (Math.abs(this.offset - page * this.size) < 1) this.arrive();
    else this.scrollTo(page * this.size, 'smooth');
  }

  private scrollTo(offset: number, behavior: ScrollBehavior): void {
    this.element.scrollTo({ [this.axis === 'x' ? 'left' : 'top']: offset, behavior });
  }

  private follow(): void {
    // The browser may move the pages to where they are in a new size before it tells of that size.
    if (this.size === 0 || Math.abs(this.clientSize - this.size) >= 1) return;
    const at = this.offset / this.size;
    const index = this.pages.index.peek();
    // The browser also scrolls to what it brings into view.
    if (this.locked && this.goal === undefined && Math.abs(at - index) > 0.01) {
      this.jump(index);
      return;
    }
    if (this.shortcut) {
      const { page, place, goal } = this.shortcut;
      this.pages.follow(page + ((at - place) / (goal - place)) * (goal - page), goal);
    } else this.pages.follow(at, this.goal);
  }

  private arrive(): void {
    if (this.mouseHolds) return;
    // The jump to a shortcut's place ends too, while the way to the goal has begun.
    if (this.goal !== undefined && Math.abs(this.offset - this.goal * this.size) > 1) return;
    this.element.style.scrollSnapType = '';
    this.goal = undefined;
    if (this.shortcut) {
      // Stopped by a finger half-way, it may have gone back to the page that it came from.
      const returned = Math.round(this.offset / this.size) === this.shortcut.place;
      const { page, goal } = this.shortcut;
      this.shortcut = undefined;
      this.takeShortcut(undefined);
      this.jump(returned ? page : goal);
    }
    this.follow();
  }

  /** Left to itself a wheel would leave the pages standing between two. */
  private turnWithWheel(event: WheelEvent): void {
    if (this.locked) {
      this.lastWheel = event.timeStamp; // what this gesture unlocks, the next one turns
      return;
    }
    const along = this.axis === 'x' ? event.deltaX : event.deltaY;
    const across = this.axis === 'x' ? event.deltaY : event.deltaX;
    if (Math.abs(along) <= Math.abs(across) || this.scrollsInside(event.target as Element, along)) return;
    const next = this.pages.index.peek() + Math.sign(along);
    const last =
      Math.round((this.axis === 'x' ? this.element.scrollWidth : this.element.scrollHeight) / this.size) - 1;
    if (next < 0 || next > last) return;
    event.preventDefault();
    if (event.timeStamp - this.lastWheel > WHEEL_PAUSE_MS) this.pages.goTo(next);
    this.lastWheel = event.timeStamp;
  }

  /** A list on the page has still somewhere to go. */
  private scrollsInside(from: Element, by: number): boolean {
    for (let at: Element | null = from; at && at !== this.element; at = at.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(at);
      const [overflow, start, rest] =
        this.axis === 'x'
          ? [overflowX, at.scrollLeft, at.scrollWidth - at.clientWidth - at.scrollLeft]
          : [overflowY, at.scrollTop, at.scrollHeight - at.clientHeight - at.scrollTop];
      if (/auto|scroll/.test(overflow) && (by < 0 ? start : rest) >= 1) return true;
    }
    return false;
  }

  /** A finger scrolls by itself; a mouse does not. */
  private followMouse(): () => void {
    const { element, axis } = this;
    let from = 0;
    return followDrag(element, {
      axis,
      backwards: true,
      // On the first page a drag towards the start belongs to the views around, to be pulled down for instance.
      get bothWays() {
        return from > 0;
      },
      mouseOnly: true,
      canBegin: () => {
        from = this.offset;
        return !this.locked;
      },
      begun: () => {
        this.mouseHolds = true;
        element.style.scrollSnapType = 'none';
      },
      moved: (by) => this.scrollTo(from - by[axis], 'instant'),
      ended: (_, speed) => {
        this.mouseHolds = false;
        const at = this.offset / this.size;
        const flicked = Math.abs(speed[axis]) > FLICK;
        this.goal = !flicked ? Math.round(at) : speed[axis] > 0 ? Math.floor(at) : Math.ceil(at);
        this.glide(this.goal);
      },
    });
  }
}
