/*
 * Renders RefreshList in a browser with real layout, then scrolls, drags and taps it as a person
 * would and checks which rows stand where. The items come from small `load` functions, mostly
 * through a real PagedList, where `next: -1` ends the list. Rows have known heights, so scroll
 * heights and positions can be worked out beforehand. Rows are measured only after they appear, so
 * tests that scroll wait for `measured` first. The later tests share `shownList`, whose answers
 * can be made to fail or wait.
 */
import { expect, test, vi } from 'vitest';
import { afterFrame } from '#core/after_frame.ts';
import { delay } from '#core/delay.ts';
import { PagedList } from '#core/paged_list.ts';
import { unlessAborted } from '#core/unless_aborted.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { drag } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { InSight } from '../frame/in_sight.tsx';
import { SEEN_MS } from '../layers/ignore_stray_taps.ts';
import { LayerHost } from '../layers/layer_host.tsx';
import { LayerStack } from '../layers/layer_stack.ts';
import { RefreshList } from './refresh_list.tsx';

/**
 * `to` is left out: `numbers(1, 4)` is 1, 2, 3.
 */
const numbers = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at);
const row = (height: number) => (item: number) => <div style={{ height }}>第{item}行</div>;
/**
 * Looked up anew at each call, because a test may take the list away and render it again.
 */
const scroller = () => document.querySelector<HTMLElement>('[data-virtuoso-scroller]') as HTMLElement;
/** Waits until the list has measured its rows, a frame after the first one appears. */
const measured = (height: number) =>
  expect.poll(() => scroller().scrollHeight).toBeGreaterThanOrEqual(height);

test('loads the first page at once, more near the end, and says when there is no more', async () => {
  const load = vi.fn(async (at: number) => ({ items: numbers(at, at + 30), next: at === 0 ? 30 : -1 }));
  const list = new PagedList({ load });
  const view = render(<RefreshList list={list} keyOf={(item) => item} renderItem={row(50)} />);
  await expect.element(view.getByText('第0行')).toBeVisible();
  expect(load).toHaveBeenCalledOnce();
  await measured(30 * 50);
  const end = scroller().scrollHeight - scroller().clientHeight;
  // Row 28 gives the list time to react to the scroll. There is still one load, so 120 pixels from
  // the end is not near yet, while 90 below is.
  scroller().scrollTop = end - 120;
  await expect.element(view.getByText('第28行')).toBeInTheDocument();
  expect(load).toHaveBeenCalledOnce();
  scroller().scrollTop = end - 90;
  await expect.poll(() => load.mock.calls.length).toBe(2);
  await measured(60 * 50);
  // More than can be scrolled; the browser stops at the bottom, where the notice stands.
  scroller().scrollTop = 60 * 50;
  await expect.element(view.getByText('没有更多了')).toBeVisible();
});

test('pages without new items are skipped', async () => {
  // The first page is empty, the third and fourth repeat known items, and only the fifth brings 3.
  // Nobody scrolls here, so the list has to get past them by itself.
  const pages = [[], [1, 2], [1, 2], [2], [3]];
  const load = async (at: number) => ({ items: pages[at]!, next: at + 1 < pages.length ? at + 1 : -1 });
  const list = new PagedList({ load, keyOf: (item) => item });
  const view = render(<RefreshList list={list} keyOf={(item) => item} renderItem={row(50)} />);
  await expect.element(view.getByText('第3行')).toBeVisible();
});

test('pulling down refreshes', async () => {
  // Each load answers with the next number, so row 1 in place of row 0 proves a second load.
  let answer = 0;
  const list = new PagedList({ load: async () => ({ items: [answer++], next: -1 }) });
  const view = render(<RefreshList list={list} keyOf={(item) => item} renderItem={row(50)} />);
  await expect.element(view.getByText('第0行')).toBeVisible();
  // The finger is still down after 130 pixels, so the sign can be checked before the refresh
  // begins.
  const finger = await drag({ x: 200, y: 200 }, { x: 200, y: 330 });
  await expect.element(view.getByText('松开刷新')).toBeVisible();
  await finger.lift();
  await expect.element(view.getByText('第1行')).toBeVisible();
  await expect.element(view.getByText('已刷新')).not.toBeVisible();
});

