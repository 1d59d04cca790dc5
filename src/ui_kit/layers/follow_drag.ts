export interface Drag {
  /** `x` follows drags to the right, `y` drags down. */
  readonly axis: 'x' | 'y';
  /** Also follows drags to the left or up, with a negative distance. */
  readonly bothWays?: boolean;
  /** Follows only drags to the left or up. */
  readonly backwards?: boolean;
  /** Whether a drag may start here. */
  canBegin(event: PointerEvent): boolean;
  moved(distance: number): void;
  /** Speed in pixels per millisecond. Both are 0 when the drag was cancelled. */
  ended(distance: number, speed: number): void;
}

const SLOP = 8;
/** The drag that owns the pointer. Of nested drags, the innermost one wins. */
let owner: Drag | undefined;

/** Follows a finger or mouse that drags the element. Returns the function that stops it. */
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
    if (event.buttons === 0) start = undefined; // released over a layer that has opened meanwhile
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
    // The browser keeps vertical scrolling to itself.
    element.style.touchAction = 'pan-y pinch-zoom';
  } else {
    // `touchmove` comes after the pointer event of the same move: it keeps the drag from also scrolling.
    const hold = (event: TouchEvent) => owner === drag && event.cancelable && event.preventDefault();
    element.addEventListener('touchmove', hold, { signal, passive: false });
  }
  return () => {
    listening.abort();
    if (owner === drag) owner = undefined;
  };
}

/** Whether something between the finger and the element can still scroll that way, or is a text field. */
function scrollsItself(start: PointerEvent, element: HTMLElement, axis: Drag['axis']): boolean {
  for (let at = start.target as Element | null; at && at !== element; at = at.parentElement) {
    if (at.matches('input, textarea, select')) return true;
    if ((axis === 'x' ? at.scrollLeft : at.scrollTop) > 0) return true;
  }
  return false;
}
