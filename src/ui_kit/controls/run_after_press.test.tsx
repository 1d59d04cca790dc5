/*
 * Checks both ways a pending press gets run: by the frame, or early by the next input.
 */
import { expect, test, vi } from 'vitest';
import { runAfterPress } from './run_after_press.ts';

test('the action of a press runs after the next frame', async () => {
  const action = vi.fn();
  runAfterPress(action);
  const done: boolean[] = [];
  requestAnimationFrame(() => done.push(action.mock.calls.length > 0));
  await expect.poll(() => action.mock.calls.length).toBe(1);
  expect(done).toEqual([false]);
});

test.each(['pointerdown', 'keydown', 'popstate'])('the action of a press runs before the next %s', (next) => {
  // The second call runs the first action at once, and the event runs the second. The 'next'
  // listener was added first but comes last, because `finishPress` listens in the capture phase.
  const order: string[] = [];
  addEventListener(next, () => order.push('next'), { once: true });
  runAfterPress(() => order.push('press'));
  runAfterPress(() => order.push('second press'));
  dispatchEvent(new Event(next));
  expect(order).toEqual(['press', 'second press', 'next']);
});
