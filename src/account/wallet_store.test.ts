/*
 * Drives the wallet store through a fake gateway and session, and reads the outcome from its
 * signals and the recorded telemetry. The helper opens a wallet with 100 coins and loaded
 * products; `changeTo` then sets the next balance answer and reloads. The differences between
 * successive balances are what end purchases and mark spending, so the order of the amounts
 * matters.
 */
import { expect, test, vi } from 'vitest';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { WalletStore } from './wallet_store.ts';
import { walletWire as wire } from './wire.ts';

const products = [
  { priceCents: 600, coins: 60 },
  { priceCents: 3000, coins: 300 },
];
const balance = (coins: number) => ({ coins, secondBalance: 5 });

async function openWallet() {
  const gateway = new FakeGateway({ [wire.balancePath]: balance(100), [wire.productsPath]: { products } });
  const session = new FakeSession('u1');
  const telemetry = new RecordedTelemetry();
  const wallet = new WalletStore(session, gateway, telemetry);
  // The first balance must be in before a test goes on, since growth is measured from it.
  await vi.waitFor(() => expect(wallet.balance.value).toEqual(balance(100)));
  await wallet.reloadProducts();
  const changeTo = async (coins: number) => {
    gateway.answer(wire.balancePath, balance(coins));
    await wallet.reloadAndNotify();
  };
  return { gateway, session, telemetry, wallet, changeTo };
}

test('a purchase ends when exactly its coins arrive, also after another one has begun', async () => {
  const { telemetry, wallet, changeTo } = await openWallet();
  // Grows by 300 before any purchase has begun, so nothing is reported.
  await changeTo(400);
  expect(telemetry.records).toEqual([]);
  const { key } = wallet.beginPurchase(products[1]!, 'card');
  wallet.beginPurchase(products[0]!, 'card');
  // Discards the reports of the two starts, so that only the end is left to compare.
  telemetry.take();
  // From 400 the steps are +10, -20, +300 and +300. The first matches no purchase, the second
  // marks coins as spent, the third ends the purchase of 300, and the fourth finds it already
  // removed.
  await changeTo(410);
  await changeTo(390);
  await changeTo(690);
  await changeTo(990);
  const run = { event: 'purchase', run_key: key, payment: 30, currency: 'CNY', coins: 300 };
  expect(telemetry.records).toEqual([{ ...run, payment_method: 'card', stage: 'end', result: 'success' }]);
  expect(wallet.hasSpent.value).toBe(true);
  wallet.release();
});

test('a failed load leaves what is there, a sign-out nothing', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const { gateway, session, telemetry, wallet, changeTo } = await openWallet();
  gateway.answer(wire.balancePath, unreachable()).answer(wire.productsPath, unreachable());
  await Promise.all([wallet.reloadAndNotify(), wallet.reloadProducts()]);
  expect([wallet.balance.value, wallet.products.value]).toEqual([balance(100), products]);
  // Only the failed balance warns; failed products are passed over silently.
  expect(warn).toHaveBeenCalledOnce();

  wallet.beginPurchase(products[0]!, 'card');
  await changeTo(50);
  session.signOut();
  expect([wallet.balance.value, wallet.products.value, wallet.hasSpent.value]).toEqual([null, [], false]);
  session.signIn('u2');
  await vi.waitFor(() => expect(wallet.balance.value).toEqual(balance(50)));
  // Grows by 60, just what the first person's purchase would bring. The sign-out has dropped that
  // purchase, so no end is reported.
  await changeTo(110);
  expect(telemetry.records.map(({ stage }) => stage)).toEqual(['start']);
  wallet.release();
});

test('products that arrive for someone who has left are dropped', async () => {
  const { gateway, session, wallet } = await openWallet();
  // Keeps the answer back until after the sign-out, so it arrives for a person who is no longer
  // current.
  const held = gateway.hold(wire.productsPath);
  const loading = wallet.reloadProducts();
  session.signOut();
  held.release();
  await loading;
  expect(wallet.products.value).toEqual([]);
  wallet.release();
});
