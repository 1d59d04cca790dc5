/*
 * Swipes a SwipeRevealRow with simulated touches and compares where its content and action lie
 * while the finger is down and after it has left. The Row wrapper holds the open state, as a list
 * would, so a release goes through onOpenChange and back into the open prop. Positions after a
 * release are polled, because the row may take time to settle.
 */
import { useState } from 'preact/hooks';
import { expect, test, vi } from 'vitest';
import { drag, touch } from '#testing/drag.ts';
import { render } from '#testing/render.tsx';
import { SwipeRevealRow } from './swipe_reveal_row.tsx';

const press = vi.fn();
const remove = vi.fn();

/**
 * SwipeRevealRow does not keep its own open state; without this wrapper a cover or a focused
 * action could not change it.
 */
function Row({ name, startsOpen = false }: { name: string; startsOpen?: boolean }) {
  const [open, setOpen] = useState(startsOpen);
  return (
    <SwipeRevealRow
      open={open}
      onGrab={() => {}}
      onOpenChange={setOpen}
      action="删除"
      actionLabel={`删除${name}`}
      onAction={remove}
    >
      <button type="button" style={{ width: '100%', height: '100%' }} onClick={press}>
        {name}
      </button>
    </SwipeRevealRow>
  );
}

/** Offset of the content, and visible width of the action. */
function places() {
  // The first number is negative when the content has moved left. Both are rounded, since
  // resistance can give fractions.
  const left = (selector: string) => document.querySelector(selector)!.getBoundingClientRect().left;
  return [Math.round(left('.swipe-row > .content')), Math.round(innerWidth - left('.swipe-row > .action'))];
}

const at = (x: number) => ({ x, y: 36 });

// The columns are the start state, the distance, the places while held and those after release. At
// -200 the offset stops at -110, and resistance shows it as -80 - 30 × 2 / 3 = -100. To the right,
// 90 stops at 80 and shows as 80 × 0.35 = 28. Released at -30 the row closes, at -45 it opens, as
// the limit is -40.
test.each([
  ['a little to the left', false, -30, [-30, 30], [0, 0]],
  ['half-way', false, -45, [-45, 45], [-80, 80]],
  ['beyond its limit', false, -200, [-100, 100], [-80, 80]],
  ['to the right', false, 90, [28, 0], [0, 0]],
  ['an open one further', true, -60, [-100, 100], [-80, 80]],
  ['an open one back', true, 50, [-30, 30], [0, 0]],
])('dragged: %s', async (_, startsOpen, distance, held, afterwards) => {
  render(<Row name="小雨" startsOpen={startsOpen} />);
  const finger = await drag(at(250), at(250 + distance));
  expect(places()).toEqual(held);
  await finger.lift();
  await expect.poll(places).toEqual(afterwards);
  expect(press).not.toHaveBeenCalled();
});

test.each([
  ['a closed row to the right', false, 190, [0, 0]],
  ['an open row to the left', true, -190, [-80, 80]],
])('a cancelled drag leaves the row as it was: %s', async (_, startsOpen, distance, afterwards) => {
  render(<Row name="小雨" startsOpen={startsOpen} />);
  await drag(at(220), at(220 + distance));
  // Makes sure that the drag has moved the row, or the check after the cancellation would prove
  // nothing.
  expect(places()).not.toEqual(afterwards);
  await touch('touchCancel');
  await expect.poll(places).toEqual(afterwards);
});

test('an open row offers its action; a tap beside it closes the row, the next tap reaches the content', async () => {
  const view = render(<Row name="小雨" startsOpen />);
  await view.getByRole('button', { name: '删除小雨' }).click();
  expect(remove).toHaveBeenCalledOnce();
  // Start and end are the same point, so this is a tap. It lands on the cover, which closes the
  // row and keeps the press from the content.
  const finger = await drag(at(100), at(100));
  await finger.lift();
  await expect.poll(places).toEqual([0, 0]);
  expect(press).not.toHaveBeenCalled();
  // Without exact, the name would also match the action's label, which contains it.
  await view.getByRole('button', { name: '小雨', exact: true }).click();
  expect(press).toHaveBeenCalledOnce();
});

test('a touch that starts on a row can still scroll the list', async () => {
  render(
    <div data-testid="list" style={{ height: 300, overflow: 'auto' }}>
      {Array.from({ length: 20 }, (_, number) => (
        <Row key={number} name={`第${number}行`} />
      ))}
    </div>,
  );
  // The finger goes 150 px up and only 15 to the left, so the movement must be left to the list.
  const finger = await drag({ x: 250, y: 250 }, { x: 235, y: 100 });
  await finger.lift();
  await expect.poll(() => document.querySelector('[data-testid=list]')!.scrollTop).toBeGreaterThan(80);
  expect(places()).toEqual([0, 0]);
});

test('a finger that turns back beyond the limit moves the row at once', async () => {
  render(<Row name="小雨" />);
  await touch('touchStart', at(400));
  // Going from 400 to 100 stops the offset at -110; the 30 px back then give -80. Limiting only
  // the total would leave -270, still beyond the limit.
  for (const x of [380, 300, 100, 130]) await touch('touchMove', at(x));
  await expect.poll(places).toEqual([-80, 80]);
  await touch('touchEnd');
});
