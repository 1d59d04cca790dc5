/*
 * Renders the message list at a fixed height of 800 pixels and checks where its rows end up on the
 * page. `show` stores the first messages in a shared history and renders the list; `set` and
 * `scrollBy` then change messages or position, and positions are read once a few frames have
 * passed. The history outlives a single test, so a test that changes one of its flags has to put
 * it back, while `show` replaces the messages.
 */
import { createRef } from 'preact';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { MessageHistory } from '#account/chat/conversation_holder.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import { chatMessage, chatMessages } from '#testing/chat_messages.ts';
import { render } from '#testing/render.tsx';
import { ConversationMessageList } from './conversation_message_list.tsx';
import type { MessageScroll } from './message_scroll.ts';

const history = new ValueHolder<MessageHistory>({
  messages: [],
  loading: false,
  loadingOlder: false,
  hasOlder: true,
  error: null,
});
const set = (next: readonly ChatMessage[]) => history.update((last) => ({ ...last, messages: next }));
const loadOlder = vi.fn();
const handle = createRef<Pick<MessageScroll, 'scrollToNewest'>>();
/** Some rows are higher than the list expects, some lower. */
const heightOf = ({ time }: ChatMessage) => 40 + (time % 7) * 20;
/**
 * Kept outside the tests so that it stays the same function and rows are not built again. Heights
 * run from 40 to 160 pixels.
 */
const renderRow = (one: ChatMessage) => <div style={{ height: heightOf(one) }}>{one.content}</div>;

/** Waits until the rows are drawn, so that they can be measured. */
const frames = async (count = 3) => {
  // One frame after another, since a change can need a second drawing after the first was
  // measured.
  for (let at = 0; at < count; at++) await new Promise(requestAnimationFrame);
  await new Promise((resolve) => setTimeout(resolve));
};
const list = () => document.querySelector('.message-list') as HTMLElement;
const rowOf = (number: number) => document.querySelector(`[data-message="server_${number}"]`) as HTMLElement;
const topOf = (number: number) => Math.round(rowOf(number).getBoundingClientRect().top);
const endOf = (number: number) => Math.round(rowOf(number).getBoundingClientRect().bottom);
const drawn = () => document.querySelectorAll('.message-row').length;

async function show(first: readonly ChatMessage[]) {
  set(first);
  render(
    <div style={{ display: 'flex', flexDirection: 'column', height: 800 }}>
      <ConversationMessageList
        history={history}
        renderRow={renderRow}
        loadOlder={loadOlder}
        handle={handle}
      />
    </div>,
  );
  await frames();
}

async function scrollBy(distance: number) {
  // Without `instant`, a smooth scroll could still be under way when the position is read.
  list().scrollBy({ top: distance, behavior: 'instant' });
  await frames();
}

// `void` matters: `mockClear` returns the mock, and Vitest would call a function returned from
// here as a cleanup.
beforeEach(() => void loadOlder.mockClear());

const END = 794; // space below the list

test('starts at the newest message and draws only the rows near it', async () => {
  await show(chatMessages(1, 1000));
  expect(endOf(1000)).toBe(END);
  // At the estimated 68 pixels a row, the visible 800 pixels and the 1000 above them take about 27
  // rows.
  expect(drawn()).toBeLessThan(40);
  expect(loadOlder).not.toHaveBeenCalled();
});

test('at the end, a new message grows in and pushes the others up', async () => {
  await show(chatMessages(1, 200));
  // Kept so that the replacement can still start the real animation.
  const { animate } = Element.prototype;
  const begun = Promise.withResolvers<Animation>();
  const beginning = vi.spyOn(Element.prototype, 'animate').mockImplementation(function (
    this: Element,
    ...how
  ) {
    const growth = animate.apply(this, how);
    growth.pause(); // at once: on a busy machine it may end before the next frame
    begun.resolve(growth);
    return growth;
  });
  onTestFinished(() => beginning.mockRestore());
  set(chatMessages(1, 201));
  const growth = await begun.promise;
  // Two moments within the 240 ms of the growth. The animation is paused, so setting its time
  // holds it exactly there.
  for (const time of [80, 160]) {
    growth.currentTime = time;
    await frames();
    expect(rowOf(201).offsetHeight).toBeLessThan(heightOf(chatMessage(201)));
    // The row is still too low, yet its lower edge is already in place: the growth moves the older
    // rows, not the end.
    expect(endOf(201)).toBe(END);
  }
  growth.play();
  await growth.finished;
  await frames();
  expect([rowOf(201).offsetHeight, endOf(201)]).toEqual([heightOf(chatMessage(201)), END]);
});

test('without animations, it stays at the end when a new message replaces one of the same height', async () => {
  // Every media query matches during this test, the one for reduced motion included.
  const preference = vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  onTestFinished(() => preference.mockRestore());
  // Multiples of 7 all give the lowest height, 40 pixels. When one row comes and another goes, the
  // height of the drawn rows can then stay the same, and the list must still follow.
  const alike = Array.from({ length: 200 }, (_, at) => chatMessage(7 * (at + 1)));
  await show(alike.slice(0, 198));
  for (const count of [199, 200]) {
    set(alike.slice(0, count));
    await frames();
    expect(endOf(7 * count)).toBe(END);
  }
});

