import { batch } from '@preact/signals-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { profileWire } from '#data/people/wire.ts';
import type { PlaybackRecord } from '#data/posts/playback_record.ts';
import { type FeedEntry, readFeedEntry } from '#data/rooms/feed_entry.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { GatewayError } from '#net/gateway.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { FeedPager } from './feed_pager.ts';

/**
 * Each letter becomes a room with that letter as its id. Each call makes new objects, so rooms
 * with equal ids are still different objects.
 */
const roomsOf = (ids: string) =>
  [...ids].map((id) =>
    readFeedEntry({ [feedEntryWire.roomId]: id, [feedEntryWire.kind]: 0, [profileWire.userId]: id }),
  );

/**
 * Rooms are open by default, so the request for the next room removes nothing unless a test
 * changes the answer.
 */
const playback = vi.fn(async (_id: string) => ({ available: true }) as PlaybackRecord);
let rooms: ConstructorParameters<typeof FeedPager>[0] & {
  firstList: ValueHolder<readonly FeedEntry[] | null>;
  loadMore: ReturnType<typeof vi.fn>;
  removeItemById: ReturnType<typeof vi.fn>;
};
let pager: FeedPager;
let layoutChosen: ValueHolder<boolean>;

beforeEach(() => {
  playback.mockClear();
  rooms = {
    firstList: new ValueHolder<readonly FeedEntry[] | null>(roomsOf('abcdefgh')),
    currentItem: new ValueHolder<FeedEntry | null>(null),
    fetchCachedRecord: playback,
    loadMore: vi.fn(),
    removeItemById: vi.fn(),
  } as unknown as typeof rooms;
  layoutChosen = new ValueHolder(true);
  pager = new FeedPager(rooms, layoutChosen);
  pager.start();
});
afterEach(() => pager.release());

/**
 * The room on the visible page, whereas `chosen` is the one that the list state names as current.
 */
const seen = () => pager.items.value?.[pager.pages.index.value]?.id;
const chosen = () => rooms.currentItem.value?.id;

test('the visible room stays when the list changes; if it is gone, the next one shows; a refresh starts over', () => {
  pager.pages.goTo(3);
  expect([seen(), chosen()]).toEqual(['d', 'd']);
  const list = rooms.firstList.value ?? [];
  const without = (ids: string) => list.filter(({ id }) => !ids.includes(id));
  rooms.firstList.value = without('a');
  expect([seen(), pager.pages.index.value]).toEqual(['d', 2]);
  rooms.currentItem.value = null; // for example, the person has hidden the room
  // No current room is left to hold on to, so the page keeps its index: 2 was `d` and is now `e`.
  rooms.firstList.value = without('ad');
  expect([seen(), chosen()]).toEqual(['e', 'e']);
  batch(() => {
    rooms.currentItem.value = null;
    rooms.firstList.value = roomsOf('xdy');
  });
  expect([seen(), chosen()]).toEqual(['x', 'x']);
});

test('a swipe goes on when the list has loaded again meanwhile', () => {
  pager.pages.goTo(3);
  // The swipe is six tenths of the way from `d` at 3 to `e` at 4, so `e` already counts as
  // visible.
  pager.pages.follow(3.6);
  const list = roomsOf('xabcdefgh');
  // The new room in front moves each place up by one, and 3.6 becomes 4.6. The current room is a
  // new object with the same id, which must not turn the pages back to `d`.
  batch(() => {
    rooms.currentItem.value = list.find(({ id }) => id === 'd') ?? null;
    rooms.firstList.value = list;
  });
  expect([seen(), pager.pages.between.value]).toEqual(['e', 4.6]);
});

test('follows the person to the room that they chose on another page', () => {
  rooms.currentItem.value = rooms.firstList.value?.[5] ?? null;
  expect(seen()).toBe('f');
});

test('remembers the room that the person has left until they move on', () => {
  pager.pages.goTo(1);
  rooms.currentItem.value = rooms.firstList.value?.[2] ?? null; // the person turned to another room there
  pager.comeBack();
  expect([seen(), pager.leftRoomId.value]).toEqual(['c', 'c']);
  // `c` moves from 2 to 1 here. That is no move by the person, so it is still the room they left.
  rooms.firstList.value = rooms.firstList.value?.slice(1) ?? null;
  expect([seen(), pager.leftRoomId.value]).toEqual(['c', 'c']);
  pager.pages.goTo(0);
  expect([seen(), pager.leftRoomId.value]).toEqual(['b', null]);
});

test('names no room while the feed shows in another layout', () => {
  pager.pages.goTo(1);
  layoutChosen.value = false;
  // The pager takes over the new list while hidden but selects nothing from it until its layout is
  // chosen again.
  rooms.firstList.value = roomsOf('xyz');
  expect(chosen()).toBeUndefined();
  layoutChosen.value = true;
  expect([seen(), chosen()]).toEqual(['x', 'x']);
});

test('loads more rooms when only five are left', () => {
  // The visible room counts too: at index 3 of 8 there are 5 left, which is not fewer than 5, and
  // at index 4 there are 4.
  pager.pages.goTo(3);
  expect(rooms.loadMore).not.toHaveBeenCalled();
  pager.pages.goTo(4);
  expect(rooms.loadMore).toHaveBeenCalledOnce();
});

test.each([
  ['its room has closed', async () => ({ available: false }) as PlaybackRecord, ['c']],
  ['the service refuses', async () => Promise.reject(new GatewayError('refused', 'gone')), ['c']],
  ['not when the service is unreachable', async () => Promise.reject(unreachable()), []],
])('removes the next room from the lists: %s', async (_, answer, removed) => {
  // Turning to `b` requests the playback data of `c` in advance, and this answer is used for that
  // request alone.
  playback.mockImplementationOnce(answer);
  pager.pages.goTo(1);
  // Lets the answer arrive and the pager act on it before the check.
  await delay(0);
  expect(rooms.removeItemById.mock.calls.flat()).toEqual(removed);
});
