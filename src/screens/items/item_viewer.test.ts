/*
 * Tests the viewer against a fake gateway whose answers change between steps, which plays out lost
 * answers, purchases made elsewhere and failing loads. Most cases start with an item that is
 * already open in the shared cache and locked by an offer. They check the state that the viewer
 * publishes and, where money is involved, the calls that were made.
 */
import { expect, test, vi } from 'vitest';
import { itemRequests as wire } from '#account/wire.ts';
import { profileWire } from '#data/people/wire.ts';
import { ItemOrigin } from '#data/posts/labeled_item.ts';
import { itemWire } from '#data/posts/wire.ts';
import { FakeGateway, lostAnswer, refusal, unreachable } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { newWallet } from '#testing/wallet.ts';
import { ItemViewer, OpenedItems } from './item_viewer.ts';
import { texts } from './texts.ts';

/**
 * Carries no offer, so as an answer it stands for an item that is already unlocked.
 */
const item = {
  [profileWire.userId]: 'author',
  [itemWire.id]: 'a',
  [itemWire.imageUrl]: '',
  [itemWire.caption]: '',
  [itemWire.count]: 0,
};
const offer = { [itemWire.price]: 20, [itemWire.takesTickets]: false };

/**
 * The same offer as above in its decoded form, with the absent ticket fields as null.
 */
const price = { price: 20, takesTickets: false, ticketCost: null, ownTickets: null };

async function openLockedItem() {
  const gateway = new FakeGateway({
    [wire.openPath]: { ...item, [itemWire.offer]: offer },
    [wire.unlockPath]: null,
  });
  const services = { telemetry: new RecordedTelemetry(), wallet: newWallet() };
  const items = new OpenedItems(gateway);
  // Fills the cache first, so the viewer finds the item in its constructor and starts as opened,
  // without a call to start.
  await items.get('a');
  const viewer = releaseAfterTest(
    new ItemViewer('a', { gateway, items, origin: ItemOrigin.list, ...services }),
  );
  return { gateway, viewer };
}

test('an item that was paid for is open even though the answer was lost', async () => {
  const { gateway, viewer } = await openLockedItem();
  // The payment call fails from the viewer's point of view, although the next answer of the open
  // path shows the item as unlocked.
  gateway.answer(wire.unlockPath, lostAnswer());
  await expect(viewer.unlock(price)).rejects.toThrow();
  gateway.answer(wire.openPath, item);
  // Succeeds without a new payment, because the viewer asks for the current offer first and finds
  // none.
  await viewer.unlock(price);
  expect(viewer.item.value).toMatchObject({ kind: 'opened', opened: { offer: null } });
});

test('an item that was paid for but did not load is not paid for again', async () => {
  const { gateway, viewer } = await openLockedItem();
  // The open path breaks only while the payment is being answered. The price check before it still
  // works, and the reload after it fails.
  gateway.answer(wire.unlockPath, () => {
    gateway.answer(wire.openPath, unreachable());
  });
  await expect(viewer.unlock(price)).rejects.toThrow(texts.unlockedNotHere);
  // The failed reload leaves the previous state on display.
  expect(viewer.item.value).toMatchObject({ opened: { offer: price } });

  gateway.answer(wire.openPath, item);
  await viewer.unlock(price);
  expect(viewer.item.value).toMatchObject({ kind: 'opened', opened: { offer: null } });
  // Two unlocks ran, yet only the first one paid.
  expect(gateway.callsOf(wire.unlockPath)).toHaveLength(1);
});

test('an item that was paid for on another page is open at the next look; a new price does not appear by itself', async () => {
  const { gateway, viewer } = await openLockedItem();
  // The item is still locked and now costs 300, but the viewer goes on showing 20.
  gateway.answer(wire.openPath, { ...item, [itemWire.offer]: { ...offer, [itemWire.price]: 300 } });
  await viewer.refreshIfStale();
  expect(viewer.item.value).toMatchObject({ opened: { offer: price } });
  gateway.answer(wire.openPath, item);
  await viewer.refreshIfStale();
  expect(viewer.item.value).toMatchObject({ opened: { offer: null } });
});

