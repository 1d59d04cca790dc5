/*
 * Runs the gift panel sheet in a browser page, with the real controller, owned item list and layer
 * stack over fake stores and a fake gateway. `open` builds all of that, opens the sheet and hands
 * back the parts that a test steers or checks. The tests act through buttons and gestures or
 * directly on the panel. Their waits of DOUBLE_TAP_MS and SEEN_MS matter, since a tap that comes
 * too soon after a change is ignored.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ownedItemRequests as bagWire } from '#account/wire.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readConfigListBundle } from '#data/config_list_bundle.ts';
import type { CurrentUserProfile } from '#data/people/current_user_profile.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { pageWire } from '#net/request_page.ts';
import { TopUpOpener } from '#shared/coins/top_up.ts';
import { drag } from '#testing/drag.ts';
import { FakeGateway, lostAnswer, refusal } from '#testing/fake_gateway.ts';
import { newGift } from '#testing/gifts.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { OwnedItemList } from '../bag/owned_item_list.ts';
import { GiftPanelController } from './gift_panel_controller.ts';
import { GiftPanelSheet } from './gift_panel_sheet.tsx';

const rose = newGift();
/**
 * Three pieces, so that giving one leaves a count of 2 and the item stays selected.
 */
const lamp = { id: 1, name: '灯', imageUrl: '', kind: 1, count: 3 };
/**
 * Ids run from 100 to 129 and names from 礼物0 to 礼物29, so /^礼物4/ finds a single gift.
 */
const many = Array.from({ length: 30 }, (_, at) => newGift({ id: 100 + at, name: `礼物${at}` }));

