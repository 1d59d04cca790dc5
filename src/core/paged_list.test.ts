/*
 * Checks a list that is loaded page by page while its service, its own items and its requests
 * change underneath it. Some tests answer requests by hand to fix the order in which answers
 * arrive; others use a service whose items move up when one leaves, so that a remembered position
 * would skip somebody. The last ones count requests to show when outdated data is loaded again and
 * how much of it. Outcomes tell a finished load from a failed one and from one that was overtaken.
 */
import { effect } from '@preact/signals-core';
import { expect, test, vi } from 'vitest';
import { END_OF_LIST, LoadOutcome, type Page, PagedList } from './paged_list.ts';
import { noteChange } from './unanswered_changes.ts';

/** A service whose answers the test gives by hand. */
function service() {
  // Requests are kept in the order they were made, so asked[1] is the second one, whenever it is
  // answered.
  const asked: { position: number; answer: (page: Page<number>) => void; fail: (error: Error) => void }[] =
    [];
  const load = (position: number) =>
    new Promise<Page<number>>((answer, fail) => asked.push({ position, answer, fail }));
  return { asked, load };
}

test('joins pages until the end, then stops asking', async () => {
  const pages: Record<number, Page<number>> = {
    0: { items: [1, 2], next: 2 },
    2: { items: [2, 3], next: -1 },
  };
  const asked: number[] = [];
  const list = new PagedList<number>({
    load: async (position) => {
      asked.push(position);
      return pages[position]!;
    },
    keyOf: (item) => item,
  });
  expect(await list.refresh()).toBe(LoadOutcome.success);
  // Two calls at the same time share one request: position 2 appears once in asked. Item 2 is on
  // both pages and is kept once, by its key.
  expect(await Promise.all([list.loadMore(), list.loadMore()])).toEqual([
    LoadOutcome.noMore,
    LoadOutcome.noMore,
  ]);
  expect(await list.loadMore()).toBe(LoadOutcome.noMore);
  expect(list.state.value.items).toEqual([1, 2, 3]);
  expect(asked).toEqual([0, 2]);
});

test('a reload brings the list back at its length, in one change', async () => {
  let round = 0;
  const load = async (position: number) => ({
    items: [round + position, round + position + 1],
    next: position + 2,
  });
  const list = new PagedList<number>({ load });
  await list.refresh();
  await list.loadMore();
  round = 100;
  const lists: (readonly number[])[] = [];
  // Subscribing delivers the current items at once, so the first entry is the list before the
  // reload. A second entry alone proves that both pages were published together.
  list.state.subscribe(({ items }) => void lists.push(items));
  expect(await list.reload()).toBe(LoadOutcome.success);
  expect(lists).toEqual([
    [0, 1, 2, 3],
    [100, 101, 102, 103],
  ]);
  expect(list.state.value.next).toBe(4);
});

test('a refresh discards the page that is still loading', async () => {
  const { asked, load } = service();
  const list = new PagedList<number>({ load });
  const first = list.refresh();
  asked[0]!.answer({ items: [1], next: 1 });
  await first;
  const more = list.loadMore();
  const again = list.refresh();
  // The refresh is answered before the older page. That page arrives last and must neither be
  // appended nor move next to 2.
  asked[2]!.answer({ items: [9], next: 1 });
  asked[1]!.answer({ items: [2], next: 2 });
  expect(await Promise.all([more, again])).toEqual([LoadOutcome.nothing, LoadOutcome.success]);
  expect(list.state.value).toMatchObject({ items: [9], next: 1 });
});

test('the next page waits for a running refresh, and follows the items that stay if that fails', async () => {
  const { asked, load } = service();
  const list = new PagedList<number>({ load });
  const first = list.refresh();
  asked[0]!.answer({ items: [1], next: 1 });
  await first;
  let more = list.loadMore();
  const refreshing = list.refresh();
  // The overtaken page fails, yet its caller gets nothing and not a failure, because the refresh
  // has taken its place.
  asked[1]!.fail(new Error('cancelled'));
  asked[2]!.answer({ items: [2], next: 2 });
  expect(await Promise.all([refreshing, more])).toEqual([LoadOutcome.success, LoadOutcome.nothing]);
  expect(asked).toHaveLength(3);
  const failing = list.refresh();
  more = list.loadMore();
  asked[3]!.fail(new Error('no network'));
  await failing;
  // The fifth request appears only after the refresh has failed. Its page then follows item 2,
  // which stayed.
  await vi.waitFor(() => expect(asked).toHaveLength(5));
  asked[4]!.answer({ items: [3], next: -1 });
  expect(await more).toBe(LoadOutcome.noMore);
  expect(list.state.value.items).toEqual([2, 3]);
});

