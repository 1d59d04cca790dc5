/*
 * Drags a box by touch or mouse and reads what `useDrag` reports to shared mocks. The box is
 * filled by a button, so the tests can also tell whether a press ended as a drag, a tap or both.
 * Drags start at x 50, so an end at 100 is a distance of 50.
 */
import { useRef } from 'preact/hooks';
import { beforeEach, expect, test, vi } from 'vitest';
import { drag, dragWithMouse, touch } from '#testing/drag.ts';
import { render } from '#testing/render.tsx';
import { type Drag, useDrag } from './follow_drag.ts';

const press = vi.fn();
const moved = vi.fn();
const ended = vi.fn();
// The mocks are shared, and the counts below hold for one test.
beforeEach(() => void vi.clearAllMocks());

/** A box of 200 by 200, all of it a button. */
function Box({ axis }: Pick<Drag, 'axis'>) {
  const box = useRef<HTMLDivElement>(null);
  useDrag(box, { axis, moved, ended });
  return (
    <div ref={box} style={{ width: 200, height: 200 }}>
      <button type="button" aria-label="盒子" style={{ width: '100%', height: '100%' }} onClick={press} />
    </div>
  );
}

const from = { x: 50, y: 50 };
const to = (x: number) => ({ x, y: 50 });
/**
 * Skips the second argument, the speed, which depends on timing.
 */
const endings = () => ended.mock.calls.map(([{ x }, , cancelled]) => ({ by: x, cancelled }));

test('a second finger does not disturb a drag', async () => {
  render(<Box axis="x" />);
  await touch('touchStart', from);
  await touch('touchMove', to(80));
  await touch('touchStart', to(80), { x: 150, y: 150 });
  await touch('touchMove', to(90), { x: 190, y: 150 });
  await touch('touchMove', to(100));
  await expect.poll(() => moved.mock.lastCall).toEqual([{ x: 50, y: 0 }]);
  // The second finger's `pointerdown` returns early while this drag is the owner, so `start` stays
  // with the first finger.
  expect(ended).not.toHaveBeenCalled();
  await touch('touchEnd');
  await expect.poll(endings).toEqual([{ by: 50, cancelled: false }]);
});

test('a touch that the browser cancels ends the drag where it began', async () => {
  render(<Box axis="x" />);
  await drag(from, to(100));
  await touch('touchCancel');
  await expect.poll(endings).toEqual([{ by: 0, cancelled: true }]);
  // A second drag works only if the cancelled one has given up `owner`.
  await (await drag(from, to(90))).lift();
  await expect.poll(() => endings()[1]).toEqual({ by: 40, cancelled: false });
});

test('a view that leaves during its drag does not block others', async () => {
  render(<Box key="1" />);
  const finger = await drag(from, to(100));
  render(<Box key="2" />);
  await finger.lift();
  // The cleanup removes the listeners and clears `owner` without calling `ended`. If `owner`
  // stayed set, the drag below could never begin.
  expect(ended).not.toHaveBeenCalled();
  await (await drag(from, to(90))).lift();
  await expect.poll(endings).toEqual([{ by: 40, cancelled: false }]);
});

test.each([
  ['finger', drag],
  ['mouse', dragWithMouse],
])('a short drag of a %s is not also a tap', async (_, dragIt) => {
  render(<Box />);
  // A movement of 12 passes the limit of 10 and becomes a drag, whose click is ignored. The 4 of
  // the next press stays below it and remains a tap.
  await (await dragIt(from, to(62))).lift();
  await expect.poll(endings).toEqual([{ by: 12, cancelled: false }]);
  await (await dragIt(from, to(54))).lift();
  await expect.poll(() => press.mock.calls.length).toBe(1);
  expect(ended).toHaveBeenCalledOnce();
});
