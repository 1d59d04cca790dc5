/*
 * Runs `Relations` against a fake session and gateway to pin down how follows appear, settle and
 * revert, and how they keep in step with the account's number and the paged list. `shown` records
 * what a view sees through `current`, while `followsMany` plays a service whose list shifts as
 * people are unfollowed. Tests about timing hold an answer back, act in between and then release
 * it.
 */
import { effect } from '@preact/signals-core';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { END_OF_LIST } from '#core/paged_list.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { profileWire } from '#data/people/wire.ts';
import type { GatewayCall } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import { accountRequests as wire } from '../wire.ts';
import { type RelationChange, Relations } from './relations.ts';

let session: FakeSession;
let gateway: FakeGateway;
let relations: Relations;
const countFollowing = vi.fn();
const refreshCurrentUser = vi.fn(async () => {});
/**
 * `asked` is writable here so that a test can pretend the account was loaded meanwhile:
 * `Relations` compares its value from before the request with the one after.
 */
let account: { asked: number } & Pick<
  AccountStateStore,
  'countFollowing' | 'markStale' | 'refreshCurrentUser'
>;
let telemetry: RecordedTelemetry;
let changes: RelationChange[];

beforeEach(() => {
  vi.clearAllMocks();
  session = new FakeSession('1');
  gateway = new FakeGateway({ [wire.followPath]: null, [wire.unfollowPath]: null });
  telemetry = new RecordedTelemetry();
  account = { asked: 1, countFollowing, markStale: () => {}, refreshCurrentUser };
  relations = new Relations(session, gateway, account, telemetry);
  changes = [];
  relations.relationChanges.listen((change) => changes.push(change));
});
afterEach(() => relations.release());

/**
 * Pass `followed: true` when checking an unfollow. With the default of false, `current` would give
 * the expected result even if no mark had been kept.
 */
const person = (more: Partial<UserProfile> = {}) =>
  newUserProfile({ id: '7', followed: false, followerCount: 5, ...more });

/** Records each follow state that a view of the person shows. */
function shown(profile: UserProfile) {
  const states: unknown[] = [];
  const stop = effect(() => {
    const { followed, followerCount } = relations.current(profile);
    states.push([followed, followerCount]);
  });
  return { states, stop };
}

test('a follow shows at once and stays when the gateway agrees', async () => {
  const held = gateway.hold(wire.followPath);
  const view = shown(person());
  // `setFollowed` sets the mark before its first await, so the view has its second entry as soon
  // as this call returns.
  const following = relations.followUser('7', 'post 3');
  expect(view.states).toEqual([
    [false, 5],
    [true, 6],
  ]);
  expect([changes, countFollowing.mock.calls]).toEqual([[], []]);
  held.release();
  await following;
  expect(view.states.at(-1)).toEqual([true, 6]);
  expect([changes, countFollowing.mock.calls]).toEqual([[{ userId: '7', followed: true }], [[1]]]);
  expect(gateway.paramsOf(wire.followPath)).toEqual([{ [wire.userId]: '7', [wire.source]: 'post 3' }]);
  // A profile loaded since then is shown unchanged.
  expect(relations.current(person({ followed: true, followerCount: 6 })).followerCount).toBe(6);
  view.stop();
});

// A refusal only drops the mark, and the original profile shows again. No count is calculated
// backwards, so an unknown state and a count of 0 come back exactly as they were.
test.each([
  ['the follow state was unknown', person({ followed: null })],
  ['they were followed already', person({ followed: true })],
  ['they had no followers', person({ followerCount: 0 })],
])('a refused follow changes nothing: %s', async (_, profile) => {
  gateway.answer(wire.followPath, refusal(500, '稍后再试'));
  const before = [profile.followed, profile.followerCount];
  const view = shown(profile);
  await expect(relations.followUser('7')).rejects.toThrow('稍后再试');
  expect([view.states.at(-1), relations.current(profile)]).toEqual([before, profile]);
  expect([changes, countFollowing.mock.calls]).toEqual([[], []]);
  expect(telemetry.records).toMatchObject([{ outcome: 'fail', failure: 500, source: 'follow' }]);
  view.stop();
});

test('when the service says that the person is followed already, the account reloads: an earlier try may have succeeded', async () => {
  // `acceptAlreadySo` turns this code into a success. The mark and the change event follow as
  // usual, but the account's number may already include the unfollow, so it is loaded again
  // instead of being lowered by one.
  gateway.answer(wire.unfollowPath, refusal(13021));
  await relations.removeRelation('7');
  expect(relations.current(person({ followed: true })).followed).toBe(false);
  expect(changes).toEqual([{ userId: '7', followed: false }]);
  expect([countFollowing.mock.calls, refreshCurrentUser.mock.calls]).toEqual([[], [[]]]);
});

