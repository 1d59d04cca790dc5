export interface Drag {
  /** Right or down. */
  readonly axis: 'x' | 'y';
  /** Also to the left or up: the distance is below 0 then. */
  readonly bothWays?: boolean;
  /** To the left or up alone. */
  readonly backwards?: boolean;
  /** Whether a finger put down here may begin one. */
  canBegin(event: PointerEvent): boolean;
  moved(distance: number): void;
  /** Speed in pixels a millisecond; both are 0 when the drag was taken away. */
  ended(distance: number, speed: number): void;
}

const SLOP = 8;
/** Of drags one inside the other, the innermost that begins has the pointer. */
let owner: Drag | undefined;

/** Follows a finger or mouse that drags the element to the right or down. Returns the function that ends it. */
export function followDrag(element: HTMLElement, drag: Drag): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let start: PointerEvent | undefined;
  let last = { at: 0, time: 0, speed: 0 };
  const moved = (event: PointerEvent, along: 'x' | 'y') => {
    if (!start) return 0;
    return along === 'x' ? event.clientX - start.clientX : event.clientY - start.clientY;
  };
  const allowed = (distance: number) => {
    if (drag.bothWays) return distance;
    return drag.backwards ? Math.min(0, distance) : Math.max(0, distance);
  };

  const down = (event: PointerEvent) => {
    start = event.isPrimary && event.button === 0 && drag.canBegin(event) ? event : undefined;
  };
  const move = (event: PointerEvent) => {
    if (event.buttons === 0) start = undefined; // it was let go over something that opened meanwhile
    if (!start || event.pointerId !== start.pointerId) return;
    const distance = moved(event, drag.axis);
    if (owner !== drag) {
      const aside = Math.abs(moved(event, drag.axis === 'x' ? 'y' : 'x'));
      if (Math.abs(distance) < SLOP && aside < SLOP) return;
      if (owner || Math.abs(allowed(distance)) <= aside || scrollsItself(start, element, drag.axis)) {
        start = undefined;
        return;
      }
      owner = drag;
      element.setPointerCapture(event.pointerId);
      last = { at: distance, time: event.timeStamp, speed: 0 };
    }
    const passed = event.timeStamp - last.time;
    if (passed > 0) last = { at: distance, time: event.timeStamp, speed: (distance - last.at) / passed };
    drag.moved(allowed(distance));
  };
  const end = (event: PointerEvent) => {
    if (owner === drag) {
      owner = undefined;
      const held = event.timeStamp - last.time > 80;
      if (event.type === 'pointerup') drag.ended(allowed(moved(event, drag.axis)), held ? 0 : last.speed);
      else drag.ended(0, 0);
    }
    start = undefined;
  };
  element.addEventListener('pointerdown', down, { signal });
  element.addEventListener('pointermove', move, { signal });
  element.addEventListener('pointerup', end, { signal });
  element.addEventListener('pointercancel', end, { signal });
  if (drag.axis === 'x') {
    // The browser scrolls up and down by itself, without asking the page first.
    element.style.touchAction = 'pan-y pinch-zoom';
  } else {
    // Told after the pointer event of the same move: the drag is not to become a scroll as well.
    const hold = (event: TouchEvent) => owner === drag && event.cancelable && event.preventDefault();
    element.addEventListener('touchmove', hold, { signal, passive: false });
  }
  return () => {
    listening.abort();
    if (owner === drag) owner = undefined;
  };
}

/** Something between the finger and the element can still be scrolled the same way, or is written into. */
function scrollsItself(start: PointerEvent, element: HTMLElement, axis: Drag['axis']): boolean {
  for (let at = start.target as Element | null; at && at !== element; at = at.parentElement) {
    if (at.matches('input, textarea, select')) return true;
    if ((axis === 'x' ? at.scrollLeft : at.scrollTop) > 0) return true;
  }
  return false;
}
