/*
 * Tests `WalletStore` against a fake gateway and session: how it follows the balance, ends
 * purchases, sends gifts and combos, and takes a payment no more than once. Most tests start from
 * `openWallet`, which returns after the first balance of 100 coins has loaded; gift tests build on
 * it with `openGiftWallet`. A test then changes the gateway's answers, moves fake time or switches
 * the session, and checks the requests, the telemetry records and the wallet's signals.
 * `testPayment` scripts a payment's answers and logs its steps, so that the order of asking and
 * paying can be compared.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { fillText } from '#core/text_table.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { PriceKind, readContentItem } from '#data/gifts/content_item.ts';
import { giftWire } from '#data/gifts/wire.ts';
import { catalogueWire } from '#data/wire.ts';
import type { LifecycleState } from '#platform/platform.ts';
import { FakeGateway, lostAnswer, refusal, unreachable } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { fakeHeldLocks } from '#testing/fake_window_locks.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { MaterialCatalogStore } from '../material_catalog_store.ts';
import { texts } from '../texts.ts';
import { accountRequests, giftRequests, walletWire as wire } from '../wire.ts';
import { type GiftSendRequest, GiftSendScene, WalletStore } from './wallet_store.ts';

const products = [
  { priceCents: 600, coins: 60 },
  { priceCents: 3000, coins: 300 },
];
const balance = (coins: number) => ({ coins, secondBalance: 5 });

// Runs after a failed test too, so its fake clock does not reach the next test.
afterEach(() => vi.useRealTimers());

async function openWallet(holdWindowLock?: ReturnType<typeof fakeHeldLocks>) {
  const gateway = new FakeGateway({ [wire.balancePath]: balance(100), [wire.productsPath]: { products } });
  const session = new FakeSession('u1');
  const telemetry = new RecordedTelemetry();
  const lifecycle = { state: new ValueHolder<LifecycleState>('resumed') };
  // No catalogue is given, so gifts sent through this wallet skip the check for a risen price.
  const wallet = new WalletStore(session, gateway, telemetry, { lifecycle, holdWindowLock });
  // The first balance has to be in before a test changes it: growth is measured from the last
  // known coins, and without them a change counts as zero.
  await vi.waitFor(() => expect(wallet.balance.value).toEqual(balance(100)));
  await wallet.products.refresh();
  const changeTo = async (coins: number) => {
    gateway.answer(wire.balancePath, balance(coins));
    await wallet.reloadAndNotify();
  };
  return { gateway, session, telemetry, lifecycle, wallet, changeTo };
}

test('a purchase ends when exactly its coins arrive, even after another one has begun', async () => {
  const { telemetry, wallet, changeTo } = await openWallet();
  // The balance grows by 300 here, the coins of a product, but no purchase has begun, so nothing
  // may be recorded.
  await changeTo(400);
  expect(telemetry.records).toEqual([]);
  const { key } = wallet.beginPurchase(products[1]!, 'card');
  wallet.beginPurchase(products[0]!, 'card');
  // Drops the two start records, so that only the end is compared below.
  telemetry.take();
  // The steps are +10, -20, +300 and +300. The first fits no purchase, the second sets `hasSpent`,
  // the third ends the run for 300 coins, and the fourth finds that run already removed. The run
  // for 60 coins stays open throughout.
  await changeTo(410);
  await changeTo(390);
  await changeTo(690);
  await changeTo(990);
  const run = { event: 'purchase', run_key: key, payment: 30, currency: 'CNY', coins: 300 };
  expect(telemetry.records).toEqual([{ ...run, payment_method: 'card', stage: 'end', result: 'success' }]);
  expect(wallet.hasSpent.value).toBe(true);
  wallet.release();
});

test('reloads the balance when the person returns to the application: they may have paid', async () => {
  const { gateway, lifecycle, wallet } = await openWallet();
  const leaveAndReturn = () => {
    for (const state of ['inactive', 'paused', 'resumed'] as const) lifecycle.state.value = state;
  };
  // The one request is the load at the start: without a running purchase, a return asks for
  // nothing.
  leaveAndReturn();
  expect(gateway.callsOf(wire.balancePath), 'nothing was to be paid').toHaveLength(1);
  // Has to come before the return, because the second reload is set on a timer that the test then
  // moves by hand.
  vi.useFakeTimers();
  wallet.beginPurchase(products[0]!, 'card');
  leaveAndReturn();
  await vi.advanceTimersByTimeAsync(0);
  expect(gateway.callsOf(wire.balancePath)).toHaveLength(2);
  // The reload at the return still saw 100 coins, so the purchase is still running and a second
  // reload follows after 5000 ms.
  gateway.answer(wire.balancePath, balance(160)); // the payment arrives later than the person returns
  await vi.advanceTimersByTimeAsync(5000);
  expect(wallet.balance.value).toEqual(balance(160));
  wallet.release();
});

test('a failed load keeps the balance, a sign-out clears it', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { gateway, session, telemetry, wallet, changeTo } = await openWallet();
  gateway.answer(wire.balancePath, unreachable()).answer(wire.productsPath, unreachable());
  await Promise.all([wallet.reloadAndNotify(), wallet.products.refresh()]);
  expect([wallet.balance.value, wallet.products.state.value.items]).toEqual([balance(100), products]);
  // Only the failed balance load warns; the failed product load leaves its old items without a
  // warning.
  expect(warn).toHaveBeenCalledOnce();

  wallet.beginPurchase(products[0]!, 'card');
  await changeTo(50);
  session.signOut();
  const { items } = wallet.products.state.value;
  expect([wallet.balance.value, items, wallet.hasSpent.value]).toEqual([null, [], false]);
  session.signIn('u2');
  await vi.waitFor(() => expect(wallet.balance.value).toEqual(balance(50)));
  // From 50 to 110 is a growth of 60, exactly the coins of the purchase begun before the sign-out.
  // As the sign-out has cleared the purchases, the run must not end with another person's coins.
  await changeTo(110);
  expect(telemetry.records.map(({ stage }) => stage)).toEqual(['start']);
  wallet.release();
});

test('products that arrive after a sign-out are dropped', async () => {
  const { gateway, session, wallet } = await openWallet();
  // Keeps the answer back, so that the sign-out falls between the request and its answer.
  const held = gateway.hold(wire.productsPath);
  const loading = wallet.products.refresh();
  session.signOut();
  held.release();
  await loading;
  expect(wallet.products.state.value.items).toEqual([]);
  wallet.release();
});

/**
 * With the defaults a gift costs 5 coins and is given twice, so each one counts as 10 coins.
 * `change` replaces fields of the request, while `price` belongs to the item.
 */