async function open({
  preselectGiftId,
  loadedAtStart = true,
}: {
  preselectGiftId?: number;
  loadedAtStart?: boolean;
} = {}) {
  const banners = { entries: new ValueHolder([]), coins: new ValueHolder(null) };
  const giftTabs = [
    { code: 1, name: '热门' },
    { code: 2, name: '奢华' },
  ];
  const loaded = { ...readConfigListBundle({}), gifts: [rose, ...many], giftTabs };
  const catalogue = new ValueHolder(loadedAtStart ? loaded : null);
  const materials = {
    catalogue,
    failure: new ValueHolder(null),
    async refreshIfStale() {
      catalogue.value = loaded;
    },
  };
  const currentUser = { profile: new ValueHolder<CurrentUserProfile | null>(null) };
  const bag = new FakeGateway({ [bagWire.listPath]: { [pageWire.items]: [lamp], [pageWire.next]: -1 } });
  const ownedItems = releaseAfterTest(new OwnedItemList(bag));
  // This first load is the one call that the owned item test finds in `bag.calls` after a refusal.
  await ownedItems.pages.refresh();
  const panel = releaseAfterTest(
    new GiftPanelController({ catalogue: materials, currentUser, banners, ownedItems }),
  );
  const balance = new ValueHolder({ coins: 50, secondBalance: 0 });
  const openTopUp = vi.fn();
  const holders = releaseAfterTest(new HolderScope())
    .lend(BannerEntryStore, banners as never)
    .lend(MaterialCatalogStore, materials as never)
    .lend(TopUpOpener, { open: openTopUp })
    .lend(NtpTimeService, { currentServerTime: () => 0 } as never)
    .lend(WalletStore, { balance, spending: new ValueHolder(0), refreshIfStale: async () => {} } as never);
  const layers = releaseAfterTest(new LayerStack());
  const giveGift = vi.fn(async (_: object, _count: number) => {});
  const giveOwnedItem = vi.fn(async (_: object) => {});
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  // Each sheet gets the same panel, so the selection and an item on its way outlive a sheet, while
  // the state of its components starts anew. Resolves once the layer has entered.
  const openSheet = async () => {
    const sheet = layers.open('sheet', () => (
      <GiftPanelSheet
        panel={panel}
        recipient={{ giveGift, giveOwnedItem }}
        preselectGiftId={preselectGiftId}
      />
    ));
    await expect.poll(() => sheet.entered.value).toBe(true);
    return sheet;
  };
  const sheet = await openSheet();
  return {
    panel,
    bag,
    catalogue,
    // Closes the sheet that `open` made, so a test can use this once.
    async opensAnew() {
      sheet.close();
      await openSheet();
    },
    currentUser,
    giveGift,
    giveOwnedItem,
    openTopUp,
    toast: () => layers.toasts.current.value?.text,
  };
}
/**
 * A string has to match the whole accessible name: 赠送 is the button in the send bar, while 赠送 玫瑰
 * is the tile of the chosen rose.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });

test('a tap or a double tap selects a gift, every further tap gives one, however fast', async () => {
  const { giveGift } = await open();
  await button(/^玫瑰/).dblClick();
  expect(giveGift).not.toHaveBeenCalled();
  // Lets the double tap run out, so that the next tap is not taken for a part of it.
  await new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS));
  const chosen = button('赠送 玫瑰');
  // Direct clicks with no await in between: all three come before the first gift has settled, and
  // each must still give one.
  for (let tap = 0; tap < 3; tap++) (chosen.element() as HTMLElement).click();
  expect(giveGift.mock.calls).toEqual([1, 1, 1].map((count) => [rose, count]));
});

// The second value lists the expected calls of the top-up opener: one with 300 for the first code,
// none for the second. The message has to appear in both cases.
test.each([
  [24003, [[300]]],
  [16001, []],
])('a refusal with code %d shows a message, and offers coins when they are missing', async (code, asked) => {
  const { panel, giveGift, openTopUp, toast } = await open();
  panel.selectGift(rose);
  giveGift.mockRejectedValue(refusal(code, '送不出去'));
  await page.getByRole('radio', { name: /^10 / }).click();
  await button('赠送').click();
  await expect.poll(toast).toBe('送不出去');
  expect(openTopUp.mock.calls).toEqual(asked);
});

test('an owned item is recounted after a lost answer, before it can be given again', async () => {
  const { panel, bag, giveOwnedItem, toast } = await open();
  const item = panel.ownedItems!.pages.state.value.items[0]!;
  // The order of the cases counts, since `bag.calls` adds up over the loop. After the refusal
  // there is only the load from `open`, and the item stays selected; after the lost answer a
  // second load has run and the selection is gone.
  for (const [failure, left, loads] of [
    [refusal(400, '送不出去'), { kind: 'owned', item }, 1],
    [lostAnswer(), null, 2],
  ] as const) {
    panel.selectOwnedItem(item);
    giveOwnedItem.mockRejectedValueOnce(failure);
    await button('赠送').click();
    await expect.poll(toast).toBe(failure.message);
    expect([panel.selection.value, bag.calls.length]).toEqual([left, loads]);
    await delay(SEEN_MS);
  }
});

test('an owned item on its way does not go out again from a panel opened anew', async () => {
  const { panel, giveOwnedItem, opensAnew } = await open();
  const item = panel.ownedItems!.pages.state.value.items[0]!;
  let arrive = () => {};
  // The executor runs at once, so `arrive` is already the resolver when the button is tapped.
  giveOwnedItem.mockReturnValueOnce(
    new Promise((resolve) => {
      arrive = resolve;
    }),
  );
  panel.selectOwnedItem(item);
  await button('赠送').click();
  await opensAnew();
  // The new sheet learns of the item on its way from `panel.givesOwned`, which disables its
  // button.
  await expect.element(button('赠送')).toBeDisabled();
  arrive();
  await expect.element(button('赠送')).toBeEnabled();
  expect(panel.selection.value).toEqual({ kind: 'owned', item: { ...item, count: 2 } });
  expect(giveOwnedItem).toHaveBeenCalledOnce();
});

test('the panel loads the gifts if that failed at the start', async () => {
  await open({ loadedAtStart: false });
  await expect.element(button(/^玫瑰/)).toBeVisible();
});

test('gifts that load again stay where they are; the chosen one stays chosen, with its new price', async () => {
  const { catalogue, giveGift, opensAnew } = await open();
  await button(/^礼物4/).click();
  // Name and position of the tabs and gift tiles. Without an aria-label the name comes from
  // `.name` if there is one, because the full text of a tile holds the price too, which changes
  // here.
  const shown = () =>
    [page.getByRole('tab'), page.getByRole('button', { name: /玫瑰|礼物|新礼/ })].flatMap((all) =>
      all.elements().map((element) => {
        const { x, y } = element.getBoundingClientRect();
        return [
          element.ariaLabel ?? element.querySelector('.name')?.textContent ?? element.textContent,
          x,
          y,
        ];
      }),
    );
  await expect.element(button('赠送 礼物4')).toBeVisible();
  const before = shown();
  const dearer = { ...many[4]!, price: 880 };
  const { gifts: _, giftTabs, ...others } = catalogue.value!;
  // Leaves out the rose, puts a new gift and the chosen one first and reverses 礼物5 to 礼物29, so a
  // tile that followed the new order would move.
  const gifts = [
    newGift({ id: 900, name: '新礼物' }),
    dearer,
    ...many.slice(5).reverse(),
    ...many.slice(0, 4),
  ];
  catalogue.value = { ...others, gifts, giftTabs: [{ code: 3, name: '中秋' }, ...giftTabs] };
  // The new price proves that the reload has been rendered; positions compared earlier could still
  // be the old ones.
  await expect.element(button('赠送 礼物4')).toMatchTextContent('880');
  expect(shown().filter(([name]) => name !== '中秋' && name !== '新礼物')).toEqual(before);
  await button('赠送').click();
  expect(giveGift).not.toHaveBeenCalled(); // this tap was meant for the earlier price
  await delay(SEEN_MS);
  await button('赠送').click();
  expect(giveGift).toHaveBeenCalledWith(dearer, 1);

  // Places are kept for one opening of the sheet: a new sheet takes the tabs in the order of the
  // catalogue.
  await opensAnew();
  await expect.element(page.getByRole('tab').first()).toMatchTextContent('中秋');
});

test('a swipe across the gifts turns to the next tab', async () => {
  await open();
  await expect.element(button(/^玫瑰/)).toBeVisible();
  const { top } = button(/^玫瑰/).element().getBoundingClientRect();
  await (await drag({ x: 350, y: top + 50 }, { x: 80, y: top + 50 })).lift();
  await expect.element(page.getByRole('tab', { name: '奢华' })).toHaveAttribute('aria-selected', 'true');
});

test('a gift in the second row is chosen without moving the grid', async () => {
  await open();
  const chosen = button(/^礼物4/);
  const { top } = chosen.element().getBoundingClientRect();
  await chosen.click();
  await new Promise((resolve) => setTimeout(resolve, 300)); // a scroll would have begun
  expect(button('赠送 礼物4').element().getBoundingClientRect().top).toBe(top);
});

test('the preselected gift is scrolled into view', async () => {
  // Id 129 is 礼物29, the last of the 31 gifts.
  await open({ preselectGiftId: 129 });
  await expect.element(button('赠送 礼物29')).toBeInViewport({ ratio: 1 });
});

test('taps that were meant for what lay there before do not choose a larger count', async () => {
  const { panel } = await open();
  panel.selectGift(rose);
  const count = page.getByRole('radio', { name: /^520 / });
  await expect.element(count).toBeVisible();
  // The chip is gone when the first tap comes, so its position is noted now and the taps go to a
  // point, not to an element.
  const { x, y } = count.element().getBoundingClientRect();
  panel.clearSelection();
  await expect.element(count).not.toBeInTheDocument();
  const tap = () => page.elementLocator(document.body).click({ position: { x: x + 10, y: y + 10 } });
  await tap();
  panel.selectGift(rose);
  // After this time the second tap is no longer part of a double tap; it has to be ignored because
  // the count has only just appeared.
  await new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS));
  await tap();
  await expect.element(page.getByRole('radio', { name: /^1 / })).toBeChecked();
});

test("the chosen count stays when the person's profile reloads, but not for the next gift", async () => {
  const { panel, currentUser, giveGift } = await open();
  // Each call makes new option objects, as a reload would. The count of 10 survives because the
  // send bar remembers the number, not the object.
  const arrive = () => {
    const giftCounts = [1, 10].map((count) => ({ count, label: '' }));
    currentUser.profile.value = { giftCounts } as unknown as CurrentUserProfile;
  };
  arrive();
  panel.selectGift(rose);
  await page.getByRole('radio', { name: /^10 / }).click();
  arrive();
  await button('赠送').click();
  expect(giveGift).toHaveBeenCalledWith(rose, 10);

  panel.clearSelection();
  // The bar has to render without a gift, since that is when it forgets the 10. Selecting the next
  // gift straight away could skip that render.
  await expect.element(button('赠送')).not.toBeInTheDocument();
  panel.selectGift(many[0]!);
  await delay(SEEN_MS);
  await button('赠送').click();
  expect(giveGift).toHaveBeenLastCalledWith(many[0], 1);
});