test('a failed load keeps the items and can be tried again; a released list never changes', async () => {
  const { asked, load } = service();
  const list = new PagedList<number>({ load });
  const failing = list.refresh();
  asked[0]!.fail(new Error('no network'));
  expect(await failing).toBe(LoadOutcome.failure);
  const late = list.refresh();
  list.release();
  asked[1]!.answer({ items: [1], next: -1 });
  expect(await late).toBe(LoadOutcome.nothing);
  expect(list.state.value.items).toEqual([]);
});

/** A service whose list becomes shorter while its pages are loaded. */
function shrinkingList(names: string, size: number) {
  const there = [...names];
  const asked: number[] = [];
  const list = new PagedList<string>({
    load: async (position) => {
      asked.push(position);
      // A negative position ends the list, here one other than -1.
      const next = position + size < there.length ? position + size : -7;
      return { items: there.slice(position, position + size), next };
    },
    keyOf: (item) => item,
  });
  // The name must still be there: indexOf would give -1 for another, and splice would then remove
  // the last item.
  const leave = (name: string) => there.splice(there.indexOf(name), 1);
  return { list, asked, leave };
}

test('items that moved up into loaded pages are found by the next load', async () => {
  const { list, asked, leave } = shrinkingList('abcdefghijkl', 4);
  await list.refresh();
  await list.loadMore();
  for (const name of 'bc') {
    leave(name);
    list.change((items) => items.filter((item) => item !== name));
  }
  leave('a'); // the row stays, for example with a button to undo it
  // Three items have left the service, so i has moved from position 8 to 5. Going on at 8 would
  // skip i, j and k; the list asks for 4 again instead, gets h, i, j and k, and drops the h it
  // already has.
  list.leftService(1);
  expect(await list.loadMore()).toBe(LoadOutcome.success);
  expect(await list.loadMore()).toBe(LoadOutcome.noMore);
  expect([list.state.value.items.join(''), asked]).toEqual(['adefghijkl', [0, 4, 4, 8]]);
});

test('nobody is left out when a page is read before the service has removed an item', async () => {
  const { list, leave } = shrinkingList('abcdefghijkl', 4);
  await list.refresh();
  const { promise: removed, resolve } = Promise.withResolvers<void>();
  list.change((items) => items.filter((item) => item !== 'b'), removed);
  // This page is read at position 4 while b is still there, so it ends with h and the next
  // position is 8. Once b has gone, i is at 7 and would be skipped.
  await list.loadMore();
  leave('b');
  resolve();
  await removed;
  while (list.hasMore) await list.loadMore();
  expect(list.state.value.items.join('')).toBe('acdefghijkl');
});

test('nobody is left out when an item leaves between two pages of a reload', async () => {
  const { list, leave } = shrinkingList('abcdefghijkl', 4);
  await list.refresh();
  while (list.hasMore) await list.loadMore();
  const reloading = list.reload();
  // When b leaves, e moves from position 4 to 3, so a second page read at 4 starts with f.
  leave('b');
  list.leftService(1);
  await reloading;
  while (list.hasMore) await list.loadMore();
  // Sorted because only completeness matters here, not where an item that was found late ends up.
  expect(list.state.value.items.toSorted().join('')).toBe('abcdefghijkl');
});

test('nobody is left out behind a long list whose first pages were loaded again after an item has left', async () => {
  const { list, leave } = shrinkingList('abcdefghijkl', 1);
  await list.refresh();
  while (list.state.value.items.length < 9) await list.loadMore();
  // Nine items are loaded and the next position is 9. Without b, j moves from 9 to 8, and
  // reloading only the first pages would not reveal that.
  leave('b');
  list.change((items) => items.filter((item) => item !== 'b'));
  await list.reload();
  while (list.hasMore) await list.loadMore();
  expect(list.state.value.items.join('')).toBe('acdefghijkl');
});

