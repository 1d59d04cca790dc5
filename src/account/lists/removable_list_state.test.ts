/*
 * Runs the two room lists against a fake gateway and a fake session, with new ones for each test.
 * Answers are set by path, and some are held back to fix the order in which requests, removals,
 * follows and sign-outs overlap. Rooms are named by single letters, so a whole list can be
 * compared as one string.
 */
import { effect } from '@preact/signals-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { END_OF_LIST, LoadOutcome } from '#core/paged_list.ts';
import { profileWire } from '#data/people/wire.ts';
import { playbackWire } from '#data/posts/wire.ts';
import { readFeedEntry } from '#data/rooms/feed_entry.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, lostAnswer, unreachable } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import type { RelationChange } from '../people/relations.ts';
import { accountRequests as wire } from '../wire.ts';
import { RemovableListState } from './removable_list_state.ts';

/**
 * The raw entry as the service sends it. Unless a host is given, room a belongs to `host a`, which
 * is how tests address it through its host.
 */
const told = (id: string, hostId = `host ${id}`) => ({
  [feedEntryWire.roomId]: id,
  [feedEntryWire.kind]: 0,
  [profileWire.userId]: hostId,
});
/**
 * Each letter becomes one room: `page('ab', -1)` holds the rooms a and b and ends the list.
 */
const page = (ids: string, next: number) => ({
  [pageWire.items]: [...ids].map((id) => told(id)),
  [pageWire.next]: next,
});
const room = (...names: Parameters<typeof told>) => readFeedEntry(told(...names));
const [a, b, c] = [room('a'), room('b'), room('c')];

let gateway: FakeGateway;
let session: FakeSession;
let rooms: RemovableListState;
/**
 * The emitter is shared by the tests, while the lists that receive it are made anew and released
 * each time.
 */
const relationChanges = new Emitter<RelationChange>();
/** How far the server's clock is ahead. */
const AHEAD_MS = 60_000;

beforeEach(() => {
  gateway = new FakeGateway();
  session = new FakeSession('1');
  // The clock given to the lists runs a minute ahead of the device, so a request that used the
  // device's time would show.
  rooms = new RemovableListState(session, gateway, { relationChanges }, () => Date.now() + AHEAD_MS);
});
afterEach(() => rooms.release());

/**
 * A list without a value gives undefined and an empty one gives an empty string, so the two can be
 * told apart.
 */
const ids = () =>
  [rooms.firstList.value, rooms.secondList.value].map((list) => list?.map(({ id }) => id).join(''));

/** Loads both lists with these rooms, named by letters. */
async function show(first: string, followed = '', next = END_OF_LIST): Promise<void> {
  // Both answers must be in place first, since one refresh asks for both lists.
  gateway.answer(wire.roomsPath, page(first, next)).answer(wire.followedRoomsPath, page(followed, -1));
  await rooms.refresh();
}

test('removed rooms leave both lists before the event is emitted', async () => {
  await show('abc', 'cb');
  const told: unknown[] = [];
  // The listener notes the lists as they are during the event; if it were emitted too early, they
  // would still contain b.
  rooms.removedBatchEvents.listen((removed) => told.push([removed, ...ids()]));
  // Removing nothing emits nothing, so a single event is recorded.
  rooms.removeItemsByIds([]);
  // The event names x too, although neither list has it.
  rooms.removeItemsByIds(['b', 'x']);
  expect(told).toEqual([[['b', 'x'], 'ac', 'c']]);
});

test('a list that does not change is not published again', async () => {
  await show('ab', 'b');
  const first = rooms.firstList.value;
  rooms.removeItemById('x');
  // This compares identity: a new array with the same rooms would wake the subscribers for
  // nothing.
  expect(rooms.firstList.value).toBe(first);
});

test('the current room stays in its place when it ends, or comes first in a list that lacks it', async () => {
  await show('abc', 'b');
  const [, listed] = rooms.firstList.value ?? [];
  rooms.currentItem.value = listed ?? null;
  rooms.removeItemById('b');
  // Room b is current, so it keeps its place in the first list but leaves the second.
  expect([ids(), rooms.firstList.value?.[1]]).toEqual([['abc', ''], listed]);
  // Room x is not in the list and goes to the front, while b stays although it is no longer
  // current.
  rooms.currentItem.value = room('x');
  expect(ids()[0]).toBe('xabc');
  // The current object takes the place of the listed room with the same id. Room x was there only
  // while it was current and goes away.
  const changed = room('b', 'another host');
  rooms.currentItem.value = changed;
  expect(rooms.firstList.value).toEqual([a, changed, c]);
});

