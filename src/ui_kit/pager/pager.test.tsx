/*
 * Drives a `Pager` in a real browser with fingers, a mouse, wheels and calls of `goTo`, then
 * compares its scroll offset, its elements and the values of the shared `PagePosition`. A full
 * page measures 428 by 926 pixels here, so an offset at rest is the page's index times one of
 * these. The feed tests hand each new list to `keep` while they render, and follow one post
 * through the change. Scrolling takes time: end states are polled, whereas what must not flicker
 * is read frame by frame.
 */
import { useLayoutEffect } from 'preact/hooks';
import { beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { delay } from '#core/delay.ts';
import { drag, dragWithMouse, touch } from '#testing/drag.ts';
import { render } from '#testing/render.tsx';
import { TabBar } from '../controls/tab_bar.tsx';
import { useInSight } from '../frame/in_sight.tsx';
import { scrollToTop } from '../lists/scroll_to_top.ts';
import { followWheel } from './follow_wheel.ts';
import { PagePosition } from './page_position.ts';
import { Pager } from './pager.tsx';

/**
 * Records the index of each page that is rendered, in order. It is shared by the tests, so a call
 * left over from one would spoil the next without the reset below.
 */
const made = vi.fn();
beforeEach(() => void made.mockClear());
const renderPage = (index: number) => {
  made(index);
  return <button type="button">第{index}页</button>;
};
const left = () => document.querySelector('.pager')?.scrollLeft;

test('a swipe turns to the next page, which is rendered when it becomes visible', async () => {
  const pages = new PagePosition();
  render(<Pager pages={pages} count={3} renderPage={renderPage} />);
  // Read right after rendering: the neighbour is not rendered ahead of time unless `near` asks for
  // it.
  expect(made.mock.calls).toEqual([[0]]);
  const finger = await drag({ x: 350, y: 400 }, { x: 80, y: 400 });
  await finger.lift();
  await expect.poll(left).toBe(428);
  await expect.poll(() => pages.index.value).toBe(1);
  // Still one call for page 0: turning away from a page does not render it again.
  expect(made.mock.calls).toEqual([[0], [1]]);
});

test('a pull at the last page is reported, on other pages it turns them', async () => {
  const pages = new PagePosition();
  const pastEnd = vi.fn();
  render(<Pager pages={pages} count={2} axis="y" renderPage={renderPage} onPastEnd={pastEnd} />);
  const swipe = async () => (await drag({ x: 200, y: 800 }, { x: 200, y: 100 })).lift(); // more than half a page
  await swipe();
  // The second swipe has to begin with the last page at rest, or it would not be a pull past the
  // end.
  await expect.poll(() => pages.resting.value).toBe(1);
  expect(pastEnd).not.toHaveBeenCalled();
  await swipe();
  expect(pastEnd).toHaveBeenCalledOnce();
});

test('a mouse turns the pages, except when it drags in a text field', async () => {
  const pages = new PagePosition();
  const renderField = (at: number) => (
    <div style={{ height: '100%' }}>
      <input aria-label={`第${at}行`} style={{ marginTop: 500 }} />
    </div>
  );
  const view = render(<Pager pages={pages} count={2} axis="y" renderPage={renderField} />);
  const pager = document.querySelector('.pager') as HTMLElement;
  const field = view.getByRole('textbox').first().element().getBoundingClientRect();
  // The drag begins inside the field, where moving the mouse selects text. Its 60 pixels must not
  // move the pages.
  await (await dragWithMouse({ x: 50, y: field.y + 5 }, { x: 50, y: field.y - 55 })).lift();
  expect(pager.scrollTop).toBe(0);
  // Begins below the field. The pages follow the mouse pixel by pixel, so 600 pixels of drag give
  // an offset of 600, and letting go beyond half of the 926 leads on to page 1.
  const mouse = await dragWithMouse({ x: 50, y: 800 }, { x: 50, y: 200 });
  await expect.poll(() => pager.scrollTop).toBe(600);
  await mouse.lift();
  await expect.poll(() => pages.resting.value).toBe(1);
});

test('a sideways wheel turns the pages, unless it is over something else that it turns', async () => {
  const pages = new PagePosition();
  const steps: number[] = [];
  // The ring cancels the sideways events it takes. As they bubble up they reach the pager already
  // cancelled, which is why the page stays 0 while the ring counts a step.
  const ring = (element: HTMLElement | null) =>
    element
      ? followWheel(element, { axis: 'x', canTurn: () => true, turn: (step) => void steps.push(step) })
      : undefined;
  const renderRing = (at: number) => (
    <div>
      <p ref={ring}>转盘{at}</p>
      <p>文字{at}</p>
    </div>
  );
  const view = render(<Pager pages={pages} count={5} renderPage={renderRing} />);
  const wheel = (text: string) => userEvent.wheel(view.getByText(text), { delta: { x: 60 } });
  await wheel('转盘0');
  expect([steps, pages.index.value]).toEqual([[1], 0]);
  // 200 ms is more than the 150 ms within which `followWheel` counts events as one gesture.
  await delay(200); // so that another gesture begins
  await wheel('文字0');
  expect([steps, pages.index.value]).toEqual([[1], 1]);
});

test('a wheel that has scrolled a list to its end turns the page only with its next gesture', async () => {
  const pages = new PagePosition();
  const renderList = (at: number) => (
    <div class={`list${at}`} style={{ height: '100%', overflowY: 'auto' }}>
      <div style={{ height: 2000 }} />
    </div>
  );
  const view = render(<Pager pages={pages} count={2} axis="y" renderPage={renderList} />);
  const list = view.element().querySelector('.list0')!;
  // An event made by a script scrolls nothing, so the test moves the list itself. It must bubble
  // to reach the pager from the list, and be cancelable for `preventDefault` to work.
  const wheel = () =>
    list.dispatchEvent(new WheelEvent('wheel', { deltaY: 60, bubbles: true, cancelable: true }));
  wheel();
  list.scrollTop = 2000;
  // Comes right after the first event and so belongs to the same gesture. The list is at its end
  // by now, yet the page must stay.
  wheel();
  expect(pages.index.value).toBe(0);
  await delay(200);
  wheel();
  expect(pages.index.value).toBe(1);
});

test('turning to a distant page renders none in between; only the current page can be reached', async () => {
  const pages = new PagePosition();
  render(<Pager pages={pages} count={6} renderPage={renderPage} />);
  pages.goTo(5);
  // `goTo` sets the index at once, before the pages have moved; `between` gets to 5 only with the
  // scrolling.
  expect(pages.index.value).toBe(5);
  await expect.poll(left).toBe(5 * 428);
  await expect.poll(() => pages.between.value).toBe(5);
  expect(made.mock.calls).toEqual([[0], [5]]);
  // A page that was visited may stay in the document, so counting elements would not do:
  // `checkVisibility()` tells whether the content is rendered.
  const reachable = () =>
    [...document.querySelectorAll('.page > *')].filter((content) => content.checkVisibility());
  await expect.poll(() => reachable().map(({ textContent }) => textContent)).toEqual(['第5页']);
});

test('a tap on a page that is leaving does nothing', async () => {
  const pages = new PagePosition();
  const tapped = vi.fn();
  const renderButton = (index: number) => (
    <button type="button" onClick={() => tapped(index)}>
      第{index}页
    </button>
  );
  render(<Pager pages={pages} count={2} renderPage={renderButton} />);
  const first = document.querySelector('button')!;
  first.click();
  pages.goTo(1);
  // Follows `goTo` without a pause, so the page still lies where it was. `click()` goes straight
  // to the button, whatever its position, and only the first tap may count.
  first.click();
  expect(tapped.mock.calls).toEqual([[0]]);
});

test('a jump to a distant page stays there, although the page is rendered only then', async () => {
  const pages = new PagePosition();
  render(<Pager pages={pages} count={6} keepsVisited={false} renderPage={renderPage} />);
  pages.goTo(4, { animated: false });
  await expect.poll(() => pages.resting.value).toBe(4);
  // Leaves time for a late scroll, which could be set off when page 4 is rendered and takes up its
  // place.
  await delay(100);
  expect(left()).toBe(4 * 428);
});

test('turning to a distant page goes on when the rest of a swipe stops its animation', async () => {
  const pages = new PagePosition(5);
  render(<Pager pages={pages} count={6} renderPage={renderPage} />);
  await expect.poll(left).toBe(5 * 428);
  // Lets the scroll events of the first placement pass. Otherwise they would use up the listener
  // below, which runs only once.
  await delay(50);
  const pager = document.querySelector('.pager')!;
  // An instant scroll ends a smooth one that is under way. These 2 pixels thus break off the turn
  // at its first step, and the pager has to take it up again.
  pager.addEventListener('scroll', () => pager.scrollBy({ left: 2, behavior: 'instant' }), { once: true });
  pages.goTo(0);
  await expect.poll(left).toBe(0);
});

/** A feed of posts, each letter one. */
function feed(pages: PagePosition, ids: string) {
  // The pages are drawn from what `keep` returns, not from the ids given: it may hold one post
  // more, the one in front that the new list has lost. Count, keys and contents must all come from
  // this same list.
  const posts = pages.keep([...ids].map((id) => ({ id })));
  return (
    <Pager
      pages={pages}
      count={posts.length}
      axis="y"
      near={1}
      keepsVisited={false}
      keyOf={(at) => posts[at]!.id}
      renderPage={(at) => <Post id={posts[at]!.id} />}
    />
  );
}

function Post({ id }: { id: string }) {
  // Like views that measure themselves: the browser lays out the new list before the pager has scrolled.
  useLayoutEffect(() => void document.querySelector('.pager')!.scrollTop);
  // The button is enabled only while the pager counts its page as in sight, so tests can read this
  // from outside.
  return (
    <button type="button" disabled={!useInSight().value}>
      {id}
    </button>
  );
}

test('the post on screen stays there when its list changes, also beyond the end of the old list', async () => {
  const pages = new PagePosition(3);
  const view = render(feed(pages, 'abcd'));
  const post = view.getByRole('button', { name: 'd' }).element() as HTMLButtonElement;
  const place = () => Math.round(post.getBoundingClientRect().top);
  // The index follows 'd' through the lists. 'vwe' has lost it, so `keep` puts it back at place 2,
  // and the index stays 2. From there it goes to 0 in 'd' and to 3 in 'xyzd'.
  for (const [ids, at] of [
    ['vwxyzabcde', 8],
    ['vwde', 2],
    ['vwe', 2],
    ['d', 0],
    ['xyzd', 3],
  ] as const) {
    render(feed(pages, ids));
    for (let frame = 0; frame < 5; frame++) {
      // The very same element has to stay in the document. A post that is drawn anew would lose
      // its state even if it looked alike.
      const seen = post.isConnected && !post.disabled;
      expect([place(), pages.index.value, seen], `${ids}, frame ${frame}`).toEqual([0, at, true]);
      await new Promise(requestAnimationFrame);
    }
  }
});

test('a mouse goes on to the same post when the list changes meanwhile', async () => {
  const pages = new PagePosition(1);
  const view = render(feed(pages, 'abcd'));
  const top = () => view.getByText('c').element().getBoundingClientRect().top;
  // Not awaited, so that the list can change while the mouse is still moving.
  const dragging = dragWithMouse({ x: 200, y: 800 }, { x: 200, y: 200 });
  while (pages.between.value < 1.2) await new Promise(requestAnimationFrame);
  render(feed(pages, 'xyzabcd'));
  const mouse = await dragging;
  // 'c' began one page below the top, at 926, and the mouse has drawn it up by 600. The three
  // posts that were added above must not show in this sum.
  await expect.poll(top).toBeCloseTo(926 - 600, 0);
  await mouse.lift();
  await expect.poll(() => [top(), pages.resting.value]).toEqual([0, 5]);
});

test('a finger and an animation go on to the same post when the list changes meanwhile', async () => {
  const pages = new PagePosition(1);
  const view = render(feed(pages, 'abcd'));
  const top = (id: string) =>
    Math.round(view.getByRole('button', { name: id }).element().getBoundingClientRect().top);
  const finger = await drag({ x: 200, y: 800 }, { x: 200, y: 200 });
  await expect.poll(() => pages.index.value).toBe(2);
  await delay(100); // the last steps of the finger may come late
  const held = top('c');
  render(feed(pages, 'xyzabcd'));
  // Read right after rendering, before another frame, and once more later: neither the new layout
  // nor a scroll that follows may move the post under the finger.
  expect(top('c')).toBe(held);
  await delay(100);
  expect(top('c')).toBe(held);
  await finger.lift();
  await expect.poll(() => [top('c'), pages.resting.value]).toEqual([0, 5]);
  // Place 6 is 'd' in 'xyzabcd'. The next list moves the target to 3 while the turn has hardly
  // begun, and the turn must still end at 'd'.
  pages.goTo(6);
  render(feed(pages, 'abcd'));
  await expect.poll(() => [top('d'), pages.resting.value]).toEqual([0, 3]);
});

test('a list may change below a finger that only rests on it', async () => {
  const pages = new PagePosition(1);
  render(feed(pages, 'abcd'));
  const pager = document.querySelector('.pager')!;
  await expect.poll(() => pager.scrollTop).toBe(926);
  await touch('touchStart', { x: 200, y: 400 });
  // The finger has not moved, so no scrolling tells of it; `held` alone shows that the touch has
  // arrived.
  await expect.poll(() => pages.held.value).toBe(true);
  render(feed(pages, 'xyzabcd'));
  await touch('touchEnd');
  // 'b' goes from place 1 to 4 in 'xyzabcd', so the offset has to grow from 926 to 3704 once the
  // finger is gone.
  await expect.poll(() => pager.scrollTop).toBe(4 * 926); // the new posts can be reached
});

test('a turn to a post that is last in the new, shorter list ends there', async () => {
  const pages = new PagePosition(6);
  const view = render(feed(pages, 'abcdefg'));
  await delay(50);
  pages.goTo(4);
  const pager = view.element().querySelector('.pager')!;
  const from = pager.scrollTop;
  // The way from page 6 to page 4 is 1852 pixels. After 930 the pages are past page 5, and only
  // the last stretch to 'e' is left.
  await expect.poll(() => pager.scrollTop).toBeLessThan(from - 930); // the turn is under way
  // 'e' goes from place 4 to 3, which is the end of the new list, so the pages cannot scroll any
  // further than their target.
  render(feed(pages, 'xyze'));
  await delay(300);
  expect([pager.scrollTop, pages.between.value]).toEqual([3 * 926, 3]);
});

/** Where a post stands in each frame until the pages have been at rest for a while. */
async function placesOf(post: Element): Promise<number[]> {
  const places: number[] = [];
  // Ends after 30 frames in a row without a change. A move sets the count back to 0, as does the
  // first frame, which has nothing to be compared with.
  for (let still = 0; still < 30; still = places.at(-1) === places.at(-2) ? still + 1 : 0) {
    await new Promise(requestAnimationFrame);
    places.push(Math.round(post.getBoundingClientRect().top));
  }
  return places;
}

// The last column is the place of 'e' in the new list, to which the swipe from 'd' leads.
test.each([
  ['longer above', 'xyzabcdef', 7],
  ['shorter', 'de', 1],
])('a swipe goes on to the same post when the list becomes %s just after it', async (_, ids, at) => {
  const pages = new PagePosition(3);
  const view = render(feed(pages, 'abcdef'));
  await (await drag({ x: 200, y: 700 }, { x: 200, y: 300 })).lift();
  // The index changes when the pages are past the middle, at 3.5, so the list is replaced while
  // they still move.
  await expect.poll(() => pages.index.value).toBe(4);
  const post = view.getByRole('button', { name: 'e' }).element();
  render(feed(pages, ids));
  const places = await placesOf(post);
  // Sorted from high to low, the places equal themselves only if no frame has put the post lower
  // than the one before.
  expect(
    places.toSorted((a, b) => b - a),
    'it only moves up',
  ).toEqual(places);
  expect([places.at(-1), pages.resting.value, pages.index.value]).toEqual([0, at, at]);
});

test('a jump to another post just after a swipe ends the swipe', async () => {
  const pages = new PagePosition(1);
  const view = render(feed(pages, 'abcdef'));
  await (await drag({ x: 200, y: 700 }, { x: 200, y: 300 })).lift();
  await expect.poll(() => pages.index.value).toBe(2);
  pages.goTo(3, { animated: false });
  const post = view.getByRole('button', { name: 'd' });
  await expect.element(post).toBeEnabled();
  const places = await placesOf(post.element());
  // Once the post has reached the top it must stay there: places such as 926, 0, 0, 12, 0 would
  // leave the 12 and fail. If it never gets to 0, `indexOf` gives -1, the last place remains, and
  // that fails too.
  expect(places.slice(places.indexOf(0)).filter((place) => place !== 0)).toEqual([]);
  expect(pages.resting.value).toBe(3);
});

test('a turn to the page that a swipe leads to goes on from where the pages are', async () => {
  const pages = new PagePosition(1);
  const view = render(feed(pages, 'abcdef'));
  await (await drag({ x: 200, y: 700 }, { x: 200, y: 500 })).lift();
  while (pages.between.value < 1.2) await new Promise(requestAnimationFrame);
  // The swipe may have set the index to 2 already. `goTo` sends out its request all the same, so
  // the pager starts a turn of its own from here.
  pages.goTo(2);
  const places = await placesOf(view.getByText('c').element());
  // The change from frame to frame; above 0 the post has gone back down. Places 700, 650, 655 give
  // 0, -50, 5, and the largest, 5, is within the limit.
  const back = places.map((place, at) => place - (places[at - 1] ?? place));
  expect(Math.max(...back), `${places}`).toBeLessThan(10); // the browser may go a little too far
  expect([places.at(-1), pages.resting.value]).toEqual([0, 2]);
});

// The second turn goes back in the first two cases, 200 ms into the first turn. In the third it
// follows almost at once and leads to the page where everything began.
test.each([
  [0, 2, 1, 200],
  [3, 1, 0, 200],
  [1, 3, 1, 0],
])('two quick turns from page %i to %i and %i lead to the last one', async (from, to, last, wait) => {
  const pages = new PagePosition(from);
  const view = render(<Pager pages={pages} count={4} renderPage={renderPage} />);
  await expect.poll(left).toBe(from * 428);
  await delay(50);
  pages.goTo(to);
  await delay(wait);
  pages.goTo(last);
  await placesOf(document.querySelector('.strip')!);
  const seen = view
    .getByRole('button', { name: `第${last}页` })
    .element()
    .getBoundingClientRect();
  expect([seen.left, pages.resting.value, pages.index.value]).toEqual([0, last, last]);
});

test('a pager that is given other pages leaves the old place', async () => {
  const pager = (pages: PagePosition) => (
    <Pager pages={pages} count={6} keepsVisited={false} renderPage={renderPage} />
  );
  render(pager(new PagePosition()));
  const view = render(pager(new PagePosition(3)));
  await expect.element(view.getByRole('button', { name: '第3页' })).toBeInViewport();
  // With `keepsVisited` false, the page of the old position has to leave the document too.
  await expect.element(view.getByText('第0页')).not.toBeInTheDocument();
});

test('the current page stays when the screen is rotated', async () => {
  const pages = new PagePosition(1);
  render(<Pager pages={pages} count={4} renderPage={renderPage} />);
  await expect.poll(left).toBe(428);
  const pager = document.querySelector<HTMLElement>('.pager')!;
  pager.style.width = '926px';
  // The browser may scroll before it reports the new size.
  pager.scrollTo({ left: 926, behavior: 'instant' });
  // Sent by hand, so that the pager handles it before it hears of the new size. Measured by the
  // old width, 926 / 428 is about 2.16 and would count as page 2; by the new one it is page 1.
  pager.dispatchEvent(new Event('scroll'));
  expect(pages.index.value).toBe(1);
  await expect.poll(left).toBe(926);
  expect([pages.between.value, pages.index.value]).toEqual([1, 1]);
});

test('a turn that is under way when the screen is rotated ends at once', async () => {
  const pages = new PagePosition(100);
  render(<Pager pages={pages} count={200} keepsVisited={false} renderPage={renderPage} />);
  await expect.poll(left).toBe(100 * 428);
  await delay(50);
  pages.goTo(101);
  await expect.poll(left).toBeGreaterThan(100 * 428);
  document.querySelector<HTMLElement>('.pager')!.style.width = '926px';
  // Three frames and no polling: a turn that went on smoothly to 101 * 926 would not be there yet.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  expect(left()).toBe(101 * 926);
  await expect.poll(() => pages.resting.value).toBe(101);
});

test('a finger cannot turn locked pages', async () => {
  const pages = new PagePosition();
  render(<Pager pages={pages} count={3} renderPage={renderPage} locked />);
  const finger = await drag({ x: 350, y: 400 }, { x: 80, y: 400 });
  await finger.lift();
  // A scroll that no finger made has to be undone as well: 300 of 428 pixels would round to page
  // 1. Only `goTo` may still turn locked pages.
  document.querySelector('.pager')?.scrollTo({ left: 300 });
  await expect.poll(left).toBe(0);
  expect(pages.index.value).toBe(0);
  pages.goTo(1);
  await expect.poll(left).toBe(428);
});

test('of a long feed, only the current page and its neighbours are rendered', async () => {
  const pages = new PagePosition(50);
  const view = render(
    <Pager pages={pages} axis="y" count={1000} near={1} keepsVisited={false} renderPage={renderPage} />,
  );
  const texts = () =>
    view
      .getByText(/^第/)
      .elements()
      .map((page) => page.textContent);
  // Read without polling: the first rendering already begins at page 50 and does not pass through
  // page 0.
  expect(texts()).toEqual(['第49页', '第50页', '第51页']);
  expect(view.getByText('第50页').element().getBoundingClientRect().top).toBeCloseTo(0, 0);
  pages.goTo(51, { animated: false });
  await expect.poll(texts).toEqual(['第50页', '第51页', '第52页']);
});

test('scrolling to the top leads to the first page, even if it is not rendered yet', async () => {
  const pages = new PagePosition(5);
  const view = render(
    <Pager pages={pages} count={9} axis="y" near={1} keepsVisited={false} renderPage={renderPage} />,
  );
  scrollToTop(view.element());
  await expect.poll(() => pages.resting.value).toBe(0);
  // Page 0 is rendered only on the way there. The pause shows whether that pushes the pages away
  // from the top again.
  await delay(100);
  expect(document.querySelector('.pager')?.scrollTop).toBe(0);
});

test('tabs turn the pages, and the underline has the place and width of the current label', async () => {
  const pages = new PagePosition();
  const onPressAgain = vi.fn();
  const view = render(
    <div class="screen" style={{ display: 'flex', flexDirection: 'column', height: '100%' }}>
      <TabBar pages={pages} tabs={['推荐', '关注']} stretched onPressAgain={onPressAgain} />
      <Pager pages={pages} count={2} renderPage={renderPage} />
    </div>,
  );
  const tab = view.getByRole('tab', { name: '关注' });
  const place = (selector: string) => {
    const { left, width } = document.querySelector(selector)!.getBoundingClientRect();
    return [left, width].map(Math.round);
  };
  await tab.click();
  await expect.element(tab).toHaveAttribute('aria-selected', 'true');
  await expect.element(view.getByRole('button', { name: '第1页' })).toBeVisible();
  const label = '[aria-selected=true] > .tab-label';
  await expect.poll(() => place('.mark')).toEqual(place(label));
  // First the label and then the whole screen gets narrower, without any turn. The underline has
  // to follow a change of size alone.
  for (const part of [label, '.screen']) {
    document.querySelector<HTMLElement>(part)!.style.width = '70px';
    await expect.poll(() => place('.mark')).toEqual(place(label));
  }
  // The tab is the current one by now, so this press turns nothing and is reported with its index
  // instead.
  await tab.click();
  expect(onPressAgain).toHaveBeenCalledWith(1);
});

test('pages that take a share of the width stop in the middle, with their neighbours beside them', async () => {
  const pages = new PagePosition(1);
  const view = render(
    <div style={{ width: 400, height: '100%' }}>
      <Pager pages={pages} count={5} near={1} share={0.8} renderPage={renderPage} />
    </div>,
  );
  const place = (at: number) =>
    Math.round(view.getByText(`第${at}页`).element().parentElement!.getBoundingClientRect().left);
  // A page is 0.8 * 400 = 320 pixels wide, which leaves 40 on either side. The neighbours begin
  // 320 before and after that: at -280 and at 360.
  await expect.poll(() => [0, 1, 2].map(place)).toEqual([-280, 40, 360]);
  // Only 40 pixels of this page show, but it has to be drawn although it is not the current one.
  expect(view.getByText('第2页').element().checkVisibility()).toBe(true);
  await (await drag({ x: 350, y: 400 }, { x: 80, y: 400 })).lift();
  await expect.poll(() => place(2)).toBe(40);
});

test('only visible pages are drawn, the next one as soon as a swipe reveals it', async () => {
  render(<Pager pages={new PagePosition()} count={3} near={2} renderPage={renderPage} />);
  const drawn = () => [...document.querySelectorAll('.page > button')].map((page) => page.checkVisibility());
  // With `near` 2 all three pages are in the document, yet only the one on screen is drawn.
  expect(drawn()).toEqual([true, false, false]);
  const finger = await drag({ x: 350, y: 400 }, { x: 300, y: 400 });
  // Polled while the finger is still down: 50 pixels of page 1 show, and it must not wait for the
  // end of the swipe.
  await expect.poll(drawn).toEqual([true, true, false]);
  await finger.lift();
});
