import { beforeEach, expect, test } from 'vitest';
import { PriceChangedError } from '#account/coins/price_changed.ts';
import { profileWire } from '#data/people/wire.ts';
import type { LastClip } from '#data/posts/collection_summary.ts';
import { seriesClipWire as clip } from '#data/posts/wire.ts';
import { SettingsStore } from '#data/settings_store.ts';
import { FakeGateway, lostAnswer, refusal, unreachable } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { newWallet } from '#testing/wallet.ts';
import { SeriesViewerRequests } from './series_requests.ts';
import { SeriesViewer } from './series_viewer.ts';
import { seriesViewWire as wire } from './wire.ts';

const clipJson = (id: number) => ({
  [clip.clipId]: id,
  [clip.title]: '',
  [clip.coverUrl]: '',
  [clip.seconds]: 4,
  [clip.playCount]: 0,
  [clip.free]: false,
  [clip.limited]: false,
  [clip.unlocked]: id === 1,
});
const postJson = {
  [clip.clipId]: 1,
  [clip.title]: '',
  [clip.author]: { [profileWire.userId]: 'author' },
  [clip.liked]: false,
  [clip.likeCount]: 4,
  [clip.clipPrice]: 60,
  [clip.wholePrice]: 300,
};

const allOpen = {
  [clip.id]: 's',
  [clip.clips]: [1, 2, 3].map((id) => ({ ...clipJson(id), [clip.unlocked]: true })),
};

let gateway: FakeGateway;
let settings: SettingsStore;
let viewer: SeriesViewer;

function open(userId: string, lastClip?: LastClip): SeriesViewer {
  const services = {
    userId,
    settings,
    telemetry: new RecordedTelemetry(),
    wallet: newWallet(),
  };
  const requests = new SeriesViewerRequests(gateway, 's');
  return releaseAfterTest(new SeriesViewer('s', { lastClip }, { requests, ...services }));
}

beforeEach(async () => {
  gateway = new FakeGateway({
    [wire.detailPath]: { [clip.id]: 's', [clip.clips]: [1, 2, 3].map(clipJson) },
    [wire.clipPath]: postJson,
    [wire.likePath]: null,
    [wire.buyPath]: null,
  });
  settings = new SettingsStore({ load: async () => new Map(), write: async () => {} });
  viewer = open('lily');
  await viewer.load();
});

const openClips = () => {
  const { value } = viewer.state;
  return value.kind === 'ready' && value.series.clips.filter(({ unlocked }) => unlocked).map(({ id }) => id);
};

test('on a shared device each person resumes where they stopped, or else where they did on another one', async () => {
  await viewer.watched(3);
  const elsewhere = { id: 2 } as LastClip;
  const viewers = [open('lily', elsewhere), open('ben', elsewhere), open('tom')];
  await Promise.all(viewers.map((one) => one.load()));
  expect(viewers.map(({ lastWatched, pages }) => [lastWatched.value, pages.index.value])).toEqual([
    [3, 2],
    [2, 1],
    [null, 0],
  ]);
});

test('a paid clip opens even when the series cannot be reloaded', async () => {
  const detail = { [clip.id]: 's', [clip.clips]: [1, 2, 3].map(clipJson) };
  for (const [what, price, open] of [
    ['clip', 60, [1, 3]],
    ['series', 300, [1, 2, 3]],
  ] as const) {
    gateway.answer(wire.detailPath, detail).answer(wire.buyPath, () => {
      gateway.answer(wire.detailPath, unreachable());
    });
    await viewer.buy(3, what, price);
    expect(openClips()).toEqual(open);
  }
  expect(gateway.paramsOf(wire.buyPath).map((params) => params[wire.clipId])).toEqual([3, 0]);
});

test.each([
  ['an earlier clip', [2, 3], 1],
  ['the paid clip itself', [1, 2], 2],
])(
  'the clip that was paid for stays on screen when the author has meanwhile deleted %s',
  async (_, left, at) => {
    viewer.pages.goTo(2);
    gateway.answer(wire.detailPath, { [clip.id]: 's', [clip.clips]: left.map(clipJson) });
    await viewer.buy(3, 'clip', 60);
    const { value } = viewer.state;
    const shown = value.kind === 'ready' && value.series.clips[viewer.pages.index.value];
    expect([viewer.pages.index.value, shown]).toMatchObject([at, { id: 3, unlocked: true }]);
  },
);

