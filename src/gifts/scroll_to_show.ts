import { scrollBehavior } from '#ui_kit/reduced_motion.ts';

interface RoomAround {
  /** Left free between the item and the edge that it came over. */
  readonly above: number;
  readonly below: number;
}

/** So far above its lower edge, what lies on a page of the panel fades away. */
const FADED = 30;

/** Scrolls as far as it takes to see the whole item; not at all when it is in sight. */
export function scrollToShow(
  scroller: HTMLElement,
  item: HTMLElement,
  { above, below }: RoomAround,
  animated = true,
): void {
  const top = item.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  const over = top + item.offsetHeight - scroller.clientHeight;
  const distance = top < 0 ? top - above : over > -FADED ? over + Math.max(below, FADED) : 0;
  if (distance === 0) return;
  scroller.scrollBy({ top: distance, behavior: animated ? scrollBehavior() : 'instant' });
}
