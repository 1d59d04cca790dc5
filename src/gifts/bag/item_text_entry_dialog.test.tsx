/*
 * Runs the name card dialog in a real layer stack against a fake gateway, through an empty name, a
 * refused name and an accepted one. The same dialog stays open across the first two attempts. The
 * mocks of the panel and account show whether a card was taken or a name changed.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AccountStateStore } from '#account/account_state_store.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { ownedItemRequests as wire } from '#account/wire.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { NAME_CARD, type OwnedItem } from '#data/gifts/owned_item.ts';
import { Gateway } from '#net/gateway.ts';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { newWallet } from '#testing/wallet.ts';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { texts } from '../texts.ts';
import { ItemTextEntryDialog } from './item_text_entry_dialog.tsx';

test('a name card is used up only when the service accepts the name', async () => {
  const gateway = new FakeGateway({ [wire.usePath]: refusal(400, '名字已有人用') });
  const panel = { recountOwned: vi.fn(), takeOwned: vi.fn() };
  // Holds just the members this flow needs, which is why it is cast when lent.
  const account = {
    userId: '7',
    accountRecord: { peek: () => null },
    refreshCurrentUser: async () => {},
    change: vi.fn(),
  };
  const holders = releaseAfterTest(new HolderScope())
    .lend(Gateway, gateway)
    .lend(AccountStateStore, account as never)
    .lend(WalletStore, newWallet());
  const layers = releaseAfterTest(new LayerStack());
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  const card = { id: 5, kind: NAME_CARD, count: 1 } as unknown as OwnedItem;
  layers.open('dialog', () => <ItemTextEntryDialog item={card} panel={panel} />);
  const toast = () => layers.toasts.current.value?.text;
  // Waits after the click so that the next press is not swallowed as a double tap.
  const useIt = async () => {
    await page.getByRole('button', { name: texts.useIt }).click();
    await new Promise((resolve) => setTimeout(resolve, DOUBLE_TAP_MS));
  };
  await useIt();
  // An empty name is turned down before any request is sent.
  expect([toast(), gateway.calls]).toEqual(['还没有写昵称', []]);
  await page.getByRole('textbox').fill('灯下');
  await useIt();
  await expect.poll(toast).toBe('名字已有人用');
  const { takeOwned, recountOwned } = panel;
  // Joins the calls of all three mocks, so one empty array proves that none was called. A clear
  // refusal needs no recount either.
  expect([takeOwned, recountOwned, account.change].flatMap(({ mock }) => mock.calls)).toEqual([]);

  gateway.answer(wire.usePath, null);
  await useIt();
  await expect.poll(toast).toBe(texts.nameChanged);
  expect(panel.takeOwned).toHaveBeenCalledExactlyOnceWith(card, 1);
  // Closing comes after the toast, so it is polled for.
  await expect.poll(() => layers.top?.kind).not.toBe('dialog');
});
