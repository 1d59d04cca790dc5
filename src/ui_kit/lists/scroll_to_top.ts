import { scrollBehavior } from '../frame/reduced_motion.ts';
import { pagePositions } from '../pager/pager_scroll.ts';

/** Up to this many screens the scrolling is animated. */
const MAX_ANIMATED_SCREENS = 3;

/** Scrolls everything inside a page back to its top. */
export function scrollToTop(page: Element): void {
  for (const element of page.querySelectorAll('*')) {
    const { scrollTop, clientHeight } = element;
    if (scrollTop <= 0) continue;
    const pages = pagePositions.get(element);
    if (pages) {
      pages.goTo(0);
      continue;
    }
    const far = scrollTop > MAX_ANIMATED_SCREENS * clientHeight;
    element.scrollTo({ top: 0, behavior: far ? 'instant' : scrollBehavior() });
  }
}