// Each row holds the case name, the service's answer, the person's tickets and the expected
// message, null for success. An item costs 3 tickets, so with 2 of them one is missing, and the
// message names that number instead of the general refusal.
test.each([
  ['taken', { [itemWire.unlocked]: true }, 5, null],
  ['not taken', { [itemWire.unlocked]: false }, 5, texts.notUnlocked],
  ['too few tickets', { [itemWire.unlocked]: false }, 2, '还差 1 张解锁券'],
  ['an answer without a result', {}, 5, texts.notUnlocked],
])(
  'tickets unlock an item only once the service has taken them: %s',
  async (_, answer, ownTickets, failure) => {
    const { gateway, viewer } = await openLockedItem();
    const tickets = {
      [itemWire.takesTickets]: true,
      [itemWire.ticketCost]: 3,
      [itemWire.ownTickets]: ownTickets,
    };
    // The open path keeps answering with the same ticket offer, so that the price check before the
    // payment finds what was shown.
    gateway
      .answer(wire.unlockWithTicketsPath, answer)
      .answer(wire.openPath, { ...item, [itemWire.offer]: { ...offer, ...tickets } });
    const shown = { ...price, takesTickets: true, ticketCost: 3, ownTickets };
    // Turns success into null and a failure into its message, so that one comparison fits all
    // rows.
    const result = await viewer.unlockWithTickets(shown).then(
      () => null,
      ({ message }) => message,
    );
    expect(result).toBe(failure);
    const [call] = gateway.callsOf(wire.unlockWithTicketsPath);
    // A repeated call could take tickets twice, so it must be marked as not repeatable even though
    // it is a GET.
    expect(call).toMatchObject({ kind: 'plain', method: 'GET', repeatable: false });
  },
);

test('reports a shown price, with the place where the item was opened', async () => {
  const gateway = new FakeGateway({ [wire.openPath]: { ...item, [itemWire.offer]: offer } });
  const telemetry = new RecordedTelemetry();
  const items = new OpenedItems(gateway);
  const services = { gateway, items, telemetry, wallet: newWallet() };
  // Each call makes a new viewer over the same cache, as when the pager drops a page and builds it
  // again.
  const open = () => releaseAfterTest(new ItemViewer('a', { ...services, origin: ItemOrigin.home }));
  const viewer = open();
  viewer.start();
  await expect.poll(() => viewer.item.value.kind).toBe('opened');
  expect(telemetry.records).toEqual([]); // the page may be preloaded next to the visible one
  viewer.offerSeen();
  // Silent because the set of reported items lives in the shared cache and outlasts a single
  // viewer.
  open().offerSeen(); // the person has paged away and back
  expect(telemetry.records).toMatchObject([
    { event: 'offer_shown', price: 20, price_kind: 'coins', source: 'home' },
  ]);
});

test('an item that did not load is asked for again, at once when the person looks at it', async () => {
  vi.useFakeTimers();
  const gateway = new FakeGateway({ [wire.openPath]: refusal(500) });
  const services = { gateway, telemetry: new RecordedTelemetry(), wallet: newWallet() };
  const items = new OpenedItems(gateway);
  const open = () => {
    const viewer = releaseAfterTest(new ItemViewer('a', { ...services, items, origin: ItemOrigin.home }));
    viewer.start();
    return viewer;
  };
  const first = open();
  // Advancing by zero lets the pending promises settle without reaching the next try.
  await vi.advanceTimersByTimeAsync(0);
  expect(first.item.value.kind).toBe('retrying');
  // Long enough for all tries to be used up.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(first.item.value.kind).toBe('failed');

  const second = open();
  await vi.advanceTimersByTimeAsync(0);
  // The second viewer's first try has failed by now, so the new answer is met by its next one.
  gateway.answer(wire.openPath, item);
  await vi.advanceTimersByTimeAsync(1000);
  // The first viewer stays failed, since it doesn't follow what others put into the cache.
  expect([first, second].map((viewer) => viewer.item.value.kind)).toEqual(['failed', 'opened']);
  // Asks again without a wait, so no timer has to pass before the item is open.
  void first.refreshIfStale();
  await vi.advanceTimersByTimeAsync(0);
  expect(first.item.value.kind).toBe('opened');
  vi.useRealTimers();
});
