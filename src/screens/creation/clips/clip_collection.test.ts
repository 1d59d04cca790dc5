import { expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { type Clip, readClip } from '#data/posts/clip.ts';
import { clipWire } from '#data/posts/wire.ts';
import { transferRequests } from '#media/transfers/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { SeriesRequests } from '../series/series_requests.ts';
import { seriesWire as wire } from '../wire.ts';
import { ClipCollection, moveItem } from './clip_collection.ts';

const clipJson = (id: number) => ({
  [clipWire.id]: id,
  [clipWire.mediaKey]: `key${id}`,
  [clipWire.title]: `${id}`,
  [clipWire.coverUrl]: '',
  [clipWire.number]: id,
  [clipWire.seconds]: 9,
  [clipWire.playable]: true,
});

async function openCollection(count = 3) {
  const all = Array.from({ length: count }, (_, at) => clipJson(at + 1));
  const gateway = new FakeGateway({ [wire.orderPath]: null, [wire.renameClipPath]: null });
  gateway.answer(transferRequests.clipsPath, ({ params }: { params: Record<string, number> }) => {
    const end = params[pageWire.position]! + params[pageWire.size]!;
    const items = all.slice(params[pageWire.position], end);
    return { [pageWire.items]: items, [pageWire.next]: end < count ? end : -1 };
  });
  const published = new ValueHolder<readonly Clip[]>([]);
  const reloadPublished = vi.fn(async () => {
    published.value = published.value.slice(1);
  });
  const requests = new SeriesRequests(gateway);
  const made = new Emitter();
  const transfers = { published, reloadPublished, restoreTasks: vi.fn(async () => {}), made };
  const collection = releaseAfterTest(new ClipCollection('7', requests, transfers));
  await collection.refresh();
  return { gateway, collection, transfers };
}

test.each([
  ['the first to the end', 0, 2, { key2: 0, key3: 1, key1: 2 }],
  ['two clips swapped', 1, 0, { key2: 0, key1: 1 }],
  ['nowhere', 1, 3, {}],
])('reports the places of moved clips: %s', async (_, from, to, places) => {
  const { gateway, collection } = await openCollection();
  collection.beginEditing();
  collection.arrange(moveItem(collection.order.value!, from, to));
  expect(collection.changes).toEqual(places);
  await collection.saveOrder();
  const saved = gateway.paramsOf(wire.orderPath).map((params) => JSON.parse(params[wire.places] as string));
  expect(saved).toEqual(Object.keys(places).length > 0 ? [places] : []);
  expect(collection.order.value).toBeNull();
});

test('a change reloads as many clips as were loaded; a refused one keeps the new order', async () => {
  const { gateway, collection } = await openCollection(50);
  await collection.loadMore();
  collection.beginEditing();
  const order = moveItem(collection.order.value!, 30, 0);
  collection.arrange(order);
  gateway.answer(wire.orderPath, refusal(1));
  await expect(collection.saveOrder()).rejects.toThrow();
  expect(collection.order.value).toBe(order);
  gateway.answer(wire.orderPath, null);
  await collection.saveOrder();
  expect(collection.state.value.items).toHaveLength(40);
  expect(gateway.paramsOf(transferRequests.clipsPath).map((params) => params[pageWire.size])).toEqual([
    20, 20, 40,
  ]);
});

test('saved and deleted clips show with the right numbers, even while the list cannot be loaded', async () => {
  const { gateway, collection } = await openCollection();
  gateway.answer(transferRequests.clipsPath, unreachable()).answer(wire.deleteClipPath, null);
  const shown = () => collection.state.value.items.map(({ id, number }) => [id, number]);
  collection.beginEditing();
  collection.arrange(moveItem(collection.order.value!, 0, 2));
  await collection.saveOrder();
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
  await vi.advanceTimersByTimeAsync(10_000);
  expect(loads()).toBe(2);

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
  await vi.advanceTimersByTimeAsync(20_000);
  expect(loads(), 'the list did not come: it is asked for again').toBe(5);

  transfers.made.emit();
  await vi.advanceTimersByTimeAsync(0);
  expect(loads(), 'the service may show a new clip at once').toBe(6);

  collection.uploadsSeen();
  await vi.advanceTimersByTimeAsync(0);
  expect(loads(), 'a clip may have been published while the person looked at the uploads').toBe(7);
});
