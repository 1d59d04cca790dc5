import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { accountRequests as wire } from '#account/wire.ts';
import { END_OF_LIST, LoadOutcome, PagedList } from '#core/paged_list.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import { profileWire } from '#data/people/wire.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { feedEntryWire } from '#data/rooms/wire.ts';
import { GatewayError } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { pageOf } from '#sandbox/gateway/answers.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { SuggestionFeed } from './suggestion_feed.ts';

/**
 * Each letter becomes one item that carries the fields of both a person and a room, so the same
 * helper answers both paths.
 */
const page = (ids: string) => ({
  [pageWire.next]: -1,
  [pageWire.items]: [...ids].map((id) => ({
    [profileWire.userId]: id,
    [feedEntryWire.roomId]: id,
    [feedEntryWire.kind]: 0,
  })),
});

let gateway: FakeGateway;
let feed: SuggestionFeed;
/** The answer to a follow. */
let follows: Promise<void>;
const failed = vi.fn();
const loadFollowed = vi.fn(async () => ({ items: [], next: END_OF_LIST }));

beforeEach(() => {
  vi.useFakeTimers();
  vi.clearAllMocks();
  follows = Promise.resolve();
  gateway = new FakeGateway({ [wire.suggestedPath]: page('ab'), [wire.roomsPath]: page('123456') });
  const followed = new Set<string>();
  const relations = {
    current: <T extends UserProfile>(profile: T): T => ({ ...profile, followed: followed.has(profile.id) }),
    followUser: (id: string) => {
      followed.add(id);
      return follows;
    },
  };
  const rooms = new PagedList<FeedEntry>({ load: loadFollowed });
  feed = new SuggestionFeed(gateway, rooms, relations, failed);
});
afterEach(() => feed.release());

const peopleIds = () => feed.people.state.value.items.map(({ profile }) => profile.id).join('');
/**
 * refreshIfStale returns nothing to wait for, so advancing the timers by 0 ms lets the started
 * loads finish.
 */
const seen = () => {
  feed.refreshIfStale();
  return vi.advanceTimersByTimeAsync(0);
};
const pickedIds = () => feed.picks.value.map(({ id }) => id);

// `true` stands for a request for people and `false` for one for rooms. After 31 s only the rooms
// are asked for again. Another 270 s make 301 s, when both are outdated. The rooms of followed
// people do not pass through this gateway and so do not appear.
test('reloads only outdated parts', async () => {
  await seen();
  expect([peopleIds(), pickedIds().join('')]).toEqual(['ab', '1234']);
  const asked = () => gateway.calls.map(({ path }) => path === wire.suggestedPath);
  await vi.advanceTimersByTimeAsync(31_000);
  await seen();
  expect(asked()).toEqual([true, false, false]);
  await vi.advanceTimersByTimeAsync(270_000);
  await seen();
  expect(asked()).toEqual([true, false, false, true, false]);
});

// Six rooms are shuffled and four distinct ids must show. With three rooms the order stays `123`,
// which proves that the shuffle did nothing.
test('shows four other rooms without repetition; with four or fewer there is no choice', async () => {
  await seen();
  feed.shuffleFourPosts();
  expect(new Set(pickedIds()).size).toBe(4);
  gateway.answer(wire.roomsPath, page('123'));
  await feed.refresh();
  feed.shuffleFourPosts();
  expect([pickedIds().join(''), feed.canShuffle]).toEqual(['123', false]);
});

test.each([
  ['people', () => gateway.answer(wire.suggestedPath, unreachable())],
  ['rooms', () => gateway.answer(wire.roomsPath, unreachable())],
  ['rooms of followed people', () => loadFollowed.mockRejectedValueOnce(unreachable())],
])('a refresh fails when one of its requests fails, and tells why: %s', async (_, fail) => {
  // The first refresh succeeds, so the failure after it can come only from the one request that
  // `fail` has broken.
  expect(await feed.refresh()).toBe(LoadOutcome.success);
  fail();
  expect(await feed.refresh()).toBe(LoadOutcome.failure);
  expect(feed.state.value.error).toBeInstanceOf(GatewayError);
});

test('the last follow loads other people', async () => {
  await feed.refresh();
  gateway.answer(wire.suggestedPath, page('bc')); // a request from before the last follow
  // The loop walks the list as it was at the start, so both `a` and `b` are followed although each
  // follow replaces the list. The second one empties it and starts a refresh, whose answer still
  // names `b`. That person is filtered out, and `c` remains.
  for (const person of feed.people.state.value.items) await feed.follow(person);
  await vi.advanceTimersByTimeAsync(0);
  expect(peopleIds()).toBe('c');
});

// There are 62 people and pages of 18. The next page is requested while the service still lists
// the followed person. Then that person goes, and everybody behind moves up by one place. A
// position that ignored this would skip one person at the next page.
test('nobody is left out when more people load before the service has noted a follow', async () => {
  let suggested = [...'abcdefghijklmnopqrstuvwxyz0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ'];
  gateway.answer(wire.suggestedPath, ({ params }: { params: Record<string, number> }) => {
    const { items, next } = pageOf(suggested, params[pageWire.position]!, params[pageWire.size]!);
    return { ...page(items.join('')), [pageWire.next]: next };
  });
  await feed.people.refresh();
  const { promise: noted, resolve } = Promise.withResolvers<void>();
  follows = noted;
  const following = feed.follow(feed.people.state.value.items[0]!);
  // This has to finish before `resolve` is called, or the test would wait forever.
  await feed.loadMore();
  suggested = suggested.slice(1);
  resolve();
  await following;
  while (feed.people.hasMore) await feed.loadMore();
  // The remaining 61 must all be there, in order and without repetition.
  expect(peopleIds()).toBe(suggested.join(''));
});