const gift = (id: number, change: Partial<GiftSendRequest> = {}, price = 5): GiftSendRequest => ({
  scene: GiftSendScene.room,
  item: readContentItem({
    [giftWire.id]: id,
    [giftWire.name]: '玫瑰',
    [giftWire.pictureUrl]: 'https://a.example/rose.png',
    [giftWire.price]: price,
    [giftWire.priceKind]: PriceKind.coins.code,
  }),
  count: 2,
  receiverIds: ['7'],
  combo: true,
  roomId: '9001',
  ...change,
});

async function openGiftWallet() {
  const opened = await openWallet();
  vi.useFakeTimers();
  const { gateway, wallet } = opened;
  gateway.answer(giftRequests.sendPath, null).answer(giftRequests.comboEndPath, null);
  // `ended` and `toldEnds` watch different moments: `toldEnds` lists the requests that report a
  // combo's end, `ended` the callbacks that run once such a request has succeeded.
  const ended: number[] = [];
  const give = (...[id, ...more]: Parameters<typeof gift>) =>
    wallet.sendGift(gift(id, ...more), 'panel', () => ended.push(id));
  const toldEnds = () => gateway.paramsOf(giftRequests.comboEndPath).map((told) => told[giftRequests.giftId]);
  return { ...opened, give, ended, toldEnds };
}

