import { scrollBehavior } from '#ui_kit/frame/reduced_motion.ts';

interface RoomAround {
  /** Space to leave between the item and the upper edge. */
  readonly above: number;
  readonly below: number;
}

/** The height of the fade at the panel's lower edge, in pixels. */
const FADE_HEIGHT = 30;

/** Scrolls just far enough to show the whole item; not at all when it is visible. */
export function scrollToShow(
  scroller: HTMLElement,
  item: HTMLElement,
  { above, below }: RoomAround,
  animated = true,
): void {
  const top = item.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  const over = top + item.offsetHeight - scroller.clientHeight;
  const distance = top < 0 ? top - above : over > -FADE_HEIGHT ? over + Math.max(below, FADE_HEIGHT) : 0;
  if (distance === 0) return;
  scroller.scrollBy({ top: distance, behavior: animated ? scrollBehavior() : 'instant' });
}
