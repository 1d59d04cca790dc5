/** Wheel events closer together than this are one gesture, which turns one page. */
const WHEEL_PAUSE_MS = 150;

export type Step = 1 | -1;

interface Wheel {
  readonly axis: 'x' | 'y';
  /** False leaves the event to what is inside or around the element. */
  canTurn(step: Step, event: WheelEvent): boolean;
  turn(step: Step): void;
}

/** Turns something by one page with each gesture of a wheel or trackpad. Returns the function that stops it. */
export function followWheel(element: HTMLElement, { axis, canTurn, turn }: Wheel): () => void {
  let last = Number.NEGATIVE_INFINITY;
  const follow = (event: WheelEvent) => {
    const [along, across] = axis === 'x' ? [event.deltaX, event.deltaY] : [event.deltaY, event.deltaX];
    if (Math.abs(along) <= Math.abs(across)) return;
    // A gesture that has scrolled something inside to its end does not go on to turn the page.
    const begins = event.timeStamp - last > WHEEL_PAUSE_MS;
    last = event.timeStamp;
    const step = along > 0 ? 1 : -1;
    if (event.defaultPrevented || !canTurn(step, event)) return;
    event.preventDefault(); // the browser's own scrolling would stop between two pages
    if (begins) turn(step);
  };
  element.addEventListener('wheel', follow, { passive: false });
  return () => element.removeEventListener('wheel', follow);
}