test('a page closes with a swipe from its edge, also over a list', async () => {
  const layers = new LayerStack();
  const list = new PagedList({ load: async () => ({ items: numbers(0, 50), next: -1 }) });
  const view = render(<LayerHost layers={layers}>地面</LayerHost>);
  const layer = layers.open('page', () => (
    <RefreshList list={list} keyOf={(item) => item} renderItem={row(50)} />
  ));
  await expect.element(view.getByText('第9行')).toBeVisible();
  await expect.poll(() => layer.entered.value).toBe(true);
  // Starts 6 pixels from the left edge and runs sideways. The list follows only vertical drags, so
  // this one is left to the page.
  await (await drag({ x: 6, y: 400 }, { x: 360, y: 400 })).lift();
  await expect.poll(() => layer.open).toBe(false);
});

test('who pulls again while the list refreshes does not close the sheet around it', async () => {
  const layers = new LayerStack();
  const load = vi.fn(async (_: number, signal: AbortSignal) => {
    // From the second call on the answer never comes, so the refresh is still running when the
    // second drag begins.
    if (load.mock.calls.length > 1) await unlessAborted(new Promise(() => {}), signal);
    return { items: numbers(0, 50), next: -1 };
  });
  const list = releaseAfterTest(new PagedList({ load }));
  const view = render(<LayerHost layers={layers}>地面</LayerHost>);
  const sheet = layers.open('sheet', () => (
    <div style={{ height: 600 }}>
      <RefreshList list={list} keyOf={(item) => item} renderItem={row(50)} />
    </div>
  ));
  await expect.element(view.getByText('第9行')).toBeVisible();
  await expect.poll(() => sheet.entered.value).toBe(true);
  for (const _ of ['once', 'again']) {
    await (await drag({ x: 200, y: 400 }, { x: 200, y: 800 })).lift();
    await expect.element(view.getByText('正在刷新')).toBeVisible();
  }
  // Two loads are the first page and one refresh. The second drag is still taken by the list,
  // which ignores it, so it neither refreshes again nor reaches the sheet.
  expect([sheet.open, load.mock.calls.length]).toEqual([true, 2]);
});

test('only visible rows are rendered, and a list that is shown again keeps its scroll position', async () => {
  const list = new PagedList({ load: async () => ({ items: numbers(0, 10_000), next: -1 }) });
  const view = render(<RefreshList list={list} keyOf={(item) => item} renderItem={row(40)} />);
  await expect.element(view.getByText('第0行')).toBeVisible();
  await measured(400_000);
  // 200,000 / 40 puts row 5000 at the top edge and row 5001 right below it.
  scroller().scrollTop = 200_000;
  await expect.element(view.getByText('第5001行')).toBeVisible();
  expect(scroller().querySelectorAll('[data-index]').length).toBeLessThan(60);
  // Takes the list off the screen. The next render makes a new view of the same `list`, which has
  // to find the old position again.
  render(<p>另一页</p>);
  render(<RefreshList list={list} keyOf={(item) => item} renderItem={row(40)} />);
  await expect.element(view.getByText('第5001行')).toBeVisible();
});

test('the rows that the person reads stay in their place when others come or go above them', async () => {
  let first = 100;
  // Each load makes new objects, so a row can be recognised only by its key, not by the identity
  // of its item.
  const load = async () => ({ items: numbers(first, 300).map((number) => ({ number })), next: -1 });
  const list = new PagedList({ load });
  const view = render(
    <RefreshList
      list={list}
      header={<div style={{ height: 30 }} />}
      keyOf={({ number }) => number}
      renderItem={({ number }) => row(40)(number)}
    />,
  );
  await measured(8000);
  // The header takes 30 pixels and row 151 has 51 rows above it, so it begins at 30 + 51 * 40 =
  // 2070, 60 pixels below the top edge.
  scroller().scrollTop = 2010;
  const read = view.getByText('第151行');
  await expect.element(read).toBeVisible();
  const { top } = read.element().getBoundingClientRect();
  // Ten more rows above: 210 * 40 = 8400 pixels in place of 8000. The scroll position has to grow
  // by the same 400 to keep row 151 where it is.
  first = 90;
  await list.reload();
  await measured(8400);
  await expect.poll(() => read.element().getBoundingClientRect().top).toBeCloseTo(top, 0);
  const { scrollHeight } = scroller();
  // Row 120 lies above the one being read, so the list loses 40 pixels there.
  list.change((items) => items.filter(({ number }) => number !== 120));
  await expect.poll(() => scroller().scrollHeight).toBe(scrollHeight - 40);
  await expect.poll(() => read.element().getBoundingClientRect().top).toBeCloseTo(top, 0);
});

