import { beforeEach, expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { profileWire } from '#data/people/wire.ts';
import { type FeedEntry, readFeedEntry } from '#data/rooms/feed_entry.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { fieldKeys, reportKeys, stageNames } from '#telemetry/wire.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { RoomOpenMode } from './room_open_mode.ts';
import { RoomPager } from './room_pager.ts';

const room = (id: string) =>
  readFeedEntry({ [feedEntryWire.roomId]: id, [profileWire.userId]: `host ${id}`, [feedEntryWire.kind]: 0 });
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(room) as [FeedEntry, FeedEntry, FeedEntry, FeedEntry];

let asked: string[];
let telemetry: RecordedTelemetry;
const firstList = new ValueHolder<readonly FeedEntry[] | null>(null);
const secondList = new ValueHolder<readonly FeedEntry[] | null>([d]);
const currentItem = new ValueHolder<FeedEntry | null>(null);
beforeEach(() => {
  asked = [];
  telemetry = new RecordedTelemetry();
  firstList.value = [a, b, c];
  currentItem.value = null;
});

function open(entry: FeedEntry, mode: RoomOpenMode, more?: { visitKey?: string; entry?: undefined }) {
  const note = (what: string) => async () => {
    asked.push(what);
    return 0 as const;
  };
  const rooms = { firstList, secondList, currentItem, refresh: note('refresh'), loadMore: note('more') };
  const opened = { id: entry.id, entry, mode, ...more };
  const pager = releaseAfterTest(new RoomPager(rooms, opened, telemetry));
  pager.start();
  const order = () => pager.items.value.map(({ id }) => id).join('');
  return { pager, order };
}

test.each([
  ['from the list, in its place there', RoomOpenMode.pager, b, 'abc', 1],
  ['by a link, before all others', RoomOpenMode.link, b, 'bac', 0],
  ['from the list, which has lost it meanwhile', RoomOpenMode.pager, d, 'dabc', 0],
])('a room opened %s', (_, mode, entry, expected, at) => {
  const { pager, order } = open(entry, mode);
  expect([order(), pager.pages.index.value, pager.current.value.id]).toEqual([expected, at, entry.id]);
});

test('a room opened by its id has its entry from either list', () => {
  for (const entry of [b, d]) {
    const { pager } = open(entry, RoomOpenMode.link, { entry: undefined });
    expect([pager.current.value.entry, pager.items.value[0]?.entry]).toEqual([entry, entry]);
  }
});

test('the list changes only after the current room, whose page stays', () => {
  const { pager, order } = open(b, RoomOpenMode.pager);
  firstList.value = [b, d];
  expect([order(), pager.pages.index.value]).toEqual(['abd', 1]);
  expect(asked).toContain('more');
});

test('a room that the person swipes to becomes that of the feed only if the feed does not list it', () => {
  const { pager } = open(b, RoomOpenMode.pager);
  firstList.value = ['a', 'b', 'c'].map(room); // loaded again
  pager.pages.follow(2);
  expect(currentItem.value).toBeNull();
  firstList.value = [b];
  pager.pages.follow(0);
  expect(currentItem.value?.id).toBe('a');
});

test('loads a list that was never loaded, and keeps the room first', () => {
  firstList.value = null;
  const { order } = open(b, RoomOpenMode.pager);
  expect([order(), asked[0]]).toEqual(['b', 'refresh']);
  firstList.value = [a, b];
  expect(order()).toBe('ba');
});

test('a single room keeps loading until there are others', async () => {
  vi.useFakeTimers();
  firstList.value = null;
  open(b, RoomOpenMode.link);
  await vi.advanceTimersByTimeAsync(3500);
  expect(asked.filter((what) => what === 'refresh')).toHaveLength(3);
  firstList.value = [a, b];
  await vi.advanceTimersByTimeAsync(60_000);
  expect(asked.filter((what) => what === 'refresh')).toHaveLength(3);
  vi.useRealTimers();
});

test('the current room changes only when the swipe has ended', () => {
  const { pager } = open(a, RoomOpenMode.pager);
  pager.pages.follow(0.7);
  expect(pager.current.value.id).toBe('a');
  pager.pages.follow(1);
  expect(pager.current.value.id).toBe('b');
});

test('a visit begins with the video and ends at the next room; only the opened room continues its report', () => {
  const { pager } = open(a, RoomOpenMode.pager, { visitKey: 'opened' });
  pager.pages.follow(1); // left before the video began
  pager.played({ id: 'a', entry: a });
  pager.played({ id: 'b', entry: b });
  pager.pages.follow(0);
  pager.played({ id: 'a', entry: a });
  pager.release();
  pager.played({ id: 'b', entry: b }); // its player is released with the page
  const told = telemetry.records.map((record) => [
    record[reportKeys.stage],
    record[fieldKeys.contentId],
    record[reportKeys.runKey] === 'opened',
  ]);
  expect(told).toEqual([
    [stageNames.play, 'b', false],
    [stageNames.leave, 'b', false],
    [stageNames.play, 'a', true],
    [stageNames.leave, 'a', true],
  ]);
});