test('the feed of today replaces that of yesterday, but not the room on screen', async () => {
  vi.useFakeTimers();
  await show('abc');
  // Two effects ask for a refresh as two open views would, and run again when a signal they read
  // changes. `void` keeps the promise from becoming the effect's return value.
  const looks = [vi.fn(), vi.fn()].map((seen) => effect(() => void rooms.refreshIfStale().then(seen)));
  rooms.currentItem.value = rooms.firstList.value?.[1] ?? null;
  gateway.answer(wire.roomsPath, {
    ...page('', -1),
    [pageWire.items]: [...'vwbxyz'].map((id) => told(id, `today's host ${id}`)),
  });
  // After two minutes the feed still counts as fresh; once the third has passed it is replaced.
  await vi.advanceTimersByTimeAsync(2 * 60_000);
  await rooms.refreshIfStale();
  expect(ids()[0]).toBe('abc');
  await vi.advanceTimersByTimeAsync(60_000);
  await rooms.refreshIfStale();
  // Room b stays current through the replacement but takes over the new data, here its host.
  expect([ids()[0], rooms.currentItem.value]).toEqual(['vwbxyz', room('b', "today's host b")]);
  rooms.currentItem.value = null;
  gateway.answer(wire.roomsPath, page('ab', -1));
  // No refresh is requested after this removal; advancing by zero only lets pending work finish.
  rooms.removeItemsByIds([...'vwbxyz']);
  await vi.advanceTimersByTimeAsync(0);
  expect(ids()[0], 'an emptied feed is loaded again').toBe('ab');
  for (const leave of looks) leave();
});

test("finds a host's room in the list, or asks the service", async () => {
  await show('a');
  // The host of a loaded room is found without a request, so the number of calls must not grow.
  const asked = gateway.calls.length;
  expect([await rooms.findOrFetchById('host a'), gateway.calls.length]).toEqual(['a', asked]);
  gateway.answer(wire.hostedRoomPath, { [wire.roomId]: 'z' });
  expect(await rooms.findOrFetchById('host z')).toBe('z');
  // An empty answer means that the host has no room, which is a result and not an error.
  gateway.answer(wire.hostedRoomPath, null);
  expect(await rooms.findOrFetchById('host y')).toBeNull();
});

test("loads a room's playback record once for each person, and again after a failure, a payment or its removal, or while it has a price", async () => {
  const { id, streamUrl, owner, kind, available, muted, entry, price } = playbackWire;
  const playback = { [id]: 'a', [streamUrl]: 'a.flv', [owner]: { [profileWire.userId]: '7' }, [kind]: 7 };
  gateway.answer(wire.playbackPath, unreachable());
  await expect(rooms.fetchCachedRecord('a')).rejects.toThrow();
  gateway.answer(wire.playbackPath, { ...playback, [available]: 'true', [muted]: 1 });
  // Two callers at the same time share one request: with the failed one before, that makes two
  // calls.
  const both = await Promise.all([rooms.fetchCachedRecord('a'), rooms.fetchCachedRecord('a')]);
  // The text `'true'` does not count as available, whereas the number 1 does count as muted.
  expect(both[0]).toMatchObject({ id: 'a', available: false, muted: true, entryPrice: null });
  expect([both[1], gateway.calls.length]).toEqual([both[0], 2]);
  // A lost answer leaves open whether the payment went through, so the record is loaded anew in
  // that case as well.
  for (const paid of [lostAnswer(), null]) {
    const unpaid = await rooms.fetchCachedRecord('a');
    gateway.answer(wire.payEntryPath, paid);
    await rooms.payEntry('a').catch(() => {});
    expect(await rooms.fetchCachedRecord('a')).not.toBe(unpaid);
  }
  expect(gateway.paramsOf(wire.payEntryPath)[0]).toEqual({ [wire.roomId]: 'a', [wire.unlocks]: true });
  const paidByOne = await rooms.fetchCachedRecord('a');
  session.signOut();
  session.signIn('2');
  expect(await rooms.fetchCachedRecord('a')).not.toBe(paidByOne);
  // The removal drops the free record, so the next fetch gets to see the price.
  rooms.removeItemById('a');
  // A record with a price is not kept: the second round reads 300, not the 30 from before.
  for (const entryPrice of [30, 300]) {
    gateway.answer(wire.playbackPath, { ...playback, [entry]: { [price]: entryPrice } });
    expect(await rooms.fetchCachedRecord('a')).toMatchObject({ entryPrice });
  }
  // A playback record of this kind is refused, and the error names the field.
  gateway.answer(wire.playbackPath, { ...playback, [kind]: 3 });
  await expect(rooms.fetchCachedRecord('a')).rejects.toThrow(kind);
});

