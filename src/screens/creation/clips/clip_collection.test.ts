/*
 * Tests how a ClipCollection reorders, renames, deletes and reloads clips. An array of ids plays
 * the service's list, and the fake gateway reads it at each list request, so a test can change it
 * to act as another window. Tests then compare the requests sent with what the collection shows.
 * Places count from 0, clip numbers from 1.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { InOrder } from '#core/in_order.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { type Clip, readClip } from '#data/posts/clip.ts';
import { clipWire } from '#data/posts/wire.ts';
import { transferRequests } from '#media/transfers/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, lostAnswer, refusal, unreachable } from '#testing/fake_gateway.ts';
import { fakeHeldLocks } from '#testing/fake_window_locks.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { SeriesRequests } from '../series/series_requests.ts';
import { seriesWire as wire } from '../wire.ts';
import { ClipCollection } from './clip_collection.ts';

/**
 * One number fills id, key, title and number, so clip 2 is key2 in a sent order and '2' as a
 * title.
 */
const clipJson = (id: number) => ({
  [clipWire.id]: id,
  [clipWire.mediaKey]: `key${id}`,
  [clipWire.title]: `${id}`,
  [clipWire.coverUrl]: '',
  [clipWire.number]: id,
  [clipWire.seconds]: 9,
  [clipWire.playable]: true,
});

/**
 * The first page is loaded before this returns and counts as the first list request. Tests must
 * change ids in place, because the gateway's answer reads this very array.
 */
async function openCollection(count = 3) {
  /** The ids of the series' clips, as the service has them. */
  const ids = Array.from({ length: count }, (_, at) => at + 1);
  const gateway = new FakeGateway({ [wire.orderPath]: null, [wire.renameClipPath]: null });
  gateway.answer(transferRequests.clipsPath, ({ params }: { params: Record<string, number> }) => {
    // With 50 ids, position 20 and size 20 give clips 21 to 40 and 40 as the next position; a page
    // that reaches the end gives -1.
    const end = params[pageWire.position]! + params[pageWire.size]!;
    const items = ids.slice(params[pageWire.position], end).map(clipJson);
    return { [pageWire.items]: items, [pageWire.next]: end < ids.length ? end : -1 };
  });
  const published = new ValueHolder<readonly Clip[]>([]);
  const reloadPublished = vi.fn(async () => {
    published.value = published.value.slice(1);
  });
  const requests = new SeriesRequests(gateway, new InOrder(fakeHeldLocks()));
  const made = new Emitter();
  const transfers = { published, reloadPublished, restoreTasks: vi.fn(async () => {}), made };
  const openWindow = async () => {
    const collection = releaseAfterTest(new ClipCollection('7', 1, requests, transfers));
    await collection.refresh();
    return collection;
  };
  return { gateway, collection: await openWindow(), openWindow, transfers, ids };
}

/** The person stays on the page. */
const here = new AbortController().signal;

const placesSent = (gateway: FakeGateway) =>
  gateway.paramsOf(wire.orderPath).map((params) => JSON.parse(params[wire.places] as string));

// The columns are the name, the moves, the service's order at saving and the places sent,
// undefined for no request. In the fifth case the person has 2 1 3 and the service 3 1 2: clip 1
// is taken out and put behind 2, which gives 3 2 1, so only keys 2 and 1 are sent.
test.each([
  ['the first to the end', [[0, 2]], [1, 2, 3], { key2: 0, key3: 1, key1: 2 }],
  ['two clips swapped', [[1, 0]], [1, 2, 3], { key2: 0, key1: 1 }],
  ['nowhere', [[1, 3]], [1, 2, 3], undefined],
  [
    'there and back',
    [
      [0, 2],
      [2, 0],
    ],
    [3, 1, 2],
    undefined,
  ],
  ['behind another clip, while a third has come first', [[0, 1]], [3, 1, 2], { key2: 1, key1: 2 }],
  ['to where another window has moved it', [[0, 2]], [2, 3, 1], undefined],
  ['behind one that was deleted, while another was added', [[0, 1]], [1, 3, 4], undefined],
  ['one that was deleted', [[0, 2]], [3, 2], undefined],
])('repeats the moves in the present order: %s', async (_, moves, present, places) => {
  const { gateway, collection, ids } = await openCollection();
  collection.beginEditing();
  // Changed after editing has begun, so the loaded list still reads 1 2 3 and saving has to fetch
  // the present order.
  ids.splice(0, ids.length, ...present);
  for (const [from, to] of moves) collection.moveClip(from!, to!);
  await collection.saveOrder(here);
  expect(placesSent(gateway)).toEqual(places ? [places] : []);
  expect(collection.order.value).toBeNull();
});

