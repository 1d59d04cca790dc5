import { cdp } from 'vitest/browser';

interface Point {
  readonly x: number;
  readonly y: number;
}

interface Session {
  send(method: 'Input.dispatchTouchEvent', options: { type: string; touchPoints: Point[] }): Promise<unknown>;
}

const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * Drags a finger over the page through the browser's own input, which also causes scrolling, pointer capture
 * and inertia. Call `lift` to end the touch.
 */
export async function drag(from: Point, to: Point): Promise<{ lift(): Promise<void> }> {
  const session = cdp() as unknown as Session;
  const touch = (type: string, points: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints: points.map(inWindow) });
  await touch('touchStart', [from]);
  const steps = 10;
  for (let step = 1; step <= steps; step++) {
    const share = step / steps;
    await touch('touchMove', [{ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }]);
    await frame();
  }
  return { lift: async () => void (await touch('touchEnd', [])) };
}

/** Converts a point of the test's page, which is a frame, to the browser window. */
function inWindow({ x, y }: Point): Point {
  const place = window.frameElement?.getBoundingClientRect();
  if (!place) return { x, y };
  const scale = place.width / window.innerWidth;
  return { x: place.left + x * scale, y: place.top + y * scale };
}