test('what was changed during a load is changed in its answer too', async () => {
  const { asked, load } = service();
  const list = new PagedList<number>({ load });
  const first = list.refresh();
  asked[0]!.answer({ items: [1, 2, 3], next: 3 });
  await first;
  // Made before the request and without a promise of its own, so the answer is taken to know
  // better: 1 comes back. The filter below is made during the request and is applied to the answer
  // again.
  list.change((items) => items.map((item) => (item === 1 ? 10 : item)));
  const again = list.refresh();
  list.change((items) => items.filter((item) => item !== 2));
  asked[1]!.answer({ items: [1, 2, 3], next: -1 });
  await again;
  expect(list.state.value.items).toEqual([1, 3]);
});

test('an outdated list is loaded again, once at a time and at its length, if somebody looks', async () => {
  vi.useFakeTimers();
  let answers = 0;
  const load = vi.fn(async (position: number) => {
    // The fifth request fails, which is the first page of the second reload below.
    if (answers++ === 4) throw new Error('no network');
    return { items: [position, position + 1], next: position + 2 };
  });
  const list = new PagedList<number>({ load, freshMs: 60_000 });
  // Stands for a view: the effect looks at once and again when the list is marked as outdated,
  // until the returned function is called.
  const look = () => effect(() => void list.refreshIfStale());
  const asked = async () => {
    await vi.advanceTimersByTimeAsync(0);
    // Emptying the calls makes each check see only the requests since the one before.
    return load.mock.calls.splice(0).map(([position]) => position);
  };
  let leave = look();
  look()();
  expect(await asked()).toEqual([0]);
  await list.loadMore();
  expect(await asked()).toEqual([2]);
  // One millisecond short of freshMs, so the data still counts as fresh.
  vi.advanceTimersByTime(59_999);
  look()();
  expect(await asked()).toEqual([]);
  list.markStale();
  list.markStale(); // the answer to the first request may be older than this
  // The first mark reloads both pages, 0 and 2. The second came during that reload, so another one
  // begins, and its first request fails.
  expect(await asked()).toEqual([0, 2, 0]);
  leave();
  leave = look();
  expect(await asked(), 'after a failure the next look tries again').toEqual([0, 2]);
  leave();
  list.markStale();
  expect(await asked(), 'nobody looks').toEqual([]);
});

test('a list that was asked for while a change was on its way is loaded again after that', async () => {
  vi.useFakeTimers();
  const load = vi.fn(async () => ({ items: [1], next: END_OF_LIST }));
  const list = new PagedList<number>({ load });
  const leave = effect(() => void list.refreshIfStale());
  await vi.advanceTimersByTimeAsync(0);
  const change = Promise.withResolvers<void>();
  // The refresh below starts while this change has no answer, so its data may or may not include
  // it.
  noteChange(change.promise);
  await list.refresh();
  await vi.advanceTimersByTimeAsync(0);
  expect(load).toHaveBeenCalledTimes(2);
  // A refused change counts as well: the list loads a third time once the promise settles,
  // whichever way.
  change.reject(new Error('refused, or perhaps not'));
  await vi.advanceTimersByTimeAsync(0);
  expect(load).toHaveBeenCalledTimes(3);
  leave();
});

test('a reload of a long list asks for its first pages only, and leaves no hole behind them', async () => {
  let first = 0;
  const load = vi.fn(async (at: number) => ({ items: [first + at], next: at + 1 }));
  const list = new PagedList<number>({ load, keyOf: (item) => item });
  await list.refresh();
  while (list.state.value.items.length < 20) await list.loadMore();
  load.mockClear();
  // Every item moves down by two places, as if two new ones had come in at the front.
  first = -2;
  await list.reload();
  // Six pages of one item bring -2 to 3. They overlap the old items from 0 on, so 4 to 19 can stay
  // behind them without a gap.
  expect(load).toHaveBeenCalledTimes(6);
  expect(list.state.value.items).toEqual(Array.from({ length: 22 }, (_, at) => at - 2));
});
