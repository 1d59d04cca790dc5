import { Scope } from '#core/scope.ts';
import { followDrag } from '../controls/follow_drag.ts';
import { prefersReducedMotion } from '../frame/reduced_motion.ts';
import { followWheel, type Step } from './follow_wheel.ts';
import type { PageMove, PagePosition } from './page_position.ts';

/**
 * A short way to a distant page: the page that is left moves next to the goal during the animation, so that
 * the pages between them are neither rendered nor passed.
 */
export interface Shortcut {
  readonly page: number;
  readonly place: number;
  readonly goal: number;
}

/**
 * The positions of all pagers, by their elements. To turn pages from outside, use `goTo`: scrolling the
 * element would stop at a page that is already rendered.
 */
export const pagePositions = new WeakMap<Element, PagePosition>();

/** In pixels per millisecond. A faster drag turns the page, however short it is. */
const FLICK = 0.4;

/** Keeps the scroll position of a pager's element and its `PagePosition` together. */
export class PagerScroll {
  private readonly scope = new Scope();
  /** The page to which an animation leads. Undefined while a finger moves the pages. */
  private goal: number | undefined;
  private shortcut: Shortcut | undefined;
  /** Whether the pages move with a hand without snapping: with a mouse, or a finger below which the list has changed. */
  private loose = false;
  private shifts: number;
  /** The size of a page. The element's own `clientWidth` and `clientHeight` are rounded. */
  private size: number;

  constructor(
    private readonly element: HTMLElement,
    private readonly axis: 'x' | 'y',
    private readonly pages: PagePosition,
    private readonly takeShortcut: (shortcut: Shortcut | undefined) => void,
    /** The share of the element that a page takes. */
    private readonly share = 1,
  ) {
    pagePositions.set(element, pages);
    this.shifts = pages.shifts;
    this.size = this.clientSize;
    this.jump(pages.index.peek());
    this.scope.own(pages.moves.listen((move) => this.turn(move)));
    const sizes = new ResizeObserver(([entry]) => {
      const { width, height } = entry!.contentRect;
      const before = this.size;
      this.size = axis === 'x' ? width : height;
      const index = pages.index.peek();
      if (this.goal === undefined) {
        this.jump(index);
        pages.follow(index);
      } else if (Math.abs(this.size - before) >= 1) this.turn({ index, animated: false });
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
    // Not pointer events, which end as soon as the browser scrolls.
    const letGo = () => {
      pages.hold(false);
      if (!this.loose) return;
      this.loose = false;
      pages.goTo(pages.index.peek());
    };
    const hold = ({ target }: TouchEvent) => {
      pages.hold(true);
      // A touch ends at the element that it began on, even if that has left the page meanwhile.
      for (const type of ['touchend', 'touchcancel']) target?.addEventListener(type, letGo, { once: true });
    };
    listen('touchstart', hold, { passive: true });
    this.scope.own(this.followMouse());
    this.scope.own(
      followWheel(element, {
        axis,
        canTurn: (step, { target }) => !this.scrollsInside(target as Element, step) && this.has(step),
        // If a gesture unlocks the pages, only the next one turns them.
        turn: (step) => this.locked || pages.goTo(pages.index.peek() + step),
      }),
    );
    listen('dragstart', (event) => event.preventDefault());
  }

  release(): void {
    this.scope.release();
  }

  /** Called when the pager has moved the page that is left next to the goal. */
  followShortcut(shortcut: Shortcut | undefined): void {
    this.shortcut = shortcut;
    if (!shortcut) return;
    this.jump(shortcut.place);
    this.glide(shortcut.goal);
  }

  /** Called when the pager has drawn its pages. If they have other places now, the person stays at the same one. */
  followShift(): void {
    const { between, index, held, shifts } = this.pages;
    if (shifts === this.shifts) return;
    this.shifts = shifts;
    if (this.shortcut) this.takeShortcut(undefined);
    this.shortcut = undefined;
    if (held.peek()) {
      this.loose = true;
      this.element.style.scrollSnapType = 'none';
      this.jump(between.peek());
      return;
    }
    this.turn({ index: index.peek(), animated: false });
    // An animation that this has ended may still move the pages in the next frame.
    requestAnimationFrame(() => {
      if (this.goal === undefined && !held.peek()) this.jump(index.peek());
    });
  }

  /** Whether the pages are locked. The style sheet uses the same class to stop fingers from scrolling. */
  private get locked(): boolean {
    return this.element.classList.contains('locked');
  }

  private get clientSize(): number {
    return (this.axis === 'x' ? this.element.clientWidth : this.element.clientHeight) * this.share;
  }

  private get offset(): number {
    return this.axis === 'x' ? this.element.scrollLeft : this.element.scrollTop;
  }

  private turn({ index, animated }: PageMove): void {
    const from = Math.round(this.offset / (this.size || 1));
    this.goal = index;
    if (!animated || prefersReducedMotion() || this.size === 0) {
      // Snapping would return to a page that is already rendered. The new page is rendered only after this jump.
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
    // After a change of size, the browser may scroll before it reports the new size.
    if (this.size === 0 || Math.abs(this.clientSize - this.size) >= 1) return;
    const at = this.offset / this.size;
    const index = this.pages.index.peek();
    // The browser scrolls locked pages too, for example to a focused field.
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
    if (this.loose) return;
    if (this.goal !== undefined && Math.abs(this.offset - this.goal * this.size) > 1) {
      // Not at the goal yet: this was the jump to a shortcut's start, or a swipe has interrupted the animation.
      this.glide(this.goal);
      return;
    }
    this.element.style.scrollSnapType = '';
    this.goal = undefined;
    if (this.shortcut) {
      // A finger may have stopped the animation and gone back.
      const returned = Math.round(this.offset / this.size) === this.shortcut.place;
      const { page, goal } = this.shortcut;
      this.shortcut = undefined;
      this.takeShortcut(undefined);
      this.jump(returned ? page : goal);
    }
    this.follow();
  }

  /** Whether there is a page in this direction. */
  private has(step: Step): boolean {
    const length = this.axis === 'x' ? this.element.scrollWidth : this.element.scrollHeight;
    const next = this.pages.index.peek() + step;
    return next >= 0 && next < Math.round(length / this.size);
  }

  /** Whether something on the page can still scroll in this direction. */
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

  /** Turns the pages with a mouse. A finger scrolls them without help. */
  private followMouse(): () => void {
    const { element, axis } = this;
    let from = 0;
    let before = 0;
    return followDrag(element, {
      axis,
      backwards: true,
      // On the first page, a drag back belongs to the views around, for example to pull a sheet down.
      get bothWays() {
        return from > 0;
      },
      mouseOnly: true,
      canBegin: () => {
        from = this.offset;
        return !this.locked;
      },
      begun: () => {
        this.loose = true;
        before = 0;
        this.pages.hold(true);
        element.style.scrollSnapType = 'none';
      },
      // Not from where the drag began: the pages may have other places now.
      moved: (by) => {
        this.scrollTo(this.offset + before - by[axis], 'instant');
        before = by[axis];
      },
      ended: (_, speed) => {
        this.loose = false;
        this.pages.hold(false);
        const at = this.offset / this.size;
        const flicked = Math.abs(speed[axis]) > FLICK;
        this.goal = !flicked ? Math.round(at) : speed[axis] > 0 ? Math.floor(at) : Math.ceil(at);
        this.glide(this.goal);
      },
    });
  }
}
