import { useLayoutEffect, useRef } from 'preact/hooks';
import { ignoreClickOfThisPress } from './ignore_click.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Drag {
  /**
   * `x` follows drags to the right, `y` drags down. Without an axis the element is a handle: it follows drags in
   * any direction, and a finger on it does not scroll.
   */
  readonly axis?: 'x' | 'y';
  /** Also follows drags to the left or up, with a negative distance. */
  readonly bothWays?: boolean;
  /** Follows only drags to the left or up. */
  readonly backwards?: boolean;
  /** Begins with the press, before any movement. */
  readonly atOnce?: boolean;
  /** Leaves fingers to the browser, which scrolls with them. */
  readonly mouseOnly?: boolean;
  /** Whether a drag may start here. */
  canBegin?(press: PointerEvent): boolean;
  begun?(press: PointerEvent): void;
  /** Called with the distance from the press. It is 0 across the axis. */
  moved?(by: Point): void;
  /** Speed in pixels per millisecond. A cancelled drag ends with distance and speed 0. */
  ended?(by: Point, speed: Point, cancelled: boolean): void;
}

/** A press that moves further than this is a drag, and no longer a tap. */
const SLOP = 10;
/** A finger that rests this long before it is lifted has no speed. */
const REST_MS = 80;
const NONE: Point = { x: 0, y: 0 };

/** The drag that owns the pointer. Of nested drags, the innermost one wins. */
let owner: Drag | undefined;

/** Follows a finger or mouse that drags the element. Returns the function that stops it. */
export function followDrag(element: HTMLElement, drag: Drag): () => void {
  const { axis } = drag;
  const listening = new AbortController();
  const { signal } = listening;
  let start: PointerEvent | undefined;
  let last = { by: NONE, speed: NONE, time: 0 };

  const takes = (press: PointerEvent, by: Point): boolean => {
    if (owner || !axis) return !owner;
    const aside = Math.abs(by[axis === 'x' ? 'y' : 'x']);
    return Math.abs(followed(drag, by)[axis]) > aside && !scrollsItself(press, element, axis);
  };
  const begin = (press: PointerEvent) => {
    owner = drag;
    element.setPointerCapture(press.pointerId);
    document.addEventListener('lostpointercapture', lost, { signal });
    ignoreClickOfThisPress();
    drag.begun?.(press);
  };
  const end = (by: Point, speed: Point, cancelled: boolean) => {
    owner = undefined;
    start = undefined;
    document.removeEventListener('lostpointercapture', lost);
    drag.ended?.(by, speed, cancelled);
  };

  const down = (event: PointerEvent) => {
    if (owner === drag) return; // a second finger
    const leads = event.isPrimary && event.button === 0 && (!drag.mouseOnly || event.pointerType === 'mouse');
    start = leads && (drag.canBegin?.(event) ?? true) ? event : undefined;
    last = { by: NONE, speed: NONE, time: event.timeStamp };
    if (start && drag.atOnce && !owner) begin(start);
  };
  const move = (event: PointerEvent) => {
    if (event.pointerId !== start?.pointerId) return;
    const by = { x: event.clientX - start.clientX, y: event.clientY - start.clientY };
    if (owner !== drag) {
      const released = event.buttons === 0; // over a layer that has opened meanwhile
      if (!released && Math.max(Math.abs(by.x), Math.abs(by.y)) < SLOP) return;
      if (released || !takes(start, by)) {
        start = undefined;
        return;
      }
      begin(start);
    }
    const passed = event.timeStamp - last.time;
    const speed =
      passed > 0 ? { x: (by.x - last.by.x) / passed, y: (by.y - last.by.y) / passed } : last.speed;
    last = { by, speed, time: event.timeStamp };
    drag.moved?.(followed(drag, by));
  };
  const up = (event: PointerEvent) => {
    if (event.pointerId !== start?.pointerId) return;
    const rested = event.timeStamp - last.time > REST_MS;
    if (owner === drag) end(followed(drag, last.by), rested ? NONE : last.speed, false);
    else start = undefined;
  };
  /** The browser has cancelled the touch, to scroll for instance, or another element has taken the pointer. */
  const lost = () => {
    if (owner === drag && start && !element.hasPointerCapture(start.pointerId)) end(NONE, NONE, true);
  };
  element.addEventListener('pointerdown', down, { signal });
  element.addEventListener('pointermove', move, { signal });
  element.addEventListener('pointerup', up, { signal });

  if (!axis) element.style.touchAction = 'none';
  // The browser keeps vertical scrolling to itself.
  else if (axis === 'x' && !drag.mouseOnly) element.style.touchAction = 'pan-y pinch-zoom';
  else if (!drag.mouseOnly) {
    // `touchmove` comes after the pointer event of the same move: it keeps the drag from also scrolling.
    const hold = (event: TouchEvent) => owner === drag && event.cancelable && event.preventDefault();
    element.addEventListener('touchmove', hold, { signal, passive: false });
  }
  return () => {
    listening.abort();
    if (owner === drag) owner = undefined;
  };
}

/**
 * Follows drags of an element of this view, as `followDrag` does. `drag` may change with each rendering, also during
 * a drag.
 */
export function useDrag(element: { readonly current: HTMLElement | null }, drag: Drag | undefined): void {
  const latest = useRef<Drag>({}).current;
  Object.assign(latest, drag);
  const wanted = drag !== undefined;
  useLayoutEffect(
    () => (wanted && element.current ? followDrag(element.current, latest) : undefined),
    [wanted, drag?.axis],
  );
}

/** The part of a movement that the drag follows. */
function followed({ axis, bothWays, backwards }: Drag, by: Point): Point {
  if (!axis) return by;
  const along = bothWays ? by[axis] : backwards ? Math.min(0, by[axis]) : Math.max(0, by[axis]);
  return { ...NONE, [axis]: along };
}

/** Whether something between the finger and the element can still scroll that way, or is a text field. */
function scrollsItself(press: PointerEvent, element: HTMLElement, axis: 'x' | 'y'): boolean {
  for (let at = press.target as Element | null; at && at !== element; at = at.parentElement) {
    if (at.matches('input, textarea, select')) return true;
    if ((axis === 'x' ? at.scrollLeft : at.scrollTop) > 0) return true;
  }
  return false;
}
