import { pagePositions } from './pager_scroll.ts';
import { scrollBehavior } from './reduced_motion.ts';

/** So many screens are still watched going by. */
const NEAR = 3;

/** Whatever has been scrolled down within a page begins at its top again. */
export function scrollToTop(page: Element): void {
  for (const element of page.querySelectorAll('*')) {
    const { scrollTop, clientHeight } = element;
    if (scrollTop <= 0) continue;
    const pages = pagePositions.get(element);
    if (pages) {
      pages.goTo(0);
      continue;
    }
    const far = scrollTop > NEAR * clientHeight;
    element.scrollTo({ top: 0, behavior: far ? 'instant' : scrollBehavior() });
  }
}
