/*
 * Checks the tabs, the selection and the drawer of the gift panel as the catalogue and the bag
 * change. The controller reads the catalogue from a value holder that the tests refill through
 * arrive, and the owned items from a fake gateway, so each test decides when data comes in.
 */
import { expect, test } from 'vitest';
import { ownedItemRequests as wire } from '#account/wire.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { type ConfigListBundle, readConfigListBundle } from '#data/config_list_bundle.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { EffectKind } from '#data/media_ref.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { newGift } from '#testing/gifts.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { OwnedItemList } from '../bag/owned_item_list.ts';
import { GiftPanelController, placeSpecialTab } from './gift_panel_controller.ts';
import { GiftTier, OWNED_TAB } from './gift_rules.ts';

const mask = { kind: EffectKind.mask, media: { address: 'mask.zip', fileKind: 'archive' } } as const;
/**
 * Each gift stands for one case: no tier, a known tier, an unknown tier, a tab outside the panel,
 * an effect on the camera picture, and a tab that the catalogue may lack.
 */
const gifts = [
  newGift({ id: 1 }),
  newGift({ id: 2, tab: 2, tagLevel: 3 }),
  newGift({ id: 3, tab: 2, tagLevel: 42 }),
  newGift({ id: 4, tab: 11, name: '连线花' }),
  newGift({ id: 5, tab: 1, effect: mask }),
  newGift({ id: 6, tab: 7, name: '等级花' }),
];
const tab = (code: number) => ({ code, name: String(code) });

function open({ owned = true } = {}) {
  // Null is the state before loading. There are no tabs then, and the start index is not settled
  // until arrive brings some.
  const catalogue = new ValueHolder<ConfigListBundle | null>(null);
  const arrive = (codes: number[], all: readonly ContentItem[] = gifts) => {
    catalogue.value = { ...readConfigListBundle({}), gifts: all, giftTabs: codes.map(tab) };
  };
  const coins = new ValueHolder({ id: '6', imageUrl: '', linkUrl: '', kind: 6 });
  const bag = new FakeGateway();
  const panel = releaseAfterTest(
    new GiftPanelController({
      catalogue: { catalogue },
      currentUser: { profile: new ValueHolder(null) },
      banners: { coins },
      ownedItems: owned ? releaseAfterTest(new OwnedItemList(bag)) : undefined,
    }),
  );
  return { panel, bag, arrive };
}
const codes = (panel: GiftPanelController) => panel.tabs.value.map(({ code }) => code);

test('the tab of owned items comes first or is absent, and the panel starts with gifts', () => {
  const { panel, arrive } = open();
  arrive([1, OWNED_TAB, 9, 2]);
  // Tab 9 has no page in the panel. The index is 1 because the start skips the owned items at 0.
  expect([codes(panel), panel.pages.index.value]).toEqual([[OWNED_TAB, 1, 2], 1]);
  panel.pages.goTo(2);
  arrive([OWNED_TAB, 1]);
  // Two tabs are left, so index 2 is cut to the last one, 1.
  expect(panel.pages.index.value).toBe(1);

  const chat = open({ owned: false });
  chat.arrive([1, OWNED_TAB, 2]);
  expect([codes(chat.panel), chat.panel.pages.index.value]).toEqual([[1, 2], 0]);
  // Only the first match is taken out; a second tab with the same code stays.
  expect(placeSpecialTab([tab(5), tab(1), tab(5)], false)).toEqual([tab(1), tab(5)]);
});

// After the start the index is 1, so a refusal must leave it there, while the gift on tab 2 moves
// it to 2.
test.each([
  ['on its tab', 2, null, 2],
  ['that does not exist', 99, '这件礼物已经下架', 1],
  ['that is for contests', 4, '主播连线时才能送出 连线花', 1],
  ['that changes the camera picture', 5, '这件礼物不能在这里送', 1],
  ['whose tab is missing', 6, '等级花 暂未开放', 1],
])('opened for a gift %s', (_, id, refusal, index) => {
  const { panel, arrive } = open();
  arrive([OWNED_TAB, 1, 2]);
  expect(panel.preselect(id)).toBe(refusal);
  expect(panel.pages.index.value).toBe(index);
  // A change of page clears the selection, so this also shows that preselect selects after it has
  // moved.
  expect(panel.selection.value).toEqual(refusal ? null : { kind: 'gift', gift: gifts[1] });
});

test('the drawer follows the selection, and resets with the tab', () => {
  const { panel, arrive } = open();
  arrive([1, 2]);
  expect(panel.extra.value).toMatchObject({ kind: 'banner' });
  panel.selectGift(gifts[0]!);
  expect(panel.extra.value).toBeNull();
  panel.selectGift(gifts[1]!);
  expect(panel.extra.value).toEqual({ kind: 'tier', tier: GiftTier.third });
  panel.selectGift(gifts[2]!);
  // Level 42 belongs to no tier and falls back to the special one.
  expect(panel.extra.value).toEqual({ kind: 'tier', tier: GiftTier.special });
  panel.pages.goTo(1);
  expect(panel.selection.value).toBeNull();
});

test('a chosen item has the count that the bag has now', async () => {
  const { panel, bag } = open();
  const rose = { id: 7, name: '玫瑰', imageUrl: '', kind: 1 };
  const chosen = [];
  for (const count of [12, 5]) {
    bag.answer(wire.listPath, { [pageWire.items]: [{ ...rose, count }], [pageWire.next]: -1 });
    await panel.ownedItems!.pages.refresh();
    // Selected in the first round only. The controller keeps the id and looks the item up in the
    // list, so the second round yields a count of 5 without a new selection.
    if (count === 12) panel.selectOwnedItem(panel.ownedItems!.pages.state.value.items[0]!);
    chosen.push(panel.selection.value);
  }
  expect(chosen).toMatchObject([{ item: { count: 12 } }, { item: { count: 5 } }]);
});
