/*
 * Checks what the item lists and the category request send to a fake gateway and what they make of
 * its answers. The recorded parameters show the position and size of each request, and with them
 * also which calls send none.
 */
import { expect, test } from 'vitest';
import { LoadOutcome } from '#core/paged_list.ts';
import { profileWire } from '#data/people/wire.ts';
import { itemWire } from '#data/posts/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { itemRequests as wire } from '../wire.ts';
import { type ItemQuery, labeledItemList, requestCategories } from './labeled_item_lists.ts';

const item = (id: string) => ({
  [itemWire.id]: id,
  [itemWire.coverUrl]: `${id}.webp`,
  [itemWire.caption]: '',
  [itemWire.count]: 0,
  [itemWire.kind]: 7,
  [profileWire.userId]: '7',
});
/**
 * `next` is the position to ask for afterwards, and -1 marks the end.
 */
const page = (next: number, ...ids: string[]) => ({ [pageWire.next]: next, [pageWire.items]: ids.map(item) });

test('a list loads page by page to its end', async () => {
  const gateway = new FakeGateway({ [wire.allPath]: page(20, 'a', 'b') });
  const list = labeledItemList(gateway, { of: 'all' });
  expect(await list.refresh()).toBe(LoadOutcome.success);
  // This page repeats b, which must appear only once in the joined list.
  gateway.answer(wire.allPath, page(-1, 'b', 'c'));
  expect(await list.loadMore()).toBe(LoadOutcome.noMore);
  // The end is known by now, so this call sends nothing: two requests are recorded below.
  expect(await list.loadMore()).toBe(LoadOutcome.noMore);
  expect(list.state.value.items.map(({ id }) => id)).toEqual(['a', 'b', 'c']);
  expect(gateway.paramsOf(wire.allPath)).toEqual([
    { [pageWire.position]: 0, [pageWire.size]: 20 },
    { [pageWire.position]: 20, [pageWire.size]: 20 },
  ]);
  // An answer without a next position counts as a failure, not as an empty last page.
  gateway.answer(wire.allPath, { [pageWire.items]: [] });
  expect(await list.refresh()).toBe(LoadOutcome.failure);
  list.release();
});

// Each row has a query, the path it must use and the parameters it adds to position and size.
test.each<[ItemQuery, string, object]>([
  [{ of: 'featured' }, wire.featuredPath, {}],
  [{ of: 'category', categoryId: 4 }, wire.categoryPath, { [wire.categoryId]: 4 }],
  [{ of: 'user', userId: '7' }, wire.userPath, { [wire.userId]: '7' }],
])('requests the items of %j', async (query, path, params) => {
  // A page without items that is also the last one is still a valid answer.
  const gateway = new FakeGateway({ [path]: page(-1) });
  const list = labeledItemList(gateway, query);
  expect(await list.refresh()).toBe(LoadOutcome.noMore);
  expect(gateway.paramsOf(path)).toEqual([{ [pageWire.position]: 0, [pageWire.size]: 20, ...params }]);
  list.release();
});

test('loads a hundred categories first, then ten at a time', async () => {
  const { categoryId, name, itemCount } = itemWire;
  // The second category has no id and is left out of the result.
  const items = [{ [categoryId]: 3, [name]: '夜', [itemCount]: 8 }, { [name]: '无' }];
  const gateway = new FakeGateway({
    [wire.categoriesPath]: { [pageWire.next]: 100, [pageWire.items]: items },
  });
  const night = { id: 3, name: '夜', count: 8, imageUrl: null, pressedImageUrl: null };
  expect(await requestCategories(gateway)).toEqual({ next: 100, items: [night] });
  // The gateway repeats its answer here; only the requested size matters.
  await requestCategories(gateway, { position: 100 });
  const sizes = gateway.paramsOf(wire.categoriesPath).map((params) => params[pageWire.size]);
  expect(sizes).toEqual([100, 10]);
});
