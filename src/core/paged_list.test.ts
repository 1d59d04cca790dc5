import { expect, test } from 'vitest';
import { LoadOutcome, type Page, PagedList } from './paged_list.ts';

/** A service whose answers the test gives by hand. */
function service() {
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
  asked[2]!.answer({ items: [9], next: 1 });
  asked[1]!.answer({ items: [2], next: 2 });
  expect(await Promise.all([more, again])).toEqual([LoadOutcome.nothing, LoadOutcome.success]);
  expect(list.state.value).toMatchObject({ items: [9], next: 1 });
});

test('loading more does not cancel a running refresh', async () => {
  const { asked, load } = service();
  const list = new PagedList<number>({ load });
  const refreshing = list.refresh();
  expect(await list.loadMore()).toBe(LoadOutcome.nothing);
  asked[0]!.answer({ items: [1], next: 1 });
  expect(await refreshing).toBe(LoadOutcome.success);
  expect(asked).toHaveLength(1);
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