test('scrolling to the newest message also reaches one that arrives on the way', async () => {
  await show(chatMessages(1, 200));
  await scrollBy(-300);
  handle.current!.scrollToNewest();
  // Waits until at most 200 pixels are left, so that the next message arrives during the scroll.
  while (endOf(200) > END + 200) await frames(1);
  set(chatMessages(1, 201));
  // The new row may not be drawn at first; `null` then fails the comparison and the poll tries
  // again.
  await expect.poll(() => rowOf(201) && endOf(201)).toBe(END);
});

test('a jump away from the end works right after a new message', async () => {
  await show(chatMessages(1, 200));
  set(chatMessages(1, 201));
  await frames(20); // the row has grown
  await scrollBy(-800);
  // The jump may take the newest row out of the drawn part. It then counts as 800 pixels below the
  // end, which passes.
  expect(rowOf(201) ? endOf(201) : END + 800).toBeGreaterThan(END + 700);
});

test('the newest message stays in sight when the keyboard opens', async () => {
  await show(chatMessages(1, 200));
  list().parentElement!.style.height = '500px';
  await frames();
  // The list ends 300 pixels higher, as its parent went from 800 to 500.
  expect(endOf(200)).toBe(END - 300);
});

test('further up, added messages and newly drawn rows do not move the ones being read', async () => {
  await show(chatMessages(401, 600));
  // The 200 rows are about 20000 pixels high, so these 18000 stop shortly before the oldest one,
  // near enough to ask for older messages.
  for (let step = 0; step < 30; step++) await scrollBy(-600);
  expect(loadOlder).toHaveBeenCalled();
  // Takes the number of the message in the middle of the list from its text, such as 20 from
  // "第20条".
  const read = Number(/\d+/.exec(document.elementFromPoint(100, 400)?.textContent ?? '')?.[0]);
  const top = topOf(read);
  set(chatMessages(201, 600));
  await frames();
  expect(topOf(read)).toBe(top);
  set(chatMessages(201, 620));
  await frames(20);
  expect(topOf(read)).toBe(top);
  await scrollBy(-300);
  // Scrolling up by 300 moves the row down by exactly that much, even though older rows may be
  // drawn meanwhile.
  expect(topOf(read)).toBe(top + 300);
});

test('keeps its position while another page covers it', async () => {
  await show(chatMessages(1, 400));
  const page = list().parentElement!;
  const cover = async (covered: boolean) => {
    // `hidden` makes the browser skip the layout of the contents, as for a page that is covered.
    page.style.contentVisibility = covered ? 'hidden' : 'visible';
    await frames();
  };
  await cover(true);
  set(chatMessages(1, 401));
  await cover(false);
  await expect.poll(() => endOf(401)).toBe(END); // the row may still be growing
  await scrollBy(-6000);
  const read = Number(/\d+/.exec(document.elementFromPoint(100, 400)?.textContent ?? '')?.[0]);
  let top = Number.NaN; // newly drawn rows may still change their height
  // `NaN` differs from every number, so the loop waits at least once. It ends when two readings in
  // a row agree.
  while (topOf(read) !== top) {
    top = topOf(read);
    await frames();
  }
  await cover(true);
  await cover(false);
  expect(topOf(read)).toBe(top);
});

test('a long jump away from the oldest message lands on drawn messages', async () => {
  await show(chatMessages(1, 320));
  history.update((last) => ({ ...last, hasOlder: false }));
  // Up to 48000 pixels, more than the roughly 32000 of all rows, so this reaches the oldest
  // message.
  for (let step = 0; step < 60; step++) await scrollBy(-800);
  expect(rowOf(1)).not.toBeNull();
  const toEnd = () => list().scrollHeight - list().clientHeight - list().scrollTop;
  const before = toEnd();
  await scrollBy(8000);
  expect(Math.abs(before - 8000 - toEnd())).toBeLessThan(2000); // undrawn rows have estimated heights
  const seen = () => Number(/\d+/.exec(document.elementFromPoint(100, 400)?.textContent ?? '')?.[0]);
  // Where no message is drawn, `seen` gives `NaN` and the check fails. With rows of at most 160
  // pixels, 8000 pixels pass about 50 messages.
  expect(seen()).toBeGreaterThan(20);
  const here = seen();
  await scrollBy(-100);
  expect(Math.abs(seen() - here)).toBeLessThan(5);
  // The history is shared, and other tests expect that there are older messages.
  history.update((last) => ({ ...last, hasOlder: true }));
});

test('stays at the oldest message when older ones are loaded', async () => {
  await show(chatMessages(401, 420));
  // Far more than the 20 rows need, which are about 2000 pixels high together.
  await scrollBy(-5000);
  const top = topOf(401);
  set(chatMessages(201, 420));
  await frames();
  expect(topOf(401)).toBe(top);
});

test('a removed message shrinks away; one that returns under another key stays', async () => {
  await show(chatMessages(1, 20));
  // The spy still calls the real method, so the row does shrink and is then removed.
  const shrink = vi.spyOn(rowOf(19), 'animate');
  set(chatMessages(1, 20).filter(({ time }) => time !== 19));
  await expect.poll(() => rowOf(19)).toBeNull();
  expect(shrink).toHaveBeenCalledOnce();
  expect(endOf(20)).toBe(END);

  // The same message under another key, as if one row went and another came in its place.
  const sent = { ...chatMessage(20), messageKey: 'own' };
  set([...chatMessages(1, 18), sent]);
  await expect.poll(() => rowOf(20)).toBeNull();
  expect(document.querySelector('[data-message="own"]')?.textContent).toBe('第20条');
});
