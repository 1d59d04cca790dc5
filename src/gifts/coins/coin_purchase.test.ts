import { expect, test, vi } from 'vitest';
import { PaymentMethod } from '#account/coins/payment_addresses.ts';
import type { CoinProduct } from '#account/coins/wallet_store.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { LaunchResult } from '#shared/links/external_links.tsx';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { CoinPurchase, formatPrice } from './coin_purchase.ts';

const products = [60, 180, 300].map((coins) => ({ coins, priceCents: coins * 10 }));
const orderPage = { address: new URL('https://pay.example/order'), fromServerOrder: true };
const plainPage = { address: new URL('https://pay.example/'), fromServerOrder: false };

function open({
  requiredAmount = 0,
  handOff = 'left' as LaunchResult,
  found = orderPage,
  failsAtFirst = false,
} = {}) {
  const offered = new ValueHolder<readonly CoinProduct[]>([]);
  const services = {
    wallet: {
      products: offered,
      reloadProducts: vi.fn(async () => {
        offered.value = products;
      }),
    },
    payments: {
      resolvePaymentAddress: vi.fn(async (..._: unknown[]) => found),
      resolveConfiguredPaymentAddress: vi.fn(async (..._: unknown[]) => plainPage),
    },
    links: { launchExternallyAndWait: vi.fn(async () => handOff) },
    facts: { persistHandoffFallbackFlag: vi.fn(async () => {}) },
  };
  if (failsAtFirst) services.wallet.reloadProducts.mockResolvedValueOnce(undefined);
  const purchase = releaseAfterTest(new CoinPurchase(services, requiredAmount));
  purchase.refreshIfStale();
  return { ...services, purchase };
}

test('selects the first product with more coins than needed, until the person picks another', async () => {
  const { purchase, wallet } = open({ requiredAmount: 60 });
  expect(purchase.selectedProduct.value).toEqual(products[1]);
  purchase.pick(products[0]!);
  wallet.products.value = products.slice(1);
  expect(purchase.selectedProduct.value).toEqual(products[0]);
  expect(open({ requiredAmount: 300 }).purchase.selectedProduct.value).toBeNull();
});

test('products that could not be loaded are loaded at the next look', async () => {
  const { purchase, wallet } = open({ failsAtFirst: true });
  await expect.poll(() => purchase.loading.value).toBe(false);
  expect(purchase.selectedProduct.value).toBeNull();
  for (const _ of ['the network is back', 'another look']) purchase.refreshIfStale();
  expect(purchase.selectedProduct.value).toEqual(products[0]);
  expect(wallet.reloadProducts).toHaveBeenCalledTimes(2);
});

test('when no other application opens the order, the general payment page is used, now and later', async () => {
  const taken = open();
  expect(await taken.purchase.startPurchase(products[0]!)).toBeNull();
  expect(taken.facts.persistHandoffFallbackFlag).not.toHaveBeenCalled();
  expect(taken.payments.resolvePaymentAddress).toHaveBeenCalledWith(products[0], PaymentMethod.scan);

  const stayed = open({ handOff: 'stayed' });
  stayed.purchase.method.value = PaymentMethod.card;
  expect(await stayed.purchase.startPurchase(products[0]!)).toBe(plainPage.address);
  expect(stayed.facts.persistHandoffFallbackFlag).toHaveBeenCalledOnce();
  const { resolvePaymentAddress, resolveConfiguredPaymentAddress } = stayed.payments;
  for (const asked of [resolvePaymentAddress, resolveConfiguredPaymentAddress]) {
    expect(asked).toHaveBeenCalledWith(products[0], PaymentMethod.card);
  }
});

test('an order whose page needs another tap keeps its page', async () => {
  const { purchase, facts } = open({ handOff: 'refused' });
  expect(await purchase.startPurchase(products[0]!)).toBe(orderPage.address);
  expect(facts.persistHandoffFallbackFlag).not.toHaveBeenCalled();
});

test('going back while the order is being created opens no payment page', async () => {
  const { purchase, links } = open();
  const started = purchase.startPurchase(products[0]!);
  purchase.release();
  expect([await started, links.launchExternallyAndWait.mock.calls]).toEqual([null, []]);
});

test.each([
  [600, '6'],
  [650, '6.50'],
  [1999, '19.99'],
])('%d is %s', (cents, text) => {
  expect(formatPrice(cents)).toBe(text);
});
