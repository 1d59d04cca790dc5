import { afterFrame } from '#core/after_frame.ts';
import { Scope } from '#core/scope.ts';
import { followDrag } from '../controls/follow_drag.ts';
import { scrollBehavior } from '../frame/reduced_motion.ts';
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
  /** Whether the browser moves the pages: with a finger, and after it to the next page. */
  private swiping = false;
  /** Whether a turn waits for the end of a swipe. */
  private stopping = false;
  private shifted: number;
  private readonly strip: HTMLElement;
  /** Where the strip begins, in pages. Only during a swipe it may begin elsewhere than at 0. */
  private stripStart = 0;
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
    this.strip = element.firstElementChild as HTMLElement;
    // The pager may have been given other pages during a swipe.
    element.style.overflow = '';
    this.moveStrip(0);
    this.shifted = pages.shifted;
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
    const scrolled = () => {
      this.swiping ||= pages.held.peek();
      this.follow();
    };
    listen('scroll', scrolled, { passive: true });
    listen('scrollend', () => {
      this.swiping = this.stopping;
      this.arrive();
    });
    listen('pointerdown', () => {
      if (this.locked) return;
      this.goal = undefined;
      this.element.style.scrollSnapType = '';
    });
    // Not pointer events, which end as soon as the browser scrolls.
    const letGo = () => {
      pages.hold(false);
      if (!this.swiping) this.arrive();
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
    this.go(shortcut.goal);
  }

  /**
   * Called when the pager has drawn its pages. If they have other places now, the person stays at the same one. During a
   * swipe the strip moves instead of the scroll position, which the browser would set back.
   */
  followShift(): void {
    const { between, index, held, shifted } = this.pages;
    const by = shifted - this.shifted;
    if (by === 0) return;
    this.shifted = shifted;
    if (this.shortcut || !(held.peek() || this.swiping)) {
      this.turn({ index: index.peek(), animated: false });
      return;
    }
    this.moveStrip(this.stripStart - by);
    // The browser may have scrolled before that, if the list is shorter now.
    if (Math.abs(this.offset / this.size - between.peek()) > 0.01) this.jump(between.peek());
  }

  /** Whether the pages are locked. The style sheet uses the same class to stop fingers from scrolling. */
  private get locked(): boolean {
    return this.element.classList.contains('locked');
  }

  private get clientSize(): number {
    return (this.axis === 'x' ? this.element.clientWidth : this.element.clientHeight) * this.share;
  }

  /** How far the pages are scrolled from the first one. */
  private get offset(): number {
    const { scrollLeft, scrollTop } = this.element;
    return (this.axis === 'x' ? scrollLeft : scrollTop) - this.stripStart * this.size;
  }

  private moveStrip(start: number): void {
    this.stripStart = start;
    this.strip.style[this.axis === 'x' ? 'left' : 'top'] = `${start * 100}%`;
  }

  private turn({ index, animated }: PageMove): void {
    this.goal = index;
    if (this.swiping && !this.pages.held.peek()) {
      this.stopSwipe(animated);
      return;
    }
    this.tidy();
    const from = Math.round(this.offset / (this.size || 1));
    // Snapping would return to a page that is already rendered. The new page is rendered only after this.
    this.element.style.scrollSnapType = 'none';
    const behavior = animated && this.size > 0 ? scrollBehavior() : 'instant';
    if (behavior === 'instant' || Math.abs(index - from) <= 1) this.go(index, behavior);
    else this.takeShortcut({ page: from, place: index - Math.sign(index - from), goal: index });
  }

  /**
   * Turns to the current page once the browser has ended its animation after a swipe, which overrides every other one.
   * It does so if for a frame there is nothing to scroll.
   */
  private stopSwipe(animated: boolean): void {
    if (this.stopping) return;
    this.setStill(true);
    afterFrame(() => {
      if (this.scope.released) return;
      this.setStill(false);
      this.swiping = false;
      this.turn({ index: this.pages.index.peek(), animated });
    });
  }

  private setStill(still: boolean): void {
    const at = this.offset / this.size;
    this.stopping = still;
    this.element.style.scrollSnapType = 'none'; // or the browser would jump to the nearest page
    this.element.style.overflow = still ? 'clip' : '';
    this.moveStrip(still ? -at : 0);
    this.jump(at);
  }

  /** Returns all pages to their own places. The one that shows most stays on screen. */
  private tidy(): void {
    const { shortcut } = this;
    this.takeShortcut(undefined);
    if (!shortcut && this.stripStart === 0) return;
    const shown = Math.round(this.offset / this.size);
    this.shortcut = undefined;
    this.moveStrip(0);
    this.jump(!shortcut ? shown : shown === shortcut.place ? shortcut.page : shortcut.goal);
  }

  private jump(page: number): void {
    this.scrollTo(page * this.size, 'instant');
  }

  /** Scrolls to a page and arrives there, even if an earlier animation still moves the pages in the next frame. */
  private go(page: number, behavior = scrollBehavior()): void {
    // The browser reports no end if there is no way to go.
    if (Math.abs(this.offset - page * this.size) < 1) requestAnimationFrame(() => this.arrive());
    this.scrollTo(page * this.size, behavior);
  }

  private scrollTo(offset: number, behavior: ScrollBehavior): void {
    const place = offset + this.stripStart * this.size;
    this.element.scrollTo({ [this.axis === 'x' ? 'left' : 'top']: place, behavior });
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
    if (this.scope.released || this.stopping || this.pages.held.peek()) return;
    if (this.goal !== undefined && Math.abs(this.offset - this.goal * this.size) > 1) {
      // Not at the goal yet: this was the jump to a shortcut's start, or a swipe has interrupted the animation.
      this.go(this.goal);
      return;
    }
    this.element.style.scrollSnapType = '';
    this.goal = undefined;
    this.tidy(); // a finger may have stopped the animation of a shortcut and gone back
    this.follow();
  }

  /** Whether there is a page in this direction. */
  private has(step: Step): boolean {
    const length = this.axis === 'x' ? this.strip.offsetWidth : this.strip.offsetHeight;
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
        this.pages.hold(false);
        const at = this.offset / this.size;
        const flicked = Math.abs(speed[axis]) > FLICK;
        this.goal = !flicked ? Math.round(at) : speed[axis] > 0 ? Math.floor(at) : Math.ceil(at);
        this.go(this.goal);
      },
    });
  }
}
