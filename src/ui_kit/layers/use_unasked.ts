import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';

/** People need this long to see that something has changed, and to stop tapping what was there before. */
export const NOTICED_MS = 600;

/**
 * For a view that appears by itself, such as a banner: at first it lets taps through, because they are meant for what
 * is below. A view that is placed before it can be seen sets `unasked` when it appears. A layer has the option
 * `unasked` for the same.
 */
export function useUnasked(element: RefObject<HTMLElement | null>, unasked = true): void {
  useLayoutEffect(() => {
    const view = element.current;
    if (!unasked || !view) return;
    view.dataset.unasked = '';
    const take = () => delete view.dataset.unasked;
    const timer = setTimeout(take, NOTICED_MS);
    return () => {
      clearTimeout(timer);
      take();
    };
  }, [unasked]);
}
