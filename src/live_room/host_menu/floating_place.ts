export interface Point {
  readonly x: number;
  readonly y: number;
}

interface Bounds {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/** What is larger than its bounds keeps to their left and upper edge. */
export function clampOverlayPosition(
  { x, y }: Point,
  { left, top, right, bottom }: Bounds,
  { width, height }: { readonly width: number; readonly height: number },
): Point {
  return {
    x: Math.min(Math.max(x, left), Math.max(left, right - width)),
    y: Math.min(Math.max(y, top), Math.max(top, bottom - height)),
  };
}

/** A finger trembles a little when it only taps. */
const SLOP = 3;

/**
 * Follows a finger that drags something by its handle in any direction, before anything around it can take the
 * drag. `begin` gives the place from which it starts. Returns the function that ends it.
 */
export function followFreeDrag(
  handle: HTMLElement,
  drag: { begin(): Point; moved(to: Point): void; ended(): void },
): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let down: PointerEvent | undefined;
  let from: Point | undefined;
  let dragged = false;
  const end = () => {
    down = undefined;
    if (from) drag.ended();
    from = undefined;
  };
  handle.addEventListener(
    'pointerdown',
    (event) => {
      event.stopPropagation();
      dragged = false;
      if (event.isPrimary && event.button === 0) down = event;
    },
    { signal },
  );
  handle.addEventListener(
    'pointermove',
    (event) => {
      if (!down || event.pointerId !== down.pointerId) return;
      const [x, y] = [event.clientX - down.clientX, event.clientY - down.clientY];
      if (!from) {
        if (Math.max(Math.abs(x), Math.abs(y)) <= SLOP) return;
        from = drag.begin();
        dragged = true;
        handle.setPointerCapture(event.pointerId);
      }
      drag.moved({ x: from.x + x, y: from.y + y });
    },
    { signal },
  );
  handle.addEventListener('pointerup', end, { signal });
  handle.addEventListener('pointercancel', end, { signal });
  // Letting go is not a press.
  const press = (event: Event) => dragged && event.stopPropagation();
  handle.addEventListener('click', press, { signal, capture: true });
  handle.style.touchAction = 'none';
  return () => listening.abort();
}