test('an answer requested before a removal or unfollow does not bring the room back, a later one does', async () => {
  gateway.answer(wire.roomsPath, page('abc', 3)).answer(wire.followedRoomsPath, page('bde', -1));
  for (const load of [() => rooms.refresh(), () => rooms.followed.refresh()]) {
    // The held answer lists b, d and e. By the time it arrives b is removed and the host of d
    // unfollowed, so the second list is e, and the first is a and c followed by e.
    const held = gateway.hold(wire.followedRoomsPath);
    const loading = load();
    rooms.removeItemById('b');
    relationChanges.emit({ userId: 'host d', followed: false });
    held.release();
    await loading;
    expect(ids()).toEqual(['ace', 'e']);
  }
  // This request starts after both events, so its answer is taken as it is and b and d return.
  await rooms.refresh();
  expect(ids()).toEqual(['abcde', 'bde']);
});

test('a hidden room stays away when the lists load again before the service has answered', async () => {
  await show('abc', 'b');
  const hiding = Promise.withResolvers<void>();
  // The promise is still pending during the refresh, which is why b is filtered out of both
  // answers.
  rooms.dropItemsFromLists(['b'], hiding.promise);
  await rooms.refresh();
  expect(ids()).toEqual(['ac', '']);
  hiding.resolve();
});

test("a failed load of followed people's rooms is reported until it succeeds", async () => {
  gateway.answer(wire.followedRoomsPath, unreachable());
  expect(await rooms.followed.refresh()).toBe(LoadOutcome.failure);
  // `loaded` stays false after a failure, so that an empty list is not mistaken for a loaded one.
  expect(rooms.followed.state.value).toMatchObject({ loaded: false, error: expect.any(Error) });
  gateway.answer(wire.followedRoomsPath, page('a', -1));
  expect(await rooms.followed.refresh()).toBe(LoadOutcome.noMore);
  expect(rooms.followed.state.value).toEqual({ items: [a], next: END_OF_LIST, loaded: true });
});

test('following people who are live adds their rooms to the second list, with one request', async () => {
  vi.useFakeTimers();
  gateway.answer(wire.followedRoomsPath, page('ab', -1));
  // The two follows come right after each other and have to be answered by one request.
  for (const host of ['host a', 'host b']) relationChanges.emit({ userId: host, followed: true });
  await vi.advanceTimersByTimeAsync(5000);
  expect([ids()[1], gateway.paramsOf(wire.followedRoomsPath).length]).toEqual(['ab', 1]);
});

test('a slow refresh from before a follow does not keep the new room out of the second list', async () => {
  vi.useFakeTimers();
  gateway.answer(wire.roomsPath, page('ab', -1)).answer(wire.followedRoomsPath, page('a', -1));
  const slow = gateway.hold(wire.roomsPath);
  const refreshed = rooms.refresh();
  relationChanges.emit({ userId: 'host b', followed: true });
  await vi.advanceTimersByTimeAsync(2000);
  // The service lists b only from here on, and this answer is held until the older refresh is
  // done.
  const held = gateway.answer(wire.followedRoomsPath, page('ab', -1)).hold(wire.followedRoomsPath);
  await vi.advanceTimersByTimeAsync(2000);
  // The older refresh finishes first and knows only a; the later answer must still be accepted
  // after it.
  slow.release();
  await refreshed;
  held.release();
  await vi.advanceTimersByTimeAsync(0);
  expect(ids()[1]).toBe('ab');
});

test('unfollowing somebody removes their room from the second list', async () => {
  await show('ab', 'ab');
  // The follow is undone at once. Room a leaves the second list only and stays in the first.
  for (const followed of [true, false]) relationChanges.emit({ userId: 'host a', followed });
  relationChanges.emit({ userId: 'host x', followed: false });
  expect(ids()).toEqual(['ab', 'b']);
});

test('asks every 15 seconds for rooms removed since the last answer', async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  session.signOut();
  // Nothing is asked while nobody is signed in: the first recorded time below is that of the
  // sign-in.
  await vi.advanceTimersByTimeAsync(60_000);
  const signedInAt = Date.now() + AHEAD_MS;
  session.signIn('2');
  await show('ab');
  gateway.answer(wire.removedRoomsPath, []);
  await vi.advanceTimersByTimeAsync(15_000);
  gateway.answer(wire.removedRoomsPath, unreachable());
  await vi.advanceTimersByTimeAsync(15_000);
  // The 5 is no room id and must not keep b from being removed.
  gateway.answer(wire.removedRoomsPath, ['b', 5]);
  await vi.advanceTimersByTimeAsync(20_000);
  const since = gateway.paramsOf(wire.removedRoomsPath).map((params) => params[wire.removedSince]);
  // The answer at 15 seconds moves the starting time forward. The request at 30 seconds fails and
  // leaves it, so the one at 45 seconds asks from 15 again and no removal is missed.
  expect(since).toEqual([0, 15_000, 15_000].map((after) => signedInAt + after));
  expect(ids()).toEqual(['a', '']);
  session.signOut();
  // A timer left behind would go on asking after the sign-out.
  expect(vi.getTimerCount()).toBe(0);
});

