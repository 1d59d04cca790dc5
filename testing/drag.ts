import { onTestFailed } from 'vitest';
import { cdp } from 'vitest/browser';

interface Point {
  readonly x: number;
  readonly y: number;
}

interface Session {
  send(method: `Input.dispatch${'Touch' | 'Mouse'}Event`, options: object): Promise<unknown>;
}

interface Held {
  lift(): Promise<void>;
}

/** Each step of a finger counts as one frame, so that it has the same speed on a busy machine. */
const FRAME_MS = 16;

/**
 * Drags a finger over the page through the browser's own input, which also causes scrolling, pointer capture
 * and inertia. Call `lift` to end the touch.
 */
export async function drag(from: Point, to: Point): Promise<Held> {
  await drawn();
  let time = Date.now();
  let late = 0;
  let down = true;
  const lift = async () => {
    if (down) await sendTouch('touchEnd', [], Date.now() - late);
    down = false;
  };
  onTestFailed(lift); // or the browser takes the next test's touch for a movement of this one
  await sendTouch('touchStart', [from], time);
  await alongWay(from, to, (at) => {
    time += FRAME_MS;
    return sendTouch('touchMove', [at], time);
  });
  late = Date.now() - time;
  return { lift };
}

/** Drags with the left button of a mouse. */
export async function dragWithMouse(from: Point, to: Point): Promise<Held> {
  await mouse('mousePressed', from);
  await alongWay(from, to, (at) => mouse('mouseMoved', at));
  return { lift: () => mouse('mouseReleased', to) };
}

/** Sends the places of all fingers on the screen. A finger that is missing is lifted. */
export async function touch(
  type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel',
  ...fingers: Point[]
): Promise<void> {
  await sendTouch(type, fingers);
}

/** `time`, in milliseconds since 1970, is when the touch counts as made. */
async function sendTouch(type: string, fingers: readonly Point[], time = Date.now()): Promise<void> {
  const touchPoints = fingers.map((at, id) => ({ ...inWindow(at), id }));
  const options = { type, touchPoints, timestamp: time / 1000 };
  await (cdp() as unknown as Session).send('Input.dispatchTouchEvent', options);
}

async function mouse(type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', at: Point): Promise<void> {
  const options = { ...inWindow(at), type, button: 'left', buttons: 1, clickCount: 1 };
  await (cdp() as unknown as Session).send('Input.dispatchMouseEvent', options);
}

const nextFrame = () => new Promise(requestAnimationFrame);

/**
 * Waits until the page has been painted: before that, the browser also scrolls elements that handle the drag
 * themselves. An element with `elementtiming` is reported once it is painted.
 */
function drawn(): Promise<void> {
  const mark = document.createElement('span');
  mark.textContent = '.';
  mark.setAttribute('elementtiming', 'drawn');
  mark.style.cssText = 'position: fixed; top: 0; left: 0; pointer-events: none';
  return new Promise((done) => {
    const observer = new PerformanceObserver(() => {
      observer.disconnect();
      mark.remove();
      done();
    });
    observer.observe({ type: 'element' });
    document.body.append(mark);
  });
}

/** Moves in ten steps, one per frame. */
async function alongWay(from: Point, to: Point, move: (at: Point) => Promise<unknown>): Promise<void> {
  const steps = 10;
  for (let step = 1; step <= steps; step++) {
    const share = step / steps;
    await move({ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share });
    await nextFrame();
  }
}

/** Converts a point of the test's page, which is a frame, to the browser window. */
function inWindow({ x, y }: Point): Point {
  const place = window.frameElement?.getBoundingClientRect();
  if (!place) return { x, y };
  const scale = place.width / window.innerWidth;
  return { x: place.left + x * scale, y: place.top + y * scale };
}
