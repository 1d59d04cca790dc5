/*
 * Checks which items each listed tab shows, in which order, and how an item shrinks and disappears
 * as it is taken. The filter is tested on a fixed set of items, the list on a page from a fake
 * gateway.
 */
import { expect, test } from 'vitest';
import { ownedItemRequests as wire } from '#account/wire.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { filterOwnedItems, OwnedItemList, OwnedItemTab } from './owned_item_list.ts';

/**
 * The day falls in January 2030; without one the item does not expire.
 */
const item = (id: number, kind: number, day?: number, featured = false): OwnedItem => ({
  id,
  name: String(id),
  imageUrl: '',
  kind,
  count: 10,
  featured,
  note: null,
  expiresAt: day === undefined ? null : new Date(2030, 0, day),
});
/**
 * Item 4 has kind 0, which belongs to no tab's kinds, so it shows up under all items only.
 */
const items = [item(1, 1, 9), item(2, 3), item(3, 1, 2, true), item(4, 0), item(5, 27), item(6, 21)];

test.each([
  [OwnedItemTab.all, [1, 2, 3, 4, 5, 6]],
  [OwnedItemTab.expiring, [3, 1]],
  [OwnedItemTab.gifts, [1, 3]],
  [OwnedItemTab.toolCards, [5]],
  [OwnedItemTab.looks, [2]],
  [OwnedItemTab.pieces, [6]],
  [OwnedItemTab.featured, [3]],
])('the tab $label shows %j', (tab, ids) => {
  expect(filterOwnedItems(items, tab).map(({ id }) => id)).toEqual(ids);
});

test('an item leaves the list when none of it are left', async () => {
  const { expiresAt, ...plain } = item(7, 1);
  const gateway = new FakeGateway({ [wire.listPath]: { [pageWire.next]: -1, [pageWire.items]: [plain] } });
  const list = releaseAfterTest(new OwnedItemList(gateway));
  await list.pages.refresh();
  const counts = () => list.pages.state.value.items.map(({ count }) => count);
  list.take(list.pages.state.value.items[0]!, 3);
  expect(counts()).toEqual([7]);
  // The item is read again because the rest is worked out from the count passed in. The old object
  // with 10 would leave 10 - 7 = 3 instead of 0.
  list.take(list.pages.state.value.items[0]!, 7);
  expect(counts()).toEqual([]);
});
