/*
 * Opens the real sheet in a browser on a fake gateway and a mocked wallet, and follows a gift from
 * the press to the promise that openQuickGiftSheet returns. The tests queue the outcome of
 * sendGift before pressing, then check where the error appears, whether the sheet stays open and
 * what the promise resolves to. They cover presses that must not count, refusals, a changed price,
 * a lost answer and a sheet closed too early.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PriceChangedError } from '#account/coins/price_changed.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { giftRequests } from '#account/wire.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { giftWire } from '#data/gifts/wire.ts';
import { RouteName } from '#data/route_name.ts';
import { Gateway } from '#net/gateway.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { FakeGateway, lostAnswer, refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { openQuickGiftSheet } from './quick_gift_sheet.tsx';

const giftJson = (id: number, name: string, price: number) => ({
  [giftWire.id]: id,
  [giftWire.name]: name,
  [giftWire.pictureUrl]: '',
  [giftWire.price]: price,
  [giftWire.priceKind]: 1,
});

function open(gateway: FakeGateway) {
  // Succeeds unless a test queues another outcome for the next call.
  const sendGift = vi.fn(async (_: object) => {});
  const push = vi.fn();
  const holders = releaseAfterTest(new HolderScope())
    .lend(Gateway, gateway)
    .lend(WalletStore, { sendGift } as never)
    .lend(Navigation, { push } as never);
  const layers = releaseAfterTest(new LayerStack());
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  // Opened only after the host is rendered. The promise is handed to the test unawaited, because
  // it stays pending as long as the sheet is open.
  const given = openQuickGiftSheet(layers, { receiverId: '7', reason: '', leastCoins: null });
  const send = page.getByRole('button', { name: '送出' });
  /** Presses the button once the person has seen the gifts. */
  const give = async () => {
    await expect.element(send).toBeEnabled();
    // An enabled button isn't enough: presses that come too soon after the gifts appear are
    // ignored.
    await delay(SEEN_MS);
    await send.click();
  };
  return { sendGift, push, layers, given, send, give };
}

test('a press in the moment in which the gifts appear gives none', async () => {
  const { sendGift, send, give } = open(
    new FakeGateway({ [giftRequests.quickPath]: [giftJson(1, '玫瑰', 1)] }),
  );
  // Looks once per frame, so that the click below falls into the first moment in which the button
  // is enabled.
  while (!send.query()?.matches(':enabled')) await new Promise(requestAnimationFrame);
  // A click on the element itself happens at once, without the checks the page's own click makes
  // first.
  (send.element() as HTMLElement).click();
  await give();
  expect(sendGift).toHaveBeenCalledOnce();
});

test('gives the selected gift once; offers coins when they are missing', async () => {
  const gateway = new FakeGateway({
    [giftRequests.quickPath]: [giftJson(1, '玫瑰', 1), giftJson(2, '廊灯', 52)],
  });
  const { sendGift, push, layers, given, send, give } = open(gateway);
  await page.getByRole('radio', { name: /廊灯/ }).click();

  // Holds for one call only, so the second attempt below succeeds.
  sendGift.mockRejectedValueOnce(refusal(24003, '余额不足'));
  await give();
  await expect.poll(() => layers.toasts.current.value?.text).toBe('余额不足');
  // The amount is the price of the chosen gift, 52, and not that of the first one, 1.
  expect(push.mock.calls).toEqual([[RouteName.topUp, { requiredAmount: 52 }]]);

  await expect.element(send).toBeEnabled();
  await new Promise((resolve) => setTimeout(resolve, 300)); // later than a double tap
  const button = send.element() as HTMLElement;
  // Two clicks in the same task leave no time for a render between them, so the second has to be
  // stopped by something other than a disabled button.
  button.click();
  button.click();
  expect(await given).toBe(true);
  // Two calls are right: the refused one and a single one for both clicks.
  expect(sendGift.mock.calls.map(([gift]) => gift)).toMatchObject(
    [1, 2].map(() => ({ item: { id: 2 }, count: 1, receiverIds: ['7'], combo: false })),
  );
});

test('a gift that has become dearer stays chosen, and shows its new price', async () => {
  const rose = giftJson(1, '玫瑰', 1);
  const gateway = new FakeGateway({ [giftRequests.quickPath]: [rose, giftJson(2, '廊灯', 52)] });
  const { sendGift, send, give } = open(gateway);
  const lantern = page.getByRole('radio', { name: /廊灯/ });
  await lantern.click();
  sendGift.mockRejectedValueOnce(new PriceChangedError(520));
  // The answer for the reload, which the changed price sets off. It also reverses the order, so
  // the lantern moves from index 1 to 0 and stays chosen only if the choice follows the id.
  gateway.answer(giftRequests.quickPath, [giftJson(2, '廊灯', 520), rose]);
  await give();
  await expect.element(page.getByRole('alert')).toMatchTextContent('价格变为 520，没有扣费');
  await expect.element(lantern).toMatchTextContent('520');
  await expect.element(lantern).toBeChecked();
  await expect.element(send).toBeEnabled();
});

test('closes when nobody knows whether the gift was given, so that no second tap gives another', async () => {
  const gateway = new FakeGateway({ [giftRequests.quickPath]: [giftJson(1, '玫瑰', 1)] });
  const { sendGift, layers, given, give } = open(gateway);
  // With a lost answer the gift may or may not have been given, so the sheet has to close instead
  // of allowing another try.
  sendGift.mockRejectedValueOnce(lostAnswer());
  await give();
  // False and not undefined, because a gift was attempted.
  expect(await given).toBe(false);
  expect(layers.toasts.current.value?.text).toBe('no answer came');
});

test('ends only when the gift has arrived, also when the person has closed the sheet meanwhile', async () => {
  const gateway = new FakeGateway({ [giftRequests.quickPath]: [giftJson(1, '玫瑰', 1)] });
  const { sendGift, layers, given, send, give } = open(gateway);
  // Is replaced by the resolver of the pending gift, so the test decides when the gift arrives.
  let arrive = () => {};
  sendGift.mockReturnValueOnce(
    new Promise((resolve) => {
      arrive = resolve;
    }),
  );
  await give();
  layers.top!.close();
  const ended = vi.fn();
  void given.then(ended);
  await expect.element(send).not.toBeInTheDocument();
  // The sheet is gone by now, but its gift is still on the way and holds the promise back.
  expect(ended).not.toHaveBeenCalled();
  arrive();
  // False although the gift arrived, since the sheet was closed before it could show that.
  expect(await given).toBe(false);
});

test('shows why the list or a gift failed; both can be retried', async () => {
  const gateway = new FakeGateway({ [giftRequests.quickPath]: refusal(500, '礼物还没有来') });
  const { sendGift, layers, send, give } = open(gateway);
  await expect.element(page.getByText('礼物还没有来')).toBeVisible();
  await expect.element(send).toBeDisabled();
  gateway.answer(giftRequests.quickPath, [giftJson(1, '玫瑰', 1)]);
  await page.getByRole('button', { name: '重新加载' }).click();

  // A plain error is no GatewayError, so it ends up in loadError and is shown in the sheet.
  sendGift.mockRejectedValueOnce(new Error('还没有连上'));
  await give();
  await expect.element(page.getByRole('alert')).toMatchTextContent('还没有连上');
  // The alert has already told the error; a toast would tell it twice.
  expect(layers.toasts.current.value).toBeUndefined();
  await expect.element(send).toBeEnabled();
});