test('a sign-out empties the lists and cancels the requests', async () => {
  await show('a');
  rooms.currentItem.value = a;
  gateway.hold(wire.hostedRoomPath);
  gateway.hold(wire.playbackPath);
  // Both answers are held, so these requests are still under way when the person signs out.
  const asked = [rooms.findOrFetchById('host z'), rooms.fetchCachedRecord('a')];
  session.signOut();
  expect([rooms.firstList.value, rooms.currentItem.value]).toEqual([null, null]);
  // The waiting callers get a rejection marked as cancelled instead of waiting forever.
  for (const { reason } of (await Promise.allSettled(asked)) as PromiseRejectedResult[]) {
    expect(reason).toMatchObject({ kind: 'cancelled' });
  }
});

test('rooms of followed people come after the first ten, each room once', async () => {
  gateway.answer(wire.roomsPath, page('abcdefghijkl', 12)).answer(wire.followedRoomsPath, page('bxyxl', -1));
  rooms.currentItem.value = a;
  expect(await rooms.refresh()).toBe(LoadOutcome.success);
  // Rooms b and l are in the feed already and x comes twice, so only x and y are inserted after j.
  // The second list keeps the answer as it came. Room a was current when the refresh began and is
  // cleared.
  expect([ids(), rooms.currentItem.value]).toEqual([['abcdefghijxykl', 'bxyxl'], null]);

  gateway.answer(wire.roomsPath, page('bxz', -1));
  // Two calls at once lead to one request from 12. Of its rooms only z is new.
  expect(await Promise.all([rooms.loadMore(), rooms.loadMore()])).toContain(LoadOutcome.noMore);
  expect(ids()[0]).toBe('abcdefghijxyklz');
  expect(await rooms.loadMore()).toBe(LoadOutcome.noMore);
  // The call after the end has sent nothing either.
  expect(gateway.paramsOf(wire.roomsPath).map((params) => params[pageWire.position])).toEqual([0, 12]);
});

test('rooms of followed people are in the feed also when their own page loads them at the same time', async () => {
  gateway.answer(wire.roomsPath, page('ab', -1)).answer(wire.followedRoomsPath, page('xy', -1));
  const held = gateway.hold(wire.followedRoomsPath);
  const refreshed = rooms.refresh();
  // This asks for the followed rooms while the refresh still waits for them; the refresh must not
  // lose x and y to it.
  void rooms.followed.refresh();
  await Promise.resolve();
  held.release();
  await refreshed;
  expect(ids()[0]).toBe('abxy');
});

test('a refresh does not take the person away from a room that they moved on to meanwhile', async () => {
  gateway.answer(wire.roomsPath, page('abc', -1)).answer(wire.followedRoomsPath, page('', -1));
  rooms.currentItem.value = a;
  const refreshed = rooms.refresh();
  // A refresh clears the room that was current at its start. The person has moved from a to b, so
  // b stays.
  rooms.currentItem.value = b;
  await refreshed;
  expect([ids()[0], rooms.currentItem.value]).toEqual(['abc', b]);
});

test('a failed load keeps the rooms; an outdated one, or one after a sign-out, changes nothing', async () => {
  gateway.answer(wire.roomsPath, page('ab', 2)).answer(wire.followedRoomsPath, page('', -1));
  await rooms.refresh();
  // The rooms themselves arrive, but without the followed ones the whole refresh fails and keeps
  // the old items and position.
  gateway.answer(wire.followedRoomsPath, unreachable());
  expect(await rooms.refresh()).toBe(LoadOutcome.failure);
  expect(rooms.state.value).toMatchObject({ items: [a, b], next: 2, loaded: true, error: unreachable() });
  const held = gateway.hold(wire.roomsPath);
  const more = rooms.loadMore();
  // The refresh makes the pending page outdated, and the sign-out then does the same to the
  // refresh, so neither reports a success or a failure.
  const again = rooms.refresh();
  session.signOut();
  held.release();
  expect(await Promise.all([more, again])).toEqual([LoadOutcome.nothing, LoadOutcome.nothing]);
  expect(rooms.state.value).toEqual({ items: [], next: 0, loaded: false });
});
