import { DOUBLE_TAP_MS } from '../feedback/run_action.ts';
import { NOTICED_MS } from './use_unasked.ts';

const LOOK_EVERY_MS = 50;
/** After this time a tap counts for what lies there by now. */
export const SEEN_MS = NOTICED_MS + LOOK_EVERY_MS;
/** Taps within this distance, in pixels, are at the same place: a finger never hits the same point twice. */
const SAME_PLACE = 40;
/**
 * For so many looks after a tap, another one at the same place may still be meant for what lay there. A time would not do:
 * taps wait while the page stands still.
 */
const LOOKS = 30;

interface Tap {
  readonly x: number;
  readonly y: number;
  readonly time: number;
  /** What the finger lay on. */
  readonly thing: Element | null;
}

/**
 * Returns a listener for captured clicks, and for the end of touches, that ignores taps meant for what was there before:
 *
 * - the second tap of a double tap, if the first one has brought something else under the finger
 * - a tap on a button that `commits`, if that has lain there for less than `NOTICED_MS` after an earlier tap at this place
 * - a tap on what has just appeared or changed by itself, see `useSince`
 *
 * A button that `commits` also ignores a tap beside it, which the browser moves to the nearest button.
 */
export function ignoreStrayTaps(): (event: MouseEvent) => void {
  let last: Tap | undefined;
  /** The first of the taps in quick succession that the last one belongs to. */
  let first: Tap | undefined;
  /** What lies where the last tap was, and since when. */
  let thing: Element | null = null;
  let since = Number.NEGATIVE_INFINITY;
  /** A view that lets taps through as yet. It has been in sight for a while when it begins to take them. */
  let unasked: Element | null = null;
  let watch: ReturnType<typeof setInterval> | undefined;
  let looks = 0;

  const look = () => {
    const before = unasked;
    unasked = document.querySelector('[data-unasked]');
    if (!last) return;
    const now = thingAt(last);
    if (now !== thing) [thing, since] = [now, performance.now() - (before?.contains(now) ? NOTICED_MS : 0)];
    if (++looks < LOOKS) return;
    clearInterval(watch);
    last = first = undefined;
    thing = unasked = null; // a closed page would be kept
  };
  const tapped = ({ target, clientX: x, clientY: y, timeStamp: time }: MouseEvent) => {
    const again = last !== undefined && Math.hypot(x - last.x, y - last.y) < SAME_PLACE;
    if (again) look();
    else since = Number.NEGATIVE_INFINITY;
    thing = thingOf(target as Element); // looking at the place would lay out the page before it answers
    last = { x, y, time, thing };
    if (!again || !first || time - first.time >= DOUBLE_TAP_MS) first = last;
    looks = 0;
    clearInterval(watch);
    watch = setInterval(look, LOOK_EVERY_MS);
  };
  const isStray = (click: MouseEvent) => {
    const target = click.target as Element;
    const byKey = click.detail === 0; // means what has the focus, wherever that has moved to
    const changed = target.closest<HTMLElement>(byKey ? 'button' : '[data-since]')?.dataset['since'];
    if (changed !== undefined && click.timeStamp - Number(changed) < NOTICED_MS) return true;
    if (byKey || !last || !first) return false;
    const button = target.closest('[data-commits]');
    if (button) return thingAt(last) !== button || last.time - since < NOTICED_MS;
    return first !== last && thingAt(first) !== first.thing;
  };
  return (event) => {
    if (event.type === 'pointerup') tapped(event);
    else if (isStray(event)) {
      event.stopPropagation();
      event.preventDefault();
    }
  };
}

/**
 * The button or link around an element, or else the layer. While a button waits for an answer, or the whole view does,
 * something else lies there.
 */
const thingOf = (element: Element | null) =>
  element?.closest('button:enabled, a, .loading-overlay, .layer') ?? null;

const thingAt = ({ x, y }: Pick<Tap, 'x' | 'y'>) => thingOf(document.elementFromPoint(x, y));