test('a gift is sent once and reported, and the balance reloads if it costs something', async () => {
  const { gateway, telemetry, wallet, give } = await openGiftWallet();
  const loads = () => gateway.callsOf(wire.balancePath).length;
  const before = loads();
  // A free gift cannot change the balance, so it causes no reload.
  await give(3, { combo: false }, 0);
  expect(loads()).toBe(before);
  await give(4, { combo: false });
  expect(loads()).toBe(before + 1);
  expect(gateway.callsOf(giftRequests.sendPath)[1]).toMatchObject({
    params: { scene: 0, giftId: 4, count: 2, receiverIds: '7', combo: false, roomId: '9001' },
  });
  // A repeated request could give, and charge for, the same gift twice.
  expect(gateway.callsOf(giftRequests.sendPath)[1]?.repeatable).toBeFalsy();
  // Leaves out the two records of the free gift.
  expect(telemetry.take().slice(2)).toMatchObject([
    { stage: 'start', gift_id: 4, gift_price: 5, gift_count: 2 },
    { stage: 'end', result: 'success' },
  ]);
  gateway.answer(giftRequests.sendPath, refusal(16002, '余额不足'));
  await expect(give(5)).rejects.toThrow('余额不足');
  expect(loads()).toBe(before + 2); // the balance on screen was too high
  expect(telemetry.take()).toMatchObject([{ stage: 'start' }, { stage: 'end', result: 'failure' }]);
  // Without a receiver the call fails before a run opens, so telemetry stays empty.
  await expect(give(6, { receiverIds: [] })).rejects.toThrow();
  expect(telemetry.records).toEqual([]);
  wallet.release();
});

test('a gift is not given for more than the price seen; only outdated prices are asked for', async () => {
  vi.useFakeTimers();
  const session = new FakeSession('u1');
  const gateway = new FakeGateway({ [wire.balancePath]: balance(900), [giftRequests.sendPath]: null });
  // Sets what the next catalogue request will answer; prices that are already loaded stay as they
  // are.
  const costs = (price: number) => {
    const { item } = gift(4, {}, price);
    const json = { ...item, [giftWire.priceKind]: PriceKind.coins.code };
    gateway.answer(accountRequests.cataloguePath, { [catalogueWire.gifts]: [json] });
  };
  costs(5);
  const catalogue = releaseAfterTest(new MaterialCatalogStore(session, gateway));
  const wallet = releaseAfterTest(new WalletStore(session, gateway, new RecordedTelemetry(), { catalogue }));
  await vi.advanceTimersByTimeAsync(0);
  // Turns a refusal into its message, so a gift that was sent gives undefined and a refused one
  // gives text to compare.
  const give = (price: number) =>
    wallet.sendGift(gift(4, { combo: false }, price), 'panel').catch(({ message }) => message);
  const requests = () =>
    [accountRequests.cataloguePath, giftRequests.sendPath].map((path) => gateway.callsOf(path).length);
  await give(5);
  expect(requests()).toEqual([1, 1]);

  vi.advanceTimersByTime(5 * 60_000);
  costs(50);
  const refused = fillText(texts.priceChanged, { price: 50 });
  // Both gifts find the prices outdated at the same time, yet share one catalogue request: the
  // count goes from 1 to 2, and neither gift is sent.
  expect(await Promise.all([give(5), give(5)])).toEqual([refused, refused]);
  await give(50);
  expect(requests()).toEqual([2, 2]);
  expect(await give(5), 'seen before the prices were loaded').toBe(refused);
  costs(60);
  await give(60);
  // Since the last count, the refused gift at 5 and the accepted one at 60 have led to two
  // catalogue requests together, but only one gift was sent.
  expect(requests(), 'seen in a newer list').toEqual([4, 3]);

  costs(70);
  // Two gifts at 60 take 120 coins, which is just what `spending` holds while the balance reloads.
  // The fall is explained, so the catalogue is not marked as stale, though its price is 70 by now.
  gateway.answer(wire.balancePath, balance(900 - 2 * 60));
  await give(60);
  await vi.advanceTimersByTimeAsync(0);
  expect(requests(), 'the balance has fallen by the price seen').toEqual([4, 4]);
  // This time the balance falls by 140 while only 120 are being spent. The difference marks the
  // catalogue as stale, so the next gift asks again, finds 70 and is refused.
  gateway.answer(wire.balancePath, balance(900 - 2 * 60 - 2 * 70));
  await give(60);
  await vi.advanceTimersByTimeAsync(0);
  expect(await give(60), 'the gift before has cost more than the price seen').toBe(
    fillText(texts.priceChanged, { price: 70 }),
  );
  expect(requests()).toEqual([5, 5]);

  vi.advanceTimersByTime(5 * 60_000);
  gateway.hold(accountRequests.cataloguePath);
  // The timeout has already run out and the held answer is never released, so no new price comes.
  // The gift is sent all the same: a slow catalogue must not block it.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValueOnce(AbortSignal.abort());
  await give(70);
  expect(requests(), 'the prices take too long').toEqual([6, 6]);
});

