import { scrollBehavior } from '#ui_kit/frame/reduced_motion.ts';

interface Margins {
  /** Space to leave between the item and the upper edge. */
  readonly above: number;
  readonly below: number;
  /** The height of the fade over the upper edge. */
  readonly fadeAbove?: number;
}

/** The height of the fades at the panel's edges, in pixels. Two rows of gifts fit between them. */
const FADE = 15;

/** Scrolls just far enough to show the whole item; not at all when it is visible. */
export function scrollToShow(
  scroller: HTMLElement,
  item: HTMLElement,
  { above, below, fadeAbove = FADE }: Margins,
  animated = true,
): void {
  const top = item.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  const over = top + item.offsetHeight - scroller.clientHeight;
  const distance = top < fadeAbove ? top - above : over > -FADE ? over + Math.max(below, FADE) : 0;
  if (distance === 0) return;
  scroller.scrollBy({ top: distance, behavior: animated ? scrollBehavior() : 'instant' });
}
