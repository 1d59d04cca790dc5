/*
 * Runs a catalogue against a fake gateway whose category answers come in two linked pages, and
 * checks what the categories list shows after each reload. An effect records the ids as they
 * change, so the order in which pages appear is tested as well as the final content.
 */
import { effect } from '@preact/signals-core';
import { expect, test } from 'vitest';
import { itemRequests as wire } from '#account/wire.ts';
import { END_OF_LIST } from '#core/paged_list.ts';
import { itemWire } from '#data/posts/wire.ts';
import type { GatewayCall } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { ItemCatalogue } from './item_catalogue.ts';

const category = (id: number) => ({ [itemWire.id]: id, [itemWire.name]: `类别${id}` });
const pages: Record<number, object> = {
  0: { [pageWire.next]: 100, [pageWire.items]: [category(0), category(1)] },
  100: { [pageWire.next]: END_OF_LIST, [pageWire.items]: [category(2)] },
};

test('shows the first categories at once and adds the others', async () => {
  const gateway = new FakeGateway({
    [wire.allPath]: unreachable(),
    [wire.featuredPath]: unreachable(),
    // The position that the list asks for selects the page: 0 gives the first, whose next position
    // 100 gives the last.
    [wire.categoriesPath]: ({ params }: GatewayCall) => pages[params?.[pageWire.position] as number],
  });
  const catalogue = releaseAfterTest(new ItemCatalogue(gateway));
  const shown: number[][] = [];
  const stop = effect(() => {
    const ids = catalogue.categories.state.value.items.map(({ id }) => id);
    // State changes that leave the number of items the same are not recorded.
    if (ids.length !== shown.at(-1)?.length) shown.push(ids);
  });
  await catalogue.reload();
  // Category 0 is in the first answer but is never shown.
  expect(shown).toEqual([[], [1], [1, 2]]);

  pages[100] = { ...pages[100], [pageWire.next]: 100 }; // refers to itself as the next page
  await catalogue.reload();
  expect(shown.at(-1)).toEqual([1, 2]);

  pages[100] = {}; // unreadable answer: loaded items stay
  await catalogue.reload();
  expect(shown.at(-1)).toEqual([1, 2]);
  stop();
});