test('a combo ends with the next gift or after a pause, but not with a failed gift', async () => {
  const { gateway, wallet, give, ended, toldEnds } = await openGiftWallet();
  await give(1);
  await vi.advanceTimersByTimeAsync(700);
  // Comes 700 ms after the first gift, within the 800 ms of its combo. A gift that was sent closes
  // the combo before it and opens its own, so combo 1 ends now.
  await give(2);
  await vi.advanceTimersByTimeAsync(0);
  expect([toldEnds(), ended]).toEqual([[1], [1]]);
  gateway.answer(giftRequests.sendPath, unreachable());
  // A failed send leaves `sendGift` before it touches the combo, so the pause after gift 2 is
  // neither cut short nor started anew: it ends after 799 + 1 ms.
  await give(3).catch(() => {});
  await vi.advanceTimersByTimeAsync(799);
  expect(ended).toEqual([1]);
  await vi.advanceTimersByTimeAsync(1);
  expect([toldEnds(), ended]).toEqual([
    [1, 2],
    [1, 2],
  ]);
  wallet.release();
});

test('the coins for a gift count as being spent until the balance shows it', async () => {
  const { gateway, wallet, give } = await openGiftWallet();
  const [sent, loaded] = [giftRequests.sendPath, wire.balancePath].map((path) => gateway.hold(path));
  const given = Promise.all([give(4), give(4)]);
  // Read without waiting: the coins are added before the first await of `sendGift`. Two gifts of 2
  // × 5 coins make 20.
  expect(wallet.spending.value).toBe(20);
  sent!.release();
  await given;
  // The gifts are sent, but the balance is still held back. Dropping to 0 now would show the coins
  // as available again until the reload.
  expect(wallet.spending.value).toBe(20);
  loaded!.release();
  await expect.poll(() => wallet.spending.value).toBe(0);
  wallet.release();
});

test('only gifts in a room form combos, which end at sign-out', async () => {
  const { session, wallet, give, ended, toldEnds } = await openGiftWallet();
  await give(4);
  // Forms no combo of its own but still ends the one of gift 4, which is why only 4 is in the list
  // below.
  await give(5, { combo: false });
  await give(6, { scene: GiftSendScene.person });
  await vi.advanceTimersByTimeAsync(1000);
  expect(ended).toEqual([4]);
  await give(7);
  // Sign-out drops the combo of gift 7 together with its timer and does not report its end.
  session.signOut();
  await vi.advanceTimersByTimeAsync(1000);
  expect([toldEnds(), vi.getTimerCount()]).toEqual([[4], 0]);
  wallet.release();
});

