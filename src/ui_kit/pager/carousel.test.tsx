/*
 * Runs the carousel in a real browser, in a box 100 pixels wide, so that its scroll offset divided
 * by 100 is the page it stands at. One fixture turns by itself and records the items it reports,
 * the other moves only when it is asked to. A second `render` updates the carousel that is already
 * there, which is how the tests change its items or call for one.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { delay } from '#core/delay.ts';
import { touch } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { LayerHost } from '../layers/layer_host.tsx';
import { LayerStack } from '../layers/layer_stack.ts';
import { Carousel } from './carousel.tsx';

const items = ['春', '夏', '秋', '冬'];
const keyOf = (item: string) => item;
const renderItem = (item: string) => <b style={{ display: 'block', height: 40 }}>{item}</b>;
/** Turns every 100 ms, and reports the items that it shows. */
const turning = (shown: string[], all = items, renderIt = renderItem) => (
  <div style={{ display: 'flex', width: 100, height: 40 }}>
    <Carousel
      items={all}
      renderItem={renderIt}
      keyOf={keyOf}
      onShown={(item) => shown.push(item)}
      everyMs={100}
    />
  </div>
);
const carousel = (call?: { item: string }) => (
  <div style={{ display: 'flex', width: 100, height: 40 }}>
    <Carousel items={items} renderItem={renderItem} keyOf={keyOf} call={call} turns={false} />
  </div>
);

test('the carousel turns the shorter way round to a requested item', async () => {
  const view = render(carousel());
  const element = view.element().querySelector('.pager') as HTMLElement;
  const place = () => Math.round(element.scrollLeft / 100);
  // Four items repeated 200 times begin at page 400. Until the pager has scrolled there, the
  // offset does not tell the place yet.
  await expect.poll(place).toBeGreaterThan(4);
  const from = place();
  render(carousel({ item: '冬' }));
  // '冬' is three places ahead of '春' or one behind it. As 2 * 3 > 4, the way is 3 - 4 = -1, from
  // page 400 to 399.
  await expect.poll(place).toBe(from - 1);
  await expect.element(page.getByText('冬')).toBeInViewport();
});

test('the carousel rests while a finger holds it, and while another page covers it', async () => {
  const shown: string[] = [];
  const layers = releaseAfterTest(new LayerStack());
  const turnsWithin = async (ms: number) => {
    const before = shown.length;
    await delay(ms);
    return shown.length - before;
  };
  const rests = () => expect.poll(() => turnsWithin(300)).toBe(0); // the last turn may still be under way
  // The right side is read once, at the call, the left side with each poll. Two more reports are
  // needed, so the end of an earlier turn is not enough.
  const turns = () => expect.poll(() => shown.length).toBeGreaterThan(shown.length + 1);
  render(<LayerHost layers={layers}>{turning(shown)}</LayerHost>);
  await turns();
  await touch('touchStart', { x: 50, y: 20 });
  await rests();
  const renderAnew = (item: string) => <i>{item}</i>; // what the finger has touched is gone
  render(<LayerHost layers={layers}>{turning(shown, items, renderAnew)}</LayerHost>);
  // Touch events go to the element where the touch began, even when it has left the document. This
  // one therefore does not bubble up through the pager.
  await touch('touchEnd');
  await turns();
  const page = layers.open('page', () => '通话中');
  await rests();
  page.close();
  await turns();
});

test.each([
  ['others come', '春夏秋冬'],
  ['the order changes', '冬秋夏'],
  ['it comes again as another object', '夏秋冬'],
])('an item in front stays there when %s', async (_, then) => {
  const listOf = (ids: string) => [...ids].map((id) => ({ id }));
  const view = (ids: string) => (
    <div style={{ display: 'flex', width: 100, height: 40 }}>
      <Carousel
        items={listOf(ids)}
        renderItem={({ id }) => renderItem(id)}
        keyOf={({ id }) => id}
        first={1}
        turns={false}
      />
    </div>
  );
  const seen = () => document.elementFromPoint(50, 20)?.textContent;
  render(view('夏秋冬'));
  await expect.poll(seen).toBe('秋');
  // With '春夏秋冬' the length changes, so the index goes from 301 to 400 + 2 = 402, and 402 % 4 is
  // '秋' again. The other two lists leave the index as it is.
  render(view(then));
  // Read in each frame and without polling, because a wrong item might show for a single frame.
  for (let frame = 0; frame < 10; frame++) {
    expect(seen()).toBe('秋');
    await new Promise(requestAnimationFrame);
  }
});