test('nobody is counted twice if the account is loaded while a follow is on its way', async () => {
  const held = gateway.hold(wire.followPath);
  const following = relations.followUser('7');
  account.asked++; // the answer may include the follow
  held.release();
  await following;
  expect([countFollowing.mock.calls, refreshCurrentUser.mock.calls]).toEqual([[], [[]]]);
});

test('a refusal reverts only its own change', async () => {
  const held = gateway.hold(wire.followPath);
  gateway.answer(wire.followPath, unreachable());
  const following = expect(relations.followUser('7')).rejects.toThrow();
  await vi.waitFor(() => expect(gateway.calls).toHaveLength(1));
  const leaving = relations.removeRelation('7');
  expect(gateway.paramsOf(wire.unfollowPath)).toEqual([]); // a retry of the follow would undo it
  held.release();
  // The unfollow's mark has already taken the place of the follow's in `asked`. The failed follow
  // removes marks by identity and finds none; removing by the person's id would drop the newer
  // one.
  await following;
  await leaving;
  expect(relations.current(person({ followed: true })).followed).toBe(false);
});

test('of many taps on a slow line, only the first and the last are sent', async () => {
  const held = gateway.hold(wire.followPath);
  const view = shown(person());
  const following = relations.followUser('7');
  await vi.waitFor(() => expect(gateway.calls).toHaveLength(1));
  const replaced = [relations.removeRelation('7'), relations.followUser('7')];
  const last = relations.removeRelation('7');
  // All these requests carry the change key `follow 7`, so each waiting one is replaced by the
  // next and rejects as cancelled. `setFollowed` does not report those, which leaves two outcomes
  // in the telemetry.
  for (const one of replaced) await expect(one).rejects.toMatchObject({ cancelled: true });
  held.release();
  await Promise.all([following, last]);
  expect(gateway.calls.map(({ path }) => path)).toEqual([wire.followPath, wire.unfollowPath]);
  expect(view.states.at(-1)).toEqual([false, 5]);
  expect(telemetry.records.map(({ outcome }) => outcome)).toEqual(['success', 'success']);
  view.stop();
});

test('follows several people with one request', async () => {
  await relations.followUsers(['7', '8']);
  await relations.followUsers([]);
  expect(gateway.paramsOf(wire.followPath)).toMatchObject([{ [wire.userId]: '7,8' }]);
  expect(changes.map(({ userId }) => userId)).toEqual(['7', '8']);
  expect(countFollowing.mock.calls).toEqual([[2]]);
});

test('blocks and unblocks a person', async () => {
  gateway.answer(wire.blockPath, null);
  gateway.answer(wire.unblockPath, null);
  await relations.setUserRelation('7', true);
  await relations.setUserRelation('8', false);
  expect(gateway.paramsOf(wire.blockPath)).toEqual([{ [wire.userId]: '7', [wire.reason]: 0 }]);
  expect(gateway.paramsOf(wire.unblockPath)).toEqual([{ [wire.userId]: '8', [wire.reason]: 0 }]);

  const late = gateway.hold(wire.blockPath);
  // Both carry the change key `block 9`, but unlike follows they do not replace each other: the
  // second waits. The one unblock call counted next is the earlier one for '8'.
  const both = [relations.setUserRelation('9', true), relations.setUserRelation('9', false)];
  expect(gateway.callsOf(wire.unblockPath)).toHaveLength(1); // a repeat of the block would undo it
  late.release();
  await Promise.all(both);
  expect(gateway.paramsOf(wire.unblockPath)[1]).toMatchObject({ [wire.userId]: '9' });
});

test('later answers of the gateway win over an earlier follow', async () => {
  // The returned function remembers the agreed marks of this moment. '7' has none yet, so the old
  // answer is ignored although it is passed on after the follow.
  const learnBefore = relations.beginRequest();
  await relations.followUser('7');
  learnBefore([person()]); // was requested before the follow
  expect(relations.current(person()).followed).toBe(true);
  // Here the remembered mark is still the current one, so the answer wins. '8' has no mark and
  // causes no change.
  relations.beginRequest()([person({ id: '8' }), person()]);
  expect(relations.current(person({ followed: true })).followed).toBe(false);
  expect(changes).toEqual([
    { userId: '7', followed: true },
    { userId: '7', followed: false },
  ]);
});

test('a person unfollowed on another device is missing from the list, and shown as unfollowed everywhere', async () => {
  await relations.followUsers(['7', '8']);
  const listed = (id: string) => ({ [profileWire.userId]: id, [profileWire.followed]: true });
  // A next position of 20 means the list goes on, so the absence of '7' proves nothing. Once the
  // first page also ends the list, `missingFrom` reports '7' as unfollowed.
  gateway.answer(wire.followedPath, { [pageWire.next]: 20, [pageWire.items]: [listed('8')] });
  await relations.listedProfiles.refresh();
  expect(relations.current(person()).followed).toBe(true); // they may be on the next page
  gateway.answer(wire.followedPath, { [pageWire.next]: END_OF_LIST, [pageWire.items]: [listed('8')] });
  await relations.listedProfiles.refresh();
  const shownNow = ['7', '8'].map((id) => relations.current(person({ id })).followed);
  expect(shownNow).toEqual([false, true]);
});

