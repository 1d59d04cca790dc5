/*
 * Drags rows of the reorderable clip list with simulated touches in a browser and reads the result
 * from the page. A small wrapper keeps the clips in state and applies each reported move, so a
 * drop shows up as a new order of the list items. The numbers on the covers are read separately,
 * since they change during a drag while the order does not.
 */
import { useState } from 'preact/hooks';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { Clip } from '#data/posts/clip.ts';
import { drag, touch } from '#testing/drag.ts';
import { render } from '#testing/render.tsx';
import { moveItem } from './clip_collection.ts';
import { ClipOrderList } from './clip_order_list.tsx';

const names = ['一', '二', '三', '四', '五', '六', '七', '八'];

/**
 * Eight rows of 135 pixels need 1080, far more than the 600 given here, so the list has room to
 * scroll.
 */
function Clips({ firstTop }: { firstTop?: number }) {
  const [clips, setClips] = useState<readonly Clip[]>(() =>
    names.map((title, id) => ({ id, mediaKey: title, title, coverUrl: '', number: id + 1, seconds: 9 })),
  );
  return (
    <div style={{ height: 600 }}>
      <ClipOrderList
        clips={clips}
        firstTop={firstTop}
        onMove={(from, to) => setClips(moveItem(clips, from, to))}
      />
    </div>
  );
}

const order = () =>
  [...document.querySelectorAll('li')].map((row) => names.find((name) => row.textContent.includes(name)));

function handleOf(name: string) {
  const { x, y, width, height } = page.getByRole('button', { name }).element().getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
}

test('a clip goes where its handle is dragged, but stays when the touch is cancelled', async () => {
  render(<Clips />);
  const at = handleOf('一');
  await drag(at, { ...at, y: at.y + 2 * 135 });
  const numbers = () => [...document.querySelectorAll('.order')].map(({ textContent }) => textContent);
  // Two row heights down puts the first clip at place 3, and the two clips it passed each count
  // one lower. Nothing has moved yet: these are only the numbers a drop would give.
  await expect.poll(() => numbers().slice(0, 4)).toEqual(['03', '01', '02', '04']);
  await touch('touchCancel');
  await expect.poll(() => numbers().slice(0, 4)).toEqual(['01', '02', '03', '04']);
  expect(order()).toEqual(names);
  await (await drag(at, { ...at, y: at.y + 2 * 135 })).lift();
  await expect.poll(order).toEqual(['二', '三', '一', '四', '五', '六', '七', '八']);
});

test('a clip held at the lower end scrolls the list, up to the last place', async () => {
  render(<Clips />);
  const at = handleOf('二');
  const held = await drag(at, { ...at, y: 580 });
  const list = document.querySelector('ol')!;
  // The finger rests while the list scrolls on beneath it, so lifting before the end is reached
  // would drop the clip at an earlier place. The one pixel allows for fractional scroll positions.
  await expect.poll(() => list.scrollTop + list.clientHeight).toBeGreaterThanOrEqual(list.scrollHeight - 1);
  await held.lift();
  await expect.poll(order).toEqual(['一', '三', '四', '五', '六', '七', '八', '二']);
});

test('begins at the clips that were in sight before', () => {
  render(<Clips firstTop={270} />);
  expect(document.querySelector('ol')!.scrollTop).toBe(270);
});
