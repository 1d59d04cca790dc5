import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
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

const flag = newGift({ tab: CONTEST_TAB, name: '助威星' });

test.each([
  ['the first half', 1, { phase: 'first', ticker: null }],
  ['the second half', 2, { phase: 'second', ticker: null }],
  ['a challenge', 1, { phase: 'none', ticker: {} }],
])('in %s a gift is asked about %d times', async (_, questions, { phase, ticker }) => {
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
  const holders = releaseAfterTest(new HolderScope())
    .lend(GiftPanelController, panel as never)
    .lend(MaterialCatalogStore, {} as never)
    .lend(RoomGifts, { giveGift } as never)
    .lend(RoomSessionController, { phase: new ValueHolder({ name: phase }) } as never)
    .lend(RoomChallenge, { ticker: new ValueHolder(ticker) } as never)
    .lend(WalletStore, wallet as never);
  const layers = releaseAfterTest(new LayerStack());
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers}>
        <ContestGiftSheet height={400} />
      </LayerHost>
    </HolderProvider>,
  );
  expect(page.getByText('玫瑰').query()).toBeNull();
  const giving = page.getByRole('button', { name: '赠送 助威星' });
  await giving.click();
  await page.getByRole('button', { name: '取消' }).click();
  await expect.poll(() => page.getByRole('dialog').query()).toBeNull();
  await giving.click();
  for (let question = 1; question <= questions; question++) {
    expect(giveGift).not.toHaveBeenCalled();
    await page.getByRole('button', { name: '确定' }).last().click();
    await new Promise((resolve) => setTimeout(resolve, SEEN_MS)); // a sooner click would be meant for this question
  }
  await expect.poll(() => giveGift).toHaveBeenCalledExactlyOnceWith(flag, 1, 'call_panel');
  // The usual panel would offer the gift without a question.
  expect(panel.clearSelection).not.toHaveBeenCalled();
  clear();
  expect(panel.clearSelection).toHaveBeenCalled();
});