test('a balance older than five minutes is reloaded', async () => {
  // Set before the wallet opens, so that the age of the first balance is counted by the fake
  // clock.
  vi.useFakeTimers();
  const { gateway, wallet } = await openWallet();
  const loads = () => gateway.callsOf(wire.balancePath).length;
  const before = loads();
  vi.advanceTimersByTime(4 * 60_000);
  await wallet.refreshIfStale();
  expect(loads()).toBe(before);
  // Four minutes plus one reach the limit of five, at which the balance no longer counts as fresh.
  vi.advanceTimersByTime(60_000);
  await wallet.refreshIfStale();
  expect(loads()).toBe(before + 1);
  wallet.release();
});

test("the age of another person's balance does not count", async () => {
  vi.useFakeTimers();
  const { gateway, session, wallet } = await openWallet();
  // The load for `u2` fails, so the latest successful load is the one of `u1`. It is only a minute
  // old, and `u2` would be left without a balance if its age counted.
  gateway.answer(wire.balancePath, unreachable());
  session.signOut();
  session.signIn('u2');
  await vi.advanceTimersByTimeAsync(60_000);
  gateway.answer(wire.balancePath, balance(7));
  await wallet.refreshIfStale();
  expect(wallet.balance.value).toEqual(balance(7));
  wallet.release();
});

// Each row gives a name, the answers to the tries to pay, the answers to the questions for the
// price, the outcome and the expected steps. The outcome is true if this payment was needed, false
// if the thing was already unlocked, or else the error's message. A second `ask` after `pay`
// checks whether a failed payment went through after all; it is left out when the request was
// never sent.
test.each([
  ['taken', [null], [5], true, ['ask', 'pay']],
  ['already paid', [], ['paid'], false, ['ask']],
  ['not the one shown', [], [50], fillText(texts.priceChanged, { price: 50 }), ['ask']],
  ['no longer offered', [], [null], texts.offerGone, ['ask']],
  ['unknown', [], [unreachable()], 'nothing answered', ['ask']],
  ['refused', [refusal(16002)], [5, 5], 'refused', ['ask', 'pay', 'ask']],
  ['refused, as an earlier payment arrived late', [refusal(16002)], [5, 'paid'], true, ['ask', 'pay', 'ask']],
  ['never sent', [unreachable()], [5], 'nothing answered', ['ask', 'pay']],
  ['taken, but the answer is lost', [lostAnswer()], [5, 'paid'], true, ['ask', 'pay', 'ask']],
  ['not taken, and the answer is lost', [lostAnswer()], [5, 5], 'no answer came', ['ask', 'pay', 'ask']],
] as const)('a price is %s', async (_, payments, prices, outcome, steps) => {
  const { gateway, wallet } = await openWallet();
  const { payment, done } = testPayment(payments, prices);
  expect(await wallet.payOnce(payment).catch(({ message }) => message)).toBe(outcome);
  expect(done).toEqual(steps);
  // One request comes from opening the wallet, the other from the end of `payOnce`, which reloads
  // after errors too.
  expect(gateway.callsOf(wire.balancePath), 'the balance is asked for after every outcome').toHaveLength(2);
  wallet.release();
});

test('does not pay again before it knows whether the first payment succeeded', async () => {
  const { wallet } = await openWallet();
  // The first call pays, loses the answer and cannot learn the price afterwards, so it fails. The
  // second fails at its question and must not pay. The third hears `paid` and resolves to false,
  // with a single `pay` in the whole list.
  const { payment, done } = testPayment([lostAnswer()], [5, unreachable(), unreachable(), 'paid']);
  await expect(wallet.payOnce(payment)).rejects.toThrow('no answer came');
  await expect(wallet.payOnce(payment)).rejects.toThrow('nothing answered');
  expect(await wallet.payOnce(payment)).toBe(false);
  expect(done).toEqual(['ask', 'pay', 'ask', 'ask', 'ask']);
  wallet.release();
});

test('nobody pays who left or signed out before the price was known', async () => {
  const { session, wallet } = await openWallet();
  const { payment, done } = testPayment([], [5, 5]);
  const view = new AbortController();
  const left = wallet.payOnce({ ...payment, signal: view.signal });
  view.abort();
  await expect(left).rejects.toThrow();
  const paid = wallet.payOnce(payment);
  // The payment holds the signal of the session it began in. Though `u2` is signed in when the
  // price arrives, that signal is aborted and nothing is taken from `u2`.
  session.signOut();
  session.signIn('u2');
  await expect(paid).rejects.toThrow();
  expect(done).toEqual(['ask', 'ask']);
  wallet.release();
});