test('a price that the author has changed is shown, not taken', async () => {
  gateway.answer(wire.clipPath, { ...postJson, [clip.clipPrice]: 990, [clip.wholePrice]: null });
  await expect(viewer.buy(3, 'clip', 60)).rejects.toThrow(PriceChangedError);
  await expect(viewer.buy(3, 'series', 300)).rejects.toThrow(PriceChangedError);
  expect(viewer.postIfHere(3)).toMatchObject({ clipPrice: 990, wholePrice: null });
  expect(gateway.callsOf(wire.buyPath)).toEqual([]);
});

test('after a purchase the other clips show the present price of the whole series', async () => {
  await viewer.post(2);
  gateway.answer(wire.clipPath, { ...postJson, [clip.wholePrice]: null });
  await viewer.buy(3, 'clip', 60);
  expect((await viewer.post(2)).wholePrice).toBeNull();
});

test('a clip that was paid for is open even though the answer was lost', async () => {
  gateway.answer(wire.buyPath, lostAnswer());
  await expect(viewer.buy(3, 'clip', 60)).rejects.toThrow();
  gateway.answer(wire.detailPath, {
    [clip.id]: 's',
    [clip.clips]: [clipJson(1), clipJson(2), { ...clipJson(3), [clip.unlocked]: true }],
  });
  await viewer.buy(3, 'clip', 60);
  expect(openClips()).toEqual([1, 3]);
  await expect(viewer.buy(2, 'clip', 60)).rejects.toThrow();
  expect(openClips()).toEqual([1, 3]);
});

test('no clip of a series is paid for before it is known whether a payment for the whole series arrived', async () => {
  gateway.answer(wire.buyPath, () => {
    gateway.answer(wire.detailPath, unreachable());
    return lostAnswer();
  });
  await expect(viewer.buy(3, 'series', 300)).rejects.toThrow();
  await expect(viewer.buy(3, 'clip', 60)).rejects.toThrow();
  gateway.answer(wire.detailPath, allOpen);
  await viewer.buy(3, 'clip', 60);
  expect(gateway.callsOf(wire.buyPath)).toHaveLength(1);
  expect(openClips()).toEqual([1, 2, 3]);
});

test('no clip of a series is paid for while a payment for the whole series is on its way', async () => {
  gateway.answer(wire.buyPath, () => void gateway.answer(wire.detailPath, allOpen));
  const late = gateway.hold(wire.buyPath);
  const both = [viewer.buy(3, 'series', 300), viewer.buy(3, 'clip', 60)];
  await expect.poll(() => gateway.callsOf(wire.buyPath).length).toBe(1);
  late.release();
  await Promise.all(both);
  expect(gateway.callsOf(wire.buyPath)).toHaveLength(1);
});

test('a payment for the whole series that arrives late is not repeated, even after a clip was paid for', async () => {
  gateway.answer(wire.buyPath, lostAnswer());
  await expect(viewer.buy(3, 'series', 300)).rejects.toThrow();
  gateway.answer(wire.buyPath, null);
  await viewer.buy(3, 'clip', 60);
  gateway.answer(wire.detailPath, allOpen);
  await viewer.buy(3, 'series', 300);
  expect(gateway.callsOf(wire.buyPath)).toHaveLength(2);
});

test('clips that were unlocked on another page are loaded again, also one that was free before', async () => {
  await viewer.post(3);
  gateway.answer(wire.detailPath, allOpen);
  await viewer.refreshIfStale();
  expect([openClips(), viewer.postIfHere(3)]).toEqual([[1, 2, 3], undefined]);

  await viewer.post(1); // without a video: its free time is over
  expect(openClips()).toEqual([2, 3]);
  await viewer.refreshIfStale();
  expect([openClips(), viewer.postIfHere(1)]).toEqual([[1, 2, 3], undefined]);
});

test('a liked clip is still liked when the person comes back to it before the answer, unless it is refused', async () => {
  const like = async () => viewer.likeOf(await viewer.post(1));
  const late = gateway.hold(wire.likePath);
  const first = (await like()).toggle();
  expect((await like()).liking.value).toEqual({ liked: true, count: 5 });
  gateway.answer(wire.likePath, refusal(1));
  late.release();
  await expect(first).rejects.toThrow();
  expect((await like()).liking.value).toEqual({ liked: false, count: 4 });
});

test('plays the next clip, but not after a manual page turn or pick, nor after the last clip', () => {
  viewer.goOn(1);
  expect(viewer.pages.index.value).toBe(1);
  viewer.goOn(1);
  expect(viewer.pages.index.value).toBe(1);
  viewer.pages.follow(1.3);
  viewer.goOn(2);
  expect(viewer.pages.index.value).toBe(1);
  viewer.pages.follow(2);
  viewer.goOn(3);
  expect(viewer.pages.index.value).toBe(2);
});