test.each([
  ['far down', 2000, 5],
  ['below the first rows', 150, 2],
  ['when others have gone', 2000, -2],
])('rows of different heights stay in their place too: %s', async (_, scrolled, added) => {
  let count = 60;
  // The ids run down to 1, so a larger count adds rows at the top: 60 gives 60 to 1, 65 gives 65
  // to 1. With 58 the two uppermost are gone. The rows that remain keep their ids.
  const load = async () => ({ items: numbers(0, count).map((at) => ({ id: count - at })), next: -1 });
  const list = new PagedList({ load });
  const view = render(
    <RefreshList
      list={list}
      keyOf={({ id }) => id}
      renderItem={({ id }) => row(40 + ((id * 67) % 200))(id)}
    />,
  );
  await measured(4000);
  // Goes down in small steps, a frame each, so that the rows on the way are drawn and measured.
  // After one jump their heights would only be estimated.
  for (let top = 0; top <= scrolled; top += 50) {
    scroller().scrollTop = top;
    await new Promise(requestAnimationFrame);
  }
  // The first row that begins below the top edge of the window.
  const read = [...scroller().querySelectorAll('[data-index]')].find(
    (one) => one.getBoundingClientRect().top > 0,
  );
  const place = () => view.getByText(read!.textContent!).element().getBoundingClientRect().top;
  const before = place();
  count += added;
  await list.reload();
  // Checks frame by frame, since a jump that is put right a frame later would still be seen.
  for (let frame = 0; frame < 10; frame++) {
    await new Promise<void>((done) => void afterFrame(done));
    expect(place(), `frame ${frame}`).toBeCloseTo(before, 0);
  }
});

test('a row that a refresh has moved under the finger is not pressed by the tap for the one before it; after a removal it is', async () => {
  const press = vi.fn();
  // The refresh puts row 0 on top, so row 1 moves to where row 2 was. There are answers for two
  // loads only; a third would fail.
  const answers = [numbers(1, 4), numbers(0, 4)];
  const load = async () => ({ items: answers.shift()!.map((number) => ({ number })), next: -1 });
  const list = new PagedList({ load });
  const button = ({ number }: { number: number }) => (
    <button type="button" style={{ display: 'block', height: 50 }} onClick={() => press(number)}>
      第{number}行
    </button>
  );
  const view = render(
    <LayerHost layers={releaseAfterTest(new LayerStack())}>
      <RefreshList list={list} keyOf={({ number }) => number} renderItem={button} />
    </LayerHost>,
  );
  const second = view.getByRole('button', { name: '第2行' });
  await expect.element(second).toBeVisible();
  const { x, y } = second.element().getBoundingClientRect();
  // Asks for whatever lies at the old place of row 2 now; `tap` presses that, as a finger would
  // that aimed at row 2.
  const under = () => document.elementFromPoint(x + 10, y + 10) as HTMLElement;
  // `detail: 1` makes it look like a click by a pointer; a click by keyboard or by `click()` has
  // 0.
  const tap = () => under().dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true }));
  void list.refresh();
  await expect.poll(() => under().textContent).toBe('第1行');
  tap();
  expect(press).not.toHaveBeenCalled();
  // Once the moved row has been there long enough to be seen, a tap is meant for it.
  await delay(SEEN_MS);
  tap();
  expect(press.mock.calls).toEqual([[1]]);

  list.change((items) => items.filter(({ number }) => number !== 1));
  await expect.poll(() => view.getByRole('button', { name: '第1行' }).query()).toBeNull();
  await new Promise<void>((done) => void afterFrame(done));
  // Row 2 has come back under the finger because row 1 was removed. This tap counts without
  // waiting for `SEEN_MS`.
  tap();
  expect(press.mock.calls).toEqual([[1], [2]]);
});

test('a list that was emptied and reloaded starts at its top', async () => {
  const load = async () => ({ items: numbers(0, 100).map((number) => ({ number })), next: -1 });
  const list = new PagedList({ load });
  // With `refreshFirst` off, showing the list loads nothing, so the test alone decides when it is
  // filled.
  const shown = (
    <RefreshList
      list={list}
      keyOf={({ number }) => number}
      renderItem={({ number }) => row(40)(number)}
      refreshFirst={false}
    />
  );
  await list.refresh();
  const view = render(shown);
  await measured(4000);
  scroller().scrollTop = 2000;
  await expect.element(view.getByText('第51行')).toBeVisible();
  render(<p>另一页</p>);
  // The same items come back after this. The list must start at its top because it was emptied,
  // unlike one that was merely hidden.
  list.reset();
  await list.refresh();
  render(shown);
  await expect.element(view.getByText('第0行')).toBeVisible();
  await measured(4000);
  expect(scroller().scrollTop).toBe(0);
});

