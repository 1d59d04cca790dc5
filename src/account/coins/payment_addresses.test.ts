/*
 * Checks which address a payment opens, and what is reported when there is none. An order from the
 * service comes first, with its own link or one fetched by a second request; failing that, a
 * general page from the person's profile is used. `start` builds the addresses over a fake gateway
 * and recorded telemetry, so that each test can count requests and see how the purchase ended.
 */
import { expect, test, vi } from 'vitest';
import { readCurrentUserProfile } from '#data/people/current_user_profile.ts';
import { currentUserWire } from '#data/people/wire.ts';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { paymentWire as wire } from '../wire.ts';
import { PaymentAddresses, PaymentMethod } from './payment_addresses.ts';

const product = { priceCents: 600, coins: 60 };
const order = { [wire.orderId]: 'P1' };
/**
 * The query serves two checks: it tells this exact address from the shorter prefix expected for
 * general pages, and it shows that existing parameters survive when others are added.
 */
const page = 'https://pay.example/page?from=app';
const otherPage = 'https://other.example/pay';

function start({ answers = {}, pages = {}, userId = '7', handoffFails = false }) {
  const gateway = new FakeGateway(answers);
  const telemetry = new RecordedTelemetry();
  // Opens a real run on the recorded telemetry, so its end can be checked. The fields match
  // `product`: 600 cents are a payment of 6.
  const beginPurchase = vi.fn((_: object, paymentMethod: string) =>
    telemetry.openTrackRun('purchase', {
      fields: { payment: 6, currency: 'CNY', coins: 60, paymentMethod },
    }),
  );
  const addresses = new PaymentAddresses({
    session: { userId },
    gateway,
    currentUser: { ready: async () => readCurrentUserProfile(pages) },
    wallet: { beginPurchase },
    links: { accepts: ({ protocol }) => protocol === 'https:' },
    handoffFails: () => handoffFails,
  });
  return { gateway, telemetry, addresses, beginPurchase };
}

/**
 * Each of these fills a single field of the profile, so a row that expects a general page shows
 * that this very field was read.
 */
const primary = { [currentUserWire.paymentUrl]: page };
const second = { [currentUserWire.secondPaymentUrl]: otherPage };
const fallback = { [currentUserWire.fallbackPaymentUrl]: otherPage };

// The columns are the name, the gateway's answers, the profile's pages, the start of the expected
// address and the number of requests. A refused order costs one request, because there is nothing
// to ask an address for; an order without a usable link costs two. With status 3 the address is
// ignored even though it could be opened.
test.each([
  ['an order with its link', { [wire.scanOrderPath]: { ...order, [wire.payLink]: page } }, {}, page, 1],
  [
    'an order whose page needs another request',
    { [wire.scanOrderPath]: order, [wire.scanAddressPath]: { [wire.status]: 1, [wire.address]: page } },
    {},
    page,
    2,
  ],
  [
    'an order whose link is for another application',
    {
      [wire.scanOrderPath]: { ...order, [wire.payLink]: 'pay://order/1' },
      [wire.scanAddressPath]: { [wire.status]: 1, [wire.address]: page },
    },
    {},
    page,
    2,
  ],
  [
    'a general page when the page of the order may not be opened',
    { [wire.scanOrderPath]: order, [wire.scanAddressPath]: { [wire.status]: 1, [wire.address]: 'pay://1' } },
    primary,
    'https://pay.example',
    2,
  ],
  [
    'a general page when the order has none',
    { [wire.scanOrderPath]: order, [wire.scanAddressPath]: { [wire.status]: 3, [wire.address]: page } },
    primary,
    'https://pay.example',
    2,
  ],
  ['the second page', { [wire.scanOrderPath]: refusal(500) }, second, 'https://other.example', 1],
  ['the last page', { [wire.scanOrderPath]: refusal(500) }, fallback, 'https://other.example', 1],
])('pays with %s', async (_, answers, pages, address, calls) => {
  const { addresses, gateway } = start({ answers, pages });
  const found = await addresses.resolvePaymentAddress(product, PaymentMethod.scan);
  // Compares only the start, since general pages get the product's details as parameters.
  expect(found.address.href.startsWith(address)).toBe(true);
  expect(found.fromServerOrder).toBe(address === page);
  expect(gateway.calls).toHaveLength(calls);
});

test('when no other application opens payment pages, no order is made and the general page gets the product', async () => {
  const { addresses, gateway } = start({ pages: primary, handoffFails: true });
  const { address } = await addresses.resolvePaymentAddress(product, PaymentMethod.card);
  expect(gateway.calls).toEqual([]);
  // The price stays in cents, '600' and not '6'. `searchParams` has already decoded once, so the
  // return address is encoded twice in the link itself.
  expect(Object.fromEntries(address.searchParams)).toEqual({
    from: 'app',
    [wire.userId]: '7',
    [wire.method]: 'card',
    [wire.price]: '600',
    [wire.returnTo]: 'page%3A%2F%2FtopUp',
  });
});

test('explains why no payment is possible, and reports it once', async () => {
  const { addresses, telemetry } = start({ handoffFails: true });
  const paying = addresses.resolvePaymentAddress(product, PaymentMethod.card);
  await expect(paying).rejects.toThrow('Must not be null');
  // The array must match in length too: a second report of the same failure would break this.
  expect(telemetry.records).toMatchObject([{ stage: 'end', result: 'failure', failure: 'TypeError' }]);

  const signedOut = start({ userId: '' });
  await expect(signedOut.addresses.resolvePaymentAddress(product, PaymentMethod.card)).rejects.toThrow(
    '请先登录再充值',
  );
  // The check for a signed-in person comes before the purchase begins, so this refusal opens no
  // run that would have to be ended.
  expect(signedOut.beginPurchase).not.toHaveBeenCalled();
});