test('two windows that save an order at the same time keep the moves of both', async () => {
  const { gateway, collection, openWindow, ids } = await openCollection(5);
  gateway.answer(wire.orderPath, ({ params }: { params: Record<string, string> }) => {
    const places: Record<string, number> = JSON.parse(params[wire.places]!);
    for (const [key, place] of Object.entries(places)) ids[place] = Number(key.replace('key', ''));
  });
  const windows = [collection, await openWindow()];
  for (const window of windows) window.beginEditing();
  windows[0]!.moveClip(4, 0);
  windows[1]!.moveClip(1, 2);
  // If both read 1 2 3 4 5 before either wrote, the second would put 3 at place 1 and 2 at place
  // 2, leaving 5 3 2 3 4 without clip 1. Taking turns, it reads 5 1 2 3 4 first and moves only
  // clips 3 and 2.
  await Promise.all(windows.map((window) => window.saveOrder(here)));
  expect(ids).toEqual([5, 1, 3, 2, 4]);
});

test('an order whose answer was lost is saved again, also when it is taken back', async () => {
  const { gateway, collection, ids } = await openCollection();
  // The order is stored before the answer fails, so the collection can't know that 3 2 1 is in
  // force.
  gateway.answer(wire.orderPath, () => {
    ids.splice(0, ids.length, 3, 2, 1);
    throw lostAnswer();
  });
  collection.beginEditing();
  collection.moveClip(0, 2); // 2 3 1
  collection.moveClip(1, 0); // 3 2 1
  await expect(collection.saveOrder(here)).rejects.toThrow();
  gateway.answer(wire.orderPath, null);
  collection.moveClip(0, 2);
  collection.moveClip(1, 0);
  await collection.saveOrder(here);
  // The edited order equals the loaded 1 2 3 again, but the earlier attempt still makes it count
  // as changed. Clip 2 is at place 1 in both orders and is left out.
  expect(placesSent(gateway).at(-1)).toEqual({ key1: 0, key3: 2 });
});

test('an order in which nothing was moved is unchanged, although another one has arrived meanwhile', async () => {
  const { collection, ids } = await openCollection();
  ids.reverse();
  const loading = collection.refresh();
  // Editing starts from 1 2 3 while 3 2 1 is on its way. Comparing the two alone would report a
  // change that nobody made.
  collection.beginEditing();
  await loading;
  expect(collection.changed).toBe(false);
  collection.moveClip(0, 1);
  expect(collection.changed).toBe(true);
});

test('who leaves while the order is being saved finds the old one later', async () => {
  const { gateway, collection } = await openCollection();
  collection.beginEditing();
  collection.moveClip(0, 2);
  // Holds back the list that saving reads first, so the page is left before an order could be
  // sent.
  const late = gateway.hold(transferRequests.clipsPath);
  const leaving = new AbortController();
  const saved = collection.saveOrder(leaving.signal);
  leaving.abort();
  late.release();
  await expect(saved).rejects.toThrow();
  expect(placesSent(gateway)).toEqual([]);
});

test('a change reloads as many clips as were loaded; a refused one keeps the new order', async () => {
  const { gateway, collection } = await openCollection(50);
  await collection.loadMore();
  collection.beginEditing();
  collection.moveClip(30, 0);
  const order = collection.order.value;
  gateway.answer(wire.orderPath, refusal(1));
  await expect(collection.saveOrder(here)).rejects.toThrow();
  expect(collection.order.value).toBe(order);
  gateway.answer(wire.orderPath, null);
  await collection.saveOrder(here);
  expect(collection.state.value.items).toHaveLength(40);
  // Two pages of 20 make 40 loaded clips. Both saves read the whole series with size 50, and the
  // reload after the successful one asks for 40 at once.
  expect(gateway.paramsOf(transferRequests.clipsPath).map((params) => params[pageWire.size])).toEqual([
    20, 20, 50, 50, 40,
  ]);
});