/** A list of pages whose next answer can fail or wait, on a page with toasts. */
function shownList({ size = 20, count = 60, ...props }: { size?: number; count?: number; columns?: number }) {
  // Awaited by each load before it returns items. A load takes the function that is set when it
  // begins, so a later change does not touch loads already under way.
  let answer: () => Promise<void> = async () => {};
  const load = vi.fn(async (at: number, signal: AbortSignal) => {
    await unlessAborted(answer(), signal);
    // With the defaults the pages are 0 to 19, 20 to 39 and 40 to 59, and the last one ends the
    // list.
    const end = Math.min(count, at + size);
    return { items: numbers(at, end), next: end < count ? end : -1 };
  });
  const list = new PagedList({ load, keyOf: (item) => item });
  const inSight = new ValueHolder(true);
  const shown = (refreshFirst: boolean) => (
    <InSight when={() => inSight.value}>
      <RefreshList
        list={list}
        keyOf={(item) => item}
        renderItem={row(50)}
        refreshFirst={refreshFirst}
        {...props}
      />
    </InSight>
  );
  const layers = new LayerStack();
  const show = ({ refreshFirst = true } = {}) => {
    layers.replace(() => shown(refreshFirst));
    return render(<LayerHost layers={layers} />);
  };
  const answers = (next: () => Promise<void>) => {
    answer = next;
  };
  const end = () => scroller().scrollTo({ top: scroller().scrollHeight });
  return { list, load, show, answers, end, inSight };
}

/**
 * The message is what the tests look for on the screen when a failure is told.
 */
const refused = async () => {
  throw new Error('今天不行');
};

test('a list that somebody else has loaded forgets that its next page failed', async () => {
  const { list, show, answers, end } = shownList({});
  const view = show();
  await measured(1000);
  answers(refused);
  end();
  await expect.element(view.getByText('加载失败，点按重试')).toBeVisible();
  await expect.element(view.getByText('今天不行')).toBeVisible();
  answers(async () => {});
  // Not a tap on the notice, but a refresh from outside the view. Row 25 belongs to the second
  // page, so it appears only if the end has left its failed state and loads again.
  await list.refresh();
  await expect.element(view.getByText('第25行')).toBeInTheDocument();
});

test('a refresh from outside takes the place of the next page, which is loaded afterwards', async () => {
  const { list, load, show, answers, end } = shownList({});
  const view = show();
  await measured(1000);
  answers(() => new Promise(() => {})); // the page never comes
  end();
  // The second call is the next page, now under way; only then can the refresh take its place.
  await expect.poll(() => load.mock.calls.length).toBe(2);
  answers(async () => {});
  await list.refresh();
  // Nobody scrolls again after the refresh, so the list itself has to remember that its end was
  // near.
  await expect.element(view.getByText('第25行')).toBeInTheDocument();
});

test('at the end, the spinner stays while others leave the list, and loading goes on after a failed reload', async () => {
  const { list, show, answers, end } = shownList({});
  const view = show();
  await measured(1000);
  const { promise: reloaded, reject } = Promise.withResolvers<void>();
  answers(() => reloaded);
  void list.reload();
  // The end is reached while the reload is still waiting, so the next page has to wait too, and
  // the spinner says so.
  end();
  const spinner = () => document.querySelector('.list-notice .spinner');
  await expect.poll(spinner).not.toBeNull();
  list.change((items) => items.filter((item) => item !== 3));
  await expect.poll(() => view.getByText('第3行').query()).toBeNull();
  expect(spinner()).not.toBeNull();
  // Must come before the reject: the next page starts after the reload has failed, and would
  // otherwise wait for the same rejected promise.
  answers(async () => {});
  reject(new Error('今天不行'));
  await expect.element(view.getByText('第25行')).toBeInTheDocument();
});

