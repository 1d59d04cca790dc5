/*
 * Opens the gift sheet in a real layer stack and drives it by clicks, to check two rules: how many
 * questions come before a gift is given, and when the sheet closes by itself. The helper lends the
 * controllers as plain objects around real signals, and returns those that the tests change or
 * inspect. A test can thus end the contest or the challenge while a question is open.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { GiftPanelController } from '#gifts/panel/gift_panel_controller.ts';
import { CONTEST_TAB } from '#gifts/panel/gift_rules.ts';
import { newGift } from '#testing/gifts.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { clear, render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { RoomChallenge } from '../challenge/room_challenge.ts';
import { RoomGifts } from '../gifts/room_gifts.ts';
import { ContestGiftSheet } from './contest_gift_sheet.tsx';
import { RoomSessionController } from './room_session_controller.ts';
import { giftTexts as texts } from './texts.ts';

/**
 * The one gift of the two in the panel that passes the sheet's filter by tab. The other is there
 * to show that the rest is left out.
 */
const flag = newGift({ tab: CONTEST_TAB, name: '助威星' });

/** Opens the sheet over a room with a contest in this phase, or with a challenge. */
function open(phase: string, ticker: object | null) {
  const giveGift = vi.fn(async (..._: unknown[]) => {});
  const panel = {
    gifts: new ValueHolder([newGift({ id: 2 }), flag]),
    selection: new ValueHolder({ kind: 'gift', gift: flag }),
    clearSelection: vi.fn(),
  };
  const wallet = {
    balance: new ValueHolder(null),
    spending: new ValueHolder(0),
    refreshIfStale: async () => {},
  };
  // `shown` follows the phase: with 'none' it is false, and the sheet then needs a ticker to stay
  // open. That is why the challenge case passes an empty object, which is truthy and not null.
  const contest = { phase: new ValueHolder({ name: phase }), shown: new ValueHolder(phase !== 'none') };
  const challenge = { ticker: new ValueHolder(ticker) };
  const holders = releaseAfterTest(new HolderScope())
    .lend(GiftPanelController, panel as never)
    .lend(MaterialCatalogStore, {} as never)
    .lend(RoomGifts, { giveGift } as never)
    .lend(RoomSessionController, contest as never)
    .lend(RoomChallenge, challenge as never)
    .lend(WalletStore, wallet as never);
  const layers = releaseAfterTest(new LayerStack());
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <span />
      </LayerHost>
    </HolderProvider>,
  );
  void layers.showModalRoute(() => <ContestGiftSheet height={400} />, { label: texts.title });
  return { giveGift, panel, contest, challenge, layers };
}

const giving = page.getByRole('button', { name: '赠送 助威星' });
const cancel = page.getByRole('button', { name: '取消' });

// The gift counts in phase 'first' or while there is a ticker, and then one question is enough. In
// 'second' without a ticker a second one follows.
test.each([
  ['the first half', 1, { phase: 'first', ticker: null }],
  ['the second half', 2, { phase: 'second', ticker: null }],
  ['a challenge', 1, { phase: 'none', ticker: {} }],
])('in %s a gift is asked about %d times', async (_, questions, { phase, ticker }) => {
  const { giveGift, panel } = open(phase, ticker);
  await giving.click();
  expect(page.getByText('玫瑰').query()).toBeNull();
  await cancel.click();
  // The click on the gift must wait until the refused question is gone, or it could land on that
  // dialog instead of the sheet.
  await expect.poll(() => cancel.query()).toBeNull();
  await giving.click();
  // For two questions, the gift must still be ungiven before the first answer and before the
  // second. `last` picks the later button in case the previous question is still in the page.
  for (let question = 1; question <= questions; question++) {
    expect(giveGift).not.toHaveBeenCalled();
    await page.getByRole('button', { name: '确定' }).last().click();
    await delay(SEEN_MS); // a sooner click would be meant for this question
  }
  // Exactly one call also proves that the question refused at the start gave nothing.
  await expect.poll(() => giveGift).toHaveBeenCalledExactlyOnceWith(flag, 1, 'call_panel');
  // The usual panel would offer the gift without a question.
  expect(panel.clearSelection).not.toHaveBeenCalled();
  // Unmounting runs the cleanup of the sheet's effect, where the selection is cleared.
  clear();
  expect(panel.clearSelection).toHaveBeenCalled();
});

// A depth of 2 is the sheet with a question over it, 1 is the sheet alone, and 0 means that both
// are gone. The contest ends first, but the ticker keeps the sheet open, so the first refusal
// leads to 1.
test('the sheet makes way for the result, once a question about a gift is answered', async () => {
  const { contest, challenge, layers } = open('first', {});
  await giving.click();
  contest.shown.value = false;
  await cancel.click();
  await expect.poll(() => layers.depth.peek()).toBe(1);
  await giving.click();
  challenge.ticker.value = null;
  // Nothing should happen here, so the test waits for a fixed time: a poll for 2 would succeed at
  // once, before the sheet had a chance to close.
  await delay(100);
  expect(layers.depth.peek()).toBe(2);
  await cancel.click();
  await expect.poll(() => layers.depth.peek()).toBe(0);
});
