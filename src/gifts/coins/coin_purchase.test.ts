/*
 * Checks how a coin purchase chooses its product and finds the page to pay on. A real PagedList
 * sits behind the purchase, so outdated lists and reloads take their usual path, while the mocked
 * load decides what each answer contains. The payment addresses, the launch of links and the
 * stored flag are mocks too, and the tests read from them which way startPurchase went. The two
 * page fixtures are compared by identity, which tells the order's own page from the general one.
 */
import { expect, test, vi } from 'vitest';
import { PaymentMethod } from '#account/coins/payment_addresses.ts';
import type { CoinProduct } from '#account/coins/wallet_store.ts';
import { END_OF_LIST, PagedList } from '#core/paged_list.ts';
import type { LaunchResult } from '#shared/links/external_links.tsx';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { CoinPurchase, formatPrice } from './coin_purchase.ts';

/**
 * 60 coins cost 600 cents, 180 cost 1800 and 300 cost 3000. The prices must differ, because a
 * picked product is found again by its price.
 */
const products = [60, 180, 300].map((coins) => ({ coins, priceCents: coins * 10 }));
const orderPage = { address: new URL('https://pay.example/order'), fromServerOrder: true };
const plainPage = { address: new URL('https://pay.example/'), fromServerOrder: false };

/**
 * With the defaults no coins are needed, the address comes from a server order and the launch
 * reports 'left', so startPurchase resolves to null unless a test changes one of these.
 */
function open({ requiredAmount = 0, handOff = 'left' as LaunchResult, found = orderPage } = {}) {
  const load = vi.fn(async () => ({ items: products, next: END_OF_LIST }));
  const services = {
    wallet: { products: releaseAfterTest(new PagedList<CoinProduct>({ load })) },
    payments: {
      resolvePaymentAddress: vi.fn(async (..._: unknown[]) => found),
      resolveConfiguredPaymentAddress: vi.fn(async (..._: unknown[]) => plainPage),
    },
    links: { launchExternallyAndWait: vi.fn(async () => handOff) },
    facts: { persistHandoffFallbackFlag: vi.fn(async () => {}) },
  };
  const purchase = releaseAfterTest(new CoinPurchase(services, requiredAmount));
  return { ...services, load, purchase };
}

test('selects the first product with more coins than needed, until the person picks another', async () => {
  const { purchase, wallet, load } = open({ requiredAmount: 60 });
  await purchase.refreshIfStale();
  // The comparison is strict: 60 coins do not cover a need of 60, so the choice falls on 180.
  expect(purchase.selectedProduct.value).toEqual(products[1]);
  purchase.picked.value = products[0]!;
  // The price stays at 600 cents while the coins drop from 60 to 50. The pick is matched by price,
  // so it survives the reload and shows the new number.
  const dearer = { ...products[0]!, coins: 50 };
  load.mockResolvedValueOnce({ items: [dearer, ...products.slice(1)], next: END_OF_LIST });
  await wallet.products.refresh();
  expect(purchase.selectedProduct.value).toEqual(dearer);
  load.mockResolvedValueOnce({ items: products.slice(1), next: END_OF_LIST });
  await wallet.products.refresh();
  expect(purchase.selectedProduct.value, 'the picked one is gone').toEqual(products[1]);
  // Without a pick and with no product above 300 coins, there is nothing to fall back on.
  const rich = open({ requiredAmount: 300 }).purchase;
  await rich.refreshIfStale();
  expect(rich.selectedProduct.value).toBeNull();
});

test('products that could not be loaded are loaded at the next look', async () => {
  const { purchase, load } = open();
  load.mockRejectedValueOnce(new Error('no network'));
  await purchase.refreshIfStale();
  // The failed load does not reject refreshIfStale. Loading ends, and the empty list leaves
  // nothing to select.
  expect([purchase.loading.value, purchase.selectedProduct.value]).toEqual([false, null]);
  // The strings only name the two looks. Both run at once and share a single load, which makes two
  // together with the failed one.
  await Promise.all(['the network is back', 'another look'].map(() => purchase.refreshIfStale()));
  expect(purchase.selectedProduct.value).toEqual(products[0]);
  expect(load).toHaveBeenCalledTimes(2);
});

test('a product that has become dearer while it was in sight is not bought', async () => {
  const { purchase, wallet, load, payments } = open();
  await purchase.refreshIfStale();
  load.mockResolvedValue({ items: [{ ...products[0]!, coins: 50 }], next: END_OF_LIST });
  // startPurchase refreshes an outdated list before it compares, so it finds 50 coins where the
  // caller still holds 60.
  wallet.products.markStale();
  await expect(purchase.startPurchase(products[0]!)).rejects.toThrow('没有扣费');
  expect(payments.resolvePaymentAddress).not.toHaveBeenCalled();
  expect(purchase.selectedProduct.value).toMatchObject({ coins: 50 });
});

test('when no other application opens the order, the general payment page is used, now and later', async () => {
  const taken = open();
  expect(await taken.purchase.startPurchase(products[0]!)).toBeNull();
  expect(taken.facts.persistHandoffFallbackFlag).not.toHaveBeenCalled();
  expect(taken.payments.resolvePaymentAddress).toHaveBeenCalledWith(products[0], PaymentMethod.scan);

  const stayed = open({ handOff: 'stayed' });
  // The method is changed before the start, since startPurchase reads it once and uses it for both
  // addresses.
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
  // A refused launch is not a failed one: the order's address comes back for another tap, and no
  // fallback is stored.
  expect(await purchase.startPurchase(products[0]!)).toBe(orderPage.address);
  expect(facts.persistHandoffFallbackFlag).not.toHaveBeenCalled();
});

test('going back while the order is being created opens no payment page', async () => {
  const { purchase, links } = open();
  const started = purchase.startPurchase(products[0]!);
  // startPurchase is still waiting at its first await here. It looks at the released scope once
  // the address is resolved, so it ends with null before any launch.
  purchase.release();
  expect([await started, links.launchExternallyAndWait.mock.calls]).toEqual([null, []]);
});

// Whole amounts lose their decimals; others keep two, so 650 does not become 6.5.
test.each([
  [600, '6'],
  [650, '6.50'],
  [1999, '19.99'],
])('%d is %s', (cents, text) => {
  expect(formatPrice(cents)).toBe(text);
});
