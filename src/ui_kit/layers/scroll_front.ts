import { scrollBehavior } from '../frame/reduced_motion.ts';

const LINE = 40;

/** How far a key scrolls, in pixels, given the height of what scrolls. */
const ways: Partial<Record<string, (height: number) => number>> = {
  ArrowDown: () => LINE,
  ArrowUp: () => -LINE,
  PageDown: (height) => height * 0.9,
  PageUp: (height) => height * -0.9,
  ' ': (height) => height * 0.9,
  End: () => Number.MAX_SAFE_INTEGER,
  Home: () => -Number.MAX_SAFE_INTEGER,
};

/**
 * Lets the keys scroll the view in front. The browser scrolls only what is around the focus, and a page that has just
 * opened has the focus outside of its list.
 */
export function scrollByKey(event: KeyboardEvent): void {
  const by = ways[event.key];
  const from = event.target;
  if (!by || event.ctrlKey || event.altKey || event.metaKey || event.shiftKey) return;
  if (!(from instanceof Element) || from.matches('input, textarea, select')) return;
  if (event.key === ' ' && from.matches('button, a, [tabindex="0"]')) return;
  if (scrollerAround(from)) return;
  const scroller = scrollerAround(middleOf(from.closest('.layer-surface') ?? from));
  if (!scroller) return;
  event.preventDefault();
  scroller.scrollBy({ top: by(scroller.clientHeight), behavior: scrollBehavior() });
}

/** Lets the wheel reach the view in front also from the margins of a wide window. */
export function scrollByWheel({ target, deltaX, deltaY }: WheelEvent): void {
  const stage = document.querySelector('.stage');
  if (!stage || (target !== document.body && target !== document.documentElement)) return;
  const front = middleOf(stage);
  // A pager turns its pages itself.
  const free = front?.dispatchEvent(
    new WheelEvent('wheel', { deltaX, deltaY, bubbles: true, cancelable: true }),
  );
  if (free) scrollerAround(front)?.scrollBy({ top: deltaY });
}

function middleOf(area: Element): Element | null {
  const { left, top, width, height } = area.getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2);
}

function scrollerAround(element: Element | null | undefined): Element | undefined {
  for (let at = element; at && at !== document.body; at = at.parentElement) {
    if (at.scrollHeight > at.clientHeight && /auto|scroll/.test(getComputedStyle(at).overflowY)) return at;
    if (at.role === 'dialog') break; // the page below it stays where it is
  }
  return undefined;
}