/** Follows 50 people, listed page by page. Both answers wait for the returned promises, if there are any. */
function followsMany({ unfollowed, listed }: { unfollowed?: Promise<void>; listed?: () => Promise<void> }) {
  const followed = Array.from({ length: 50 }, (_, at) => String(100 + at));
  gateway.answer(wire.unfollowPath, ({ params }: GatewayCall) => {
    followed.splice(followed.indexOf(String(params?.[wire.userId])), 1);
    return unfollowed;
  });
  gateway.answer(wire.followedPath, async ({ params }: GatewayCall) => {
    // Position 20 gives '120' to '139' and a next position of 40; from 40 come the last ten and
    // the end mark, as 60 is beyond 50. The items are cut out before the wait, so a delayed page
    // shows the list as it was when requested.
    const end = Number(params?.[pageWire.position]) + 20;
    const items = followed.slice(end - 20, end).map((id) => ({ [profileWire.userId]: id }));
    const next = end < followed.length ? end : END_OF_LIST;
    await listed?.();
    return { [pageWire.items]: items, [pageWire.next]: next };
  });
  return followed;
}

const listedIds = () => relations.listedProfiles.state.value.items.map(({ profile }) => profile.id);

test('the list that is open shows who was followed elsewhere, and moves nobody who is followed again', async () => {
  const followed = followsMany({});
  const leave = effect(() => void relations.listedProfiles.refreshIfStale());
  await vi.waitFor(() => expect(listedIds()).toHaveLength(20));
  // The fake answers a follow without changing its list, so the test adds '7' itself. As '7' is
  // not among the loaded 20, `followUser` marks the list stale and it loads again; '101' is there
  // already and causes no request.
  followed.unshift('7');
  await relations.followUser('7');
  await vi.waitFor(() => expect(listedIds()[0]).toBe('7'));
  const calls = gateway.callsOf(wire.followedPath).length;
  await relations.followUser('101');
  expect(gateway.callsOf(wire.followedPath)).toHaveLength(calls);
  leave();
});

test('unfollowing while the list loads page by page leaves nobody out', async () => {
  const followed = followsMany({});
  const { listedProfiles } = relations;
  await listedProfiles.refresh();
  // These three stay in the loaded list but leave the service's, where everyone behind them moves
  // up by three. Going on from position 20 would start at '123' and miss '120' to '122', hence the
  // call of `leftService`.
  for (const id of ['100', '101', '102']) await relations.removeRelation(id);
  while (listedProfiles.hasMore) await listedProfiles.loadMore();
  expect(listedIds().slice(3)).toEqual(followed);
});

test.each(['before', 'after'])(
  'nobody is left out if an unfollow is answered %s the last page',
  async (when) => {
    const unfollowed = Promise.withResolvers<void>();
    let page = Promise.withResolvers<void>();
    page.resolve();
    const followed = followsMany({ unfollowed: unfollowed.promise, listed: () => page.promise });
    const { listedProfiles } = relations;
    await listedProfiles.refresh();
    await listedProfiles.loadMore();
    // `listed` reads this variable at each request, so the first two pages came at once and the
    // third waits for the new promise.
    page = Promise.withResolvers();
    const unfollowing = { done: relations.removeRelation('110'), answer: unfollowed.resolve };
    // From here on the service's list lacks '110' although the unfollow is unanswered: position 40
    // now holds '141', and '140' is the person who could get lost.
    await vi.waitFor(() => expect(followed).toHaveLength(49));
    const loading = { done: listedProfiles.loadMore(), answer: page.resolve };
    for (const { done, answer } of when === 'before' ? [unfollowing, loading] : [loading, unfollowing]) {
      answer();
      await done;
    }
    while (listedProfiles.hasMore) await listedProfiles.loadMore();
    expect(listedIds().toSorted()).toEqual([...followed, '110'].toSorted());
  },
);

test('nobody is left out if a page is read before the service has noted an unfollow', async () => {
  const followed = followsMany({});
  const { listedProfiles } = relations;
  await listedProfiles.refresh();
  const held = gateway.hold(wire.unfollowPath);
  const unfollowing = relations.removeRelation('110');
  // This page is still read from all 50 people, although `leftService` has been told of the
  // unfollow. The shift by one comes only afterwards, so it must count for the pages after this
  // one: '140' moves from position 40 to 39.
  await listedProfiles.loadMore();
  held.release();
  await unfollowing;
  while (listedProfiles.hasMore) await listedProfiles.loadMore();
  expect(listedIds().toSorted()).toEqual([...followed, '110'].toSorted());
});