test('saved and deleted clips show with the right numbers, even while the list cannot be loaded', async () => {
  const { gateway, collection } = await openCollection();
  // Used as the answer to the order request: the order is saved, but the reload right after it
  // fails, so the numbers below come from the collection itself.
  const loseList = () => void gateway.answer(transferRequests.clipsPath, unreachable());
  gateway.answer(wire.orderPath, loseList).answer(wire.deleteClipPath, null);
  const shown = () => collection.state.value.items.map(({ id, number }) => [id, number]);
  collection.beginEditing();
  collection.moveClip(0, 2);
  await collection.saveOrder(here);
  expect(collection.order.value).toBeNull();
  expect(shown()).toEqual([
    [2, 1],
    [3, 2],
    [1, 3],
  ]);
  await collection.deleteClip(collection.state.value.items[0]!);
  expect(shown()).toEqual([
    [3, 1],
    [1, 2],
  ]);
});

test('a clip whose title is unchanged is not renamed', async () => {
  const { gateway, collection } = await openCollection();
  const [clip] = collection.state.value.items;
  await collection.renameClip(clip!, '1');
  await collection.renameClip(clip!, '一');
  expect(gateway.callsOf(wire.renameClipPath)).toHaveLength(1);
  expect(collection.state.value.items[0]?.title).toBe('一');
  await collection.renameClip(clip!, '1'); // the form was opened before that
  expect(collection.state.value.items[0]?.title).toBe('1');
});

test('a title whose answer was lost can be taken back, and the list is loaded again', async () => {
  const { gateway, collection } = await openCollection();
  const [clip] = collection.state.value.items;
  gateway.answer(wire.renameClipPath, lostAnswer());
  await expect(collection.renameClip(clip!, '错字')).rejects.toThrow();
  await collection.refreshIfStale();
  expect(gateway.callsOf(transferRequests.clipsPath)).toHaveLength(2);
  gateway.answer(wire.renameClipPath, null);
  // The title shown is still '1', but the failed request may have stored the other one, so this is
  // sent. Its success ends the doubt, and the repetition is skipped.
  await collection.renameClip(clip!, '1');
  await collection.renameClip(clip!, '1');
  expect(gateway.paramsOf(wire.renameClipPath).map((params) => params[wire.title])).toEqual(['错字', '1']);
});

test('a published clip joins the list, but not while the person changes the order', async () => {
  vi.useFakeTimers();
  const { gateway, collection, transfers } = await openCollection();
  const loads = () => gateway.callsOf(transferRequests.clipsPath).length;
  collection.start();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(transfers.reloadPublished).not.toHaveBeenCalled();
  transfers.published.value = [readClip(clipJson(4))];
  collection.beginEditing();
  collection.uploadsSeen();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(loads()).toBe(1);
  collection.leaveEditing();
  await vi.advanceTimersByTimeAsync(0);
  expect(loads()).toBe(2);

  // From here the test alone decides which clips wait. Clip 5 still waits at its first check, so
  // nothing loads; once 6 has replaced it, 5 counts as published.
  transfers.reloadPublished.mockImplementation(async () => {});
  for (const [waiting, expected] of [
    [5, 2],
    [6, 3], // a finished upload triggered the check that found the other clip
  ] as const) {
    transfers.published.value = [readClip(clipJson(waiting))];
    await vi.advanceTimersByTimeAsync(10_000);
    expect(loads()).toBe(expected);
  }

  gateway.answer(transferRequests.clipsPath, unreachable());
  transfers.published.value = [];
  // Two checks with a failed load each: clip 6 stays awaited until a list has come, so the count
  // goes from 3 to 5.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(loads(), 'the list did not come: it is asked for again').toBe(5);

  transfers.made.emit();
  await vi.advanceTimersByTimeAsync(0);
  expect(loads(), 'the service may show a new clip at once').toBe(6);

  collection.uploadsSeen();
  await vi.advanceTimersByTimeAsync(0);
  expect(loads(), 'a clip may have been published while the person looked at the uploads').toBe(7);
});
