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

/** Moves a box into its bounds. A box larger than them is aligned to the top left. */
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

/** Movement in pixels that still counts as a tap. */
const MAX_TAP_MOVEMENT = 3;

/**
 * Lets a finger drag something by its handle in any direction, before any surrounding view can take the drag.
 * `begin` returns the start position. Returns the function that stops listening.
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
        if (Math.max(Math.abs(x), Math.abs(y)) <= MAX_TAP_MOVEMENT) return;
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
  // The click at the end of a drag is not a press.
  const press = (event: Event) => dragged && event.stopPropagation();
  handle.addEventListener('click', press, { signal, capture: true });
  handle.style.touchAction = 'none';
  return () => listening.abort();
}