test('who left and comes back can pay at once, though the service has not told the price to the first view', async () => {
  const { wallet } = await openWallet();
  const { payment, done } = testPayment([], [5]);
  const view = new AbortController();
  // Never settles, so only the abort can end the first payment. If it stayed among the running
  // ones, the second call with the same key would join it and hang.
  const presentPrice = () => new Promise<never>(() => {});
  const left = wallet.payOnce({ ...payment, presentPrice, signal: view.signal });
  view.abort();
  await expect(left).rejects.toThrow();
  expect(await wallet.payOnce(payment)).toBe(true);
  expect(done).toEqual(['ask', 'pay']);
  wallet.release();
});

test('a payment waits for one that another window makes for the same', async () => {
  const locks = fakeHeldLocks();
  // Both wallets share the locks, as two windows would, but each has its own map of running
  // payments, so only the lock can hold the second one back.
  const windows = [await openWallet(locks), await openWallet(locks)];
  const { payment, done } = testPayment([], [5, 'paid']);
  // The second window asks for the price only after the first has finished, hears `paid` and
  // resolves to false.
  expect(await Promise.all(windows.map(({ wallet }) => wallet.payOnce(payment)))).toEqual([true, false]);
  expect(done).toEqual(['ask', 'pay', 'ask']);
  for (const { wallet } of windows) wallet.release();
});

test('a second payment during the first one joins it', async () => {
  const { session, wallet } = await openWallet();
  const { payment, done } = testPayment([], [5, 5]);
  let answer = () => {};
  const answered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // Holds the payment open after `pay` was logged, so that the calls below meet one that is still
  // running.
  const slow = { ...payment, pay: () => payment.pay().then(() => answered) };
  const both = [wallet.payOnce(slow), wallet.payOnce(slow)];
  // Two calls with the same key have asked and paid once.
  await expect.poll(() => done).toEqual(['ask', 'pay']);
  session.signOut();
  session.signIn('u2');
  // Sign-out has cleared the running payments, so the same key starts a new payment for `u2`
  // instead of joining the one of `u1`.
  await wallet.payOnce(payment);
  expect(done, 'another person pays for themselves').toEqual(['ask', 'pay', 'ask', 'pay']);
  answer();
  await Promise.all(both);
  wallet.release();
});

test('a stale balance reloads when it is shown next', async () => {
  const { gateway, wallet } = await openWallet();
  // The first refresh loads and makes the balance fresh again, so the second asks for nothing: two
  // requests with the one at the start.
  wallet.markStale();
  await wallet.refreshIfStale();
  await wallet.refreshIfStale();
  expect(gateway.callsOf(wire.balancePath)).toHaveLength(2);
  wallet.release();
});

/** A payment of 5 coins with these answers to each try, and to each question for the price. */
function testPayment(
  payments: readonly (Error | null)[],
  prices: readonly (Error | number | 'paid' | null)[],
) {
  const done: string[] = [];
  // Copies made with `...payment` share these iterators and `done`, so answers are used up in
  // order across several `payOnce` calls.
  const [paid, told] = [payments.values(), prices.values()];
  // `WalletStore` takes `presentPrice` and `pay` out of the object before it calls them, so they
  // work on the variables above and not on `this`.
  const payment = {
    key: 'a',
    shownPrice: 5,
    signal: new AbortController().signal,
    async presentPrice() {
      done.push('ask');
      // Once the list is used up the price is null, the same as for something no longer offered.
      const { value = null } = told.next();
      if (value instanceof Error) throw value;
      return value;
    },
    async pay() {
      done.push('pay');
      const { value } = paid.next();
      // Null or a used-up list means that the payment succeeds.
      if (value) throw value;
    },
  };
  return { payment, done };
}