test('who scrolls on while the list refreshes keeps their place', async () => {
  const { list, load, show, answers } = shownList({});
  const view = show();
  await measured(1000);
  // Loads the pages without scrolling, until the list is complete with 60 rows.
  while (list.hasMore) await list.loadMore();
  await measured(3000);
  const { promise: refreshed, resolve } = Promise.withResolvers<void>();
  answers(() => refreshed);
  await (await drag({ x: 200, y: 200 }, { x: 200, y: 400 })).lift();
  await expect.element(view.getByText('正在刷新')).toBeVisible();
  scroller().scrollTop = 1500;
  const read = view.getByText('第35行');
  await expect.element(read).toBeVisible();
  // The position is measured only after the running transitions have ended; halfway through, the
  // offset of the indicator would be some value below 56.
  const moves = document.getAnimations().filter((one) => one instanceof CSSTransition);
  await Promise.allSettled(moves.map(({ finished }) => finished)); // the list moves up to the indicator
  const { top } = read.element().getBoundingClientRect();
  // Forgets the call for the first page, which began with the drag. What is left are the further
  // pages, which bring back the rows around row 35.
  load.mockClear();
  resolve();
  await expect.element(view.getByText('已刷新')).toBeInTheDocument();
  expect(load.mock.calls.map(([at]) => at)).toEqual([20, 40]);
  const indicator = 56; // its space closes again
  // `top` was taken while the content stood 56 pixels lower, so keeping the place means ending up
  // exactly that much higher.
  await expect.poll(() => read.element().getBoundingClientRect().top).toBeCloseTo(top - indicator, 0);
});

test('loading goes on after a page that only fills the last row', async () => {
  // One item per page in three columns: items 1 and 2 join item 0 in its row, so the list gets no
  // higher and its end does not move. Loading must go on up to item 8 all the same.
  const { show } = shownList({ size: 1, count: 9, columns: 3 });
  await expect.element(show().getByText('第8行')).toBeVisible();
});

test('a refused refresh tells why if the person has asked for it, also by opening the list', async () => {
  const { list, load, show, answers, inSight } = shownList({});
  await list.refresh();
  answers(refused);
  inSight.value = false;
  const view = show({ refreshFirst: false });
  await expect.element(view.getByText('第5行')).toBeVisible();
  // A stale list that comes into sight reloads by itself. This second load fails without the
  // person having asked for anything.
  list.markStale();
  inSight.value = true;
  await expect.poll(() => load.mock.calls.length).toBe(2);
  // Gives a message time to appear, or the check for its absence would prove nothing.
  await new Promise((done) => setTimeout(done, 100));
  expect(view.getByText('今天不行').query(), 'nobody has asked').toBeNull();
  render(<p>另一页</p>);
  // `show` refreshes first by default. Opening the list counts as asking, so the same failure is
  // told this time.
  await expect.element(show().getByText('今天不行')).toBeVisible();
});

test('a failed list offers to try again, an empty one says that it is empty', async () => {
  // The first load fails and later ones answer with an empty page, so the button leads from the
  // error to the text for an empty list.
  const load = vi
    .fn()
    .mockRejectedValueOnce(new Error('no network'))
    .mockResolvedValue({ items: [], next: -1 });
  const list = new PagedList<number>({ load });
  const view = render(
    <RefreshList list={list} keyOf={(item) => item} renderItem={row(40)} empty="还没有人" />,
  );
  await view.getByRole('button', { name: '重新加载' }).click();
  await expect.element(view.getByText('还没有人')).toBeVisible();
});

test('a failed list that does not keep itself fresh is loaded again when the network returns', async () => {
  const load = vi
    .fn()
    .mockRejectedValueOnce(new Error('no network'))
    .mockResolvedValue({ items: [7], next: -1 });
  const pages = new PagedList<number>({ load });
  // Passes on only the state and `refresh`. Without `refreshIfStale` the source has no way to
  // renew itself, so the list has to call `refresh` when the `online` event comes.
  const list = { state: pages.state, refresh: () => pages.refresh() };
  const view = render(<RefreshList list={list} keyOf={(item) => item} renderItem={row(40)} />);
  await expect.element(view.getByRole('button', { name: '重新加载' })).toBeVisible();
  dispatchEvent(new Event('online'));
  await expect.element(view.getByText('第7行')).toBeVisible();
});

test('columns share the width', async () => {
  const view = render(
    <RefreshList
      list={numbers(0, 5)}
      columns={2}
      gap={8}
      margin={10}
      keyOf={(item) => item}
      renderItem={row(40)}
    />,
  );
  await expect.element(view.getByText('第4行')).toBeVisible();
  const place = (text: string) => view.getByText(text).element().getBoundingClientRect();
  // The second column starts after margin, column and gap: 10 + 200 + 8 = 218. Item 4 opens the
  // third row, below two rows of 40 with a gap of 8 each: 2 * 48 = 96.
  expect(place('第1行')).toMatchObject({ left: 218, top: 0, width: 200 });
  expect(place('第4行')).toMatchObject({ left: 10, top: 96 });
});
