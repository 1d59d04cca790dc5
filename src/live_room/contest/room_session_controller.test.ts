/*
 * Runs RoomSessionController against a fake gateway and a fake clock. The helpers at the top build
 * wire payloads, enter() builds a started room, and its receive() delivers contest events and lets
 * pending promises settle. Most tests then compare shown(), a small summary of layout, phase, peer
 * and own score. Several cases depend on what comes first, the gateway's answer or an event, so
 * the order of the calls in a test is part of what it checks.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import type { ContestEventKind } from '#data/rooms/room_events.ts';
import { roomContestWire as told } from '#data/rooms/wire.ts';
import { refusal, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { MessagePanelMode, RoomPanelModel } from '../page/room_panel_model.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { roomRequests as wire } from '../wire.ts';
import { RoomSessionController } from './room_session_controller.ts';

// Each test starts at the same fake time, two seconds before `startsAt` in `times`.
beforeEach(() => void vi.useFakeTimers({ now: 100_000 }));

/**
 * The first phase lasts 3.5 seconds on purpose: with a turn that is not on a full second, the
 * countdown has to round up.
 */
const times = { [told.startsAt]: 102_000, [told.turnsAt]: 105_500, [told.endsAt]: 109_000 };
/**
 * Contests with different ids share one timetable, so a later contest in a test is not later by
 * the clock.
 */
const contest = (id: number, peerId = '8') => ({ [told.id]: id, [told.peerId]: peerId, ...times });
const tally = (ownScore: number) => ({ [told.ownScore]: ownScore, [told.peerScore]: 1 });
/**
 * The id counts here: a status whose id is not that of the current contest is dropped.
 */
const forfeit = (id: number) => ({ [told.id]: id, [told.needed]: 2, [told.given]: 0 });
/**
 * `nextId` matters only with `keepsLayout`. The controller then takes it as the current contest
 * before that one has started.
 */
const end = (id: number, keepsLayout: boolean, nextId?: number) => ({
  [told.id]: id,
  [told.keepsLayout]: keepsLayout,
  [told.nextId]: nextId,
});

/**
 * `running` is what the gateway answers about a contest: an object, a refusal, or a function for
 * an answer that comes later. `lookUp` serves both the room and the session, so a test can delay
 * or fail the loading of profiles.
 */
async function enter(running: object = {}, lookUp = async (id: string) => newUserProfile({ id })) {
  const test = new TestRoom({}, lookUp);
  // Must come before the start of the room, because the session may ask for the contest as soon as
  // the room runs.
  test.gateway.answer(wire.contestPath, running);
  const panel = new RoomPanelModel();
  const media = releaseAfterTest(new RoomMediaController(new ValueHolder(null)));
  const profiles = { lookupCachedOrLoad: lookUp };
  // Date.now is faked too, so the server time of the session and its timers advance together.
  const session = new RoomSessionController(test.room, panel, media, profiles, Date.now);
  releaseAfterTest(test.room);
  releaseAfterTest(session);
  test.room.start();
  // Advancing by zero moves no time but lets promises settle, so the first answer has been handled
  // when enter() returns.
  await vi.advanceTimersByTimeAsync(0);
  const receive = async (...events: [ContestEventKind, object][]) => {
    test.receive({ contestEvents: events.map(([kind, payload]) => ({ kind, payload: { ...payload } })) });
    await vi.advanceTimersByTimeAsync(0);
  };
  // A function and not an object, because the signals have to be read anew at each check.
  const shown = () => ({
    layout: media.layout.value.mode,
    phase: session.phase.value.name,
    peer: session.peer.value?.id,
    ownScore: session.score.value.tally.ownScore,
  });
  return { session, panel, media, receive, shown, gateway: test.gateway };
}

// Sampled from 100_000 to 109_000. At 102_000 the turn is 3.5 seconds away, shown as 4; at 105_000
// half a second is left, shown as 1. At 106_000 the second phase has 3 seconds, and at 109_000
// `now < endsAt` is false, which gives "after".
test('a contest moves through its phases by the clock', async () => {
  const { session, receive } = await enter();
  await receive(['started', contest(4)]);
  const seen = [];
  for (let second = 0; second < 10; second++) {
    const { name, secondsLeft } = session.phase.value;
    seen.push(secondsLeft === null ? name : `${name} ${secondsLeft}`);
    await vi.advanceTimersByTimeAsync(1000);
  }
  expect(seen.join(', ')).toBe(
    'before, before, first 4, first 3, first 2, first 1, second 3, second 2, second 1, after',
  );
});

// The controller reads each event within its own readOrNull, so the tally that is not a number is
// lost alone and the 9 after it still counts. A kind that take() does not handle changes nothing.
test('an unreadable event does not stop the others', async () => {
  const { receive, shown } = await enter();
  await receive(
    ['started', contest(4)],
    ['tally', { [told.ownScore]: 'many' }],
    ['tally', tally(9)],
    ['splitEnded', {}],
  );
  expect(shown()).toEqual({ layout: 'split', phase: 'before', peer: '8', ownScore: 9 });
});

test('after a contest the host gets the full picture back, unless another contest follows', async () => {
  const { receive, shown } = await enter();
  await receive(['started', contest(4)], ['tally', tally(9)]);
  // The end names contest 5 as the next one: the score and phase are reset, while the layout and
  // the peer stay.
  await receive(['ended', end(4, true, 5)]);
  expect(shown()).toEqual({ layout: 'split', phase: 'none', peer: '8', ownScore: 0 });
  // The close of contest 4 comes after contest 5 has begun. Its id is no longer current, so the
  // score of 3 survives.
  await receive(
    ['started', contest(5)],
    ['tally', tally(3)],
    ['closed', { [told.id]: 4, [told.reason]: 'late' }],
  );
  expect(shown()).toEqual({ layout: 'split', phase: 'before', peer: '8', ownScore: 3 });
  await receive(['closed', { [told.id]: 5, [told.reason]: 'left' }]);
  expect(shown()).toEqual({ layout: 'full', phase: 'none', peer: undefined, ownScore: 0 });
});

test('joins a running contest with its score, or with its result', async () => {
  const running = await enter({ [told.contest]: { ...contest(4), ...tally(6) } });
  expect(running.shown()).toEqual({ layout: 'split', phase: 'before', peer: '8', ownScore: 6 });
  expect(running.session.score.value.outcome).toBeNull();
  // With a result in the answer, join() shows that result in place of the plain tally.
  const decided = await enter({
    [told.contest]: { ...contest(4), ...tally(6), ...forfeit(4), [told.outcome]: 2 },
  });
  expect(decided.session.score.value).toMatchObject({ outcome: { name: 'won' }, status: { needed: 2 } });
  // This status belongs to contest 3 while 4 is running, so its 7 must not replace the 2.
  await decided.receive(['status', { ...forfeit(3), [told.needed]: 7 }]);
  expect(decided.session.score.value.status?.needed).toBe(2);
});

// The end is accepted although no contest is known yet, and its id is remembered as the last one
// that ended. When the answer names the same id a second later, join() turns it away.
test("a contest that ended before the gateway's answer arrives does not start again", async () => {
  const { receive, shown } = await enter(() =>
    delay(1000).then(() => ({ [told.contest]: { ...contest(4), ...tally(6) } })),
  );
  await receive(['ended', end(4, false)]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown()).toMatchObject({ layout: 'full', phase: 'none' });
});

test('a contest whose end was not announced is over once the gateway no longer names it', async () => {
  const { shown, gateway } = await enter({ [told.contest]: { ...contest(4), ...tally(6) } });
  // The end is due after 9 seconds and the first check comes 10 seconds later, at 119_000, then
  // about every 10 seconds. As long as the gateway still names contest 4, the checks change
  // nothing.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(shown()).toMatchObject({ layout: 'split', phase: 'after' });
  gateway.answer(wire.contestPath, { [told.contest]: { ...contest(5, '9'), ...tally(7) } });
  // The check at about 169_000 finds contest 5 in place of 4, ends 4 and loads 5 with its score.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(shown()).toMatchObject({ peer: '9', ownScore: 7 });
  // The end of contest 5 has also passed, so its own watch checks after 10 seconds. Now no contest
  // is named, and the split ends.
  gateway.answer(wire.contestPath, {});
  await vi.advanceTimersByTimeAsync(10_000);
  expect(shown()).toEqual({ layout: 'full', phase: 'none', peer: undefined, ownScore: 0 });
});

test('a result that arrives before the late answer about the contest is kept', async () => {
  const { session, receive } = await enter(() =>
    delay(1000).then(() => ({ [told.contest]: { ...contest(4), ...tally(6) } })),
  );
  // The outcome replaces the score object that loadRunning() noted when it asked. join() sees the
  // difference and keeps the 7 instead of the older 6 from the answer.
  await receive(['outcome', { ...tally(7), ...forfeit(4), [told.outcome]: 2 }]);
  await vi.advanceTimersByTimeAsync(1000);
  expect(session.score.value).toMatchObject({ outcome: { name: 'won' }, tally: { ownScore: 7 } });
});

test('a contest begins without the score of the last one, also if the end of that was not announced', async () => {
  const decided = { ...contest(4), ...tally(6), ...forfeit(4), [told.outcome]: 2 };
  const { session, receive } = await enter({ [told.contest]: decided });
  // The id changes from 4 to 5 without an end in between, which is when startRoomCall() clears the
  // score.
  await receive(['started', contest(5)]);
  expect(session.score.value).toMatchObject({ tally: { ownScore: 0 }, outcome: null, status: null });
});

// In both cases no contest is known and none has ended, so the tally makes the session ask again.
// A refusal has to clear the loading flag, or this second request would not be sent. The 5 is
// shown before the request, so the 6 in the answer counts as newer.
test.each([
  ['began before the first update', {}],
  ['was refused to the visitor at first', refusal(503, 'busy')],
])('a contest that %s is loaded when its score comes', async (_, answer) => {
  const { receive, shown, gateway } = await enter(answer);
  gateway.answer(wire.contestPath, { [told.contest]: { ...contest(4), ...tally(6) } });
  await receive(['tally', tally(5)]);
  expect(shown()).toEqual({ layout: 'split', phase: 'before', peer: '8', ownScore: 6 });
});

test.each([
  ['begins', {}, { [told.contest]: { ...contest(4), ...tally(6) } }, 'split'],
  ['ends', { [told.contest]: { ...contest(4), ...tally(6) } }, {}, 'full'],
])('on a slow line, a contest that %s before the first update', async (_, before, now, layout) => {
  const { receive, shown, gateway } = await enter(before);
  // The answer changes only after the session has asked once, and the update that follows has no
  // events. Only a second request can reveal the change: loadRunning() finds a contest that began,
  // checkEnd() one that is over.
  await vi.advanceTimersByTimeAsync(3000);
  gateway.answer(wire.contestPath, now);
  await receive();
  expect(shown().layout).toBe(layout);
});

// The media controller lives longer than the session, so the session has to undo the split itself
// when it is released.
test('leaving the room during a contest restores the full picture', async () => {
  const { session, receive, shown } = await enter();
  await receive(['started', contest(4)]);
  session.release();
  expect(shown().layout).toBe('full');
});

test('a host profile that arrives after the contest is ignored', async () => {
  const found = new Map<string, () => void>();
  const { receive, shown } = await enter({}, (id) => {
    return new Promise((resolve) => found.set(id, () => resolve(newUserProfile({ id }))));
  });
  await receive(['started', contest(4, '8')], ['started', contest(5, '9')]);
  // Contest 5 is current by now, so the profile for contest 4 fails the id check.
  found.get('8')?.();
  await vi.advanceTimersByTimeAsync(0);
  expect(shown().peer).toBeUndefined();
  found.get('9')?.();
  // After this end no contest is current and the id check would accept anything. A profile that
  // comes later is kept out because the split is no longer shown.
  await receive(['ended', end(5, false)]);
  expect(shown()).toEqual({ layout: 'full', phase: 'none', peer: undefined, ownScore: 0 });
});

test('the other host appears also if their profile could not be loaded at first', async () => {
  const lookUp = vi.fn(async (id: string) => newUserProfile({ id }));
  const { receive, shown } = await enter({}, lookUp);
  // Set after enter(), so that no lookup made while entering can use up the one failure.
  lookUp.mockRejectedValueOnce(unreachable());
  await receive(['started', contest(4)]);
  expect(shown().peer).toBeUndefined();
  await vi.advanceTimersByTimeAsync(1000);
  expect(shown().peer).toBe('8');
});

test('the chat makes space for both hosts once, and the person can change it meanwhile', async () => {
  const { panel, receive } = await enter();
  const { belowPicture, high, full } = MessagePanelMode;
  panel.setSelectedTab(full);
  await receive(['started', contest(4)]);
  expect(panel.mode.value).toBe(belowPicture);
  panel.setSelectedTab(high);
  // The split stays up between the two contests, so enterTwoPartyMode() is not called again and
  // the height chosen by the person remains.
  await receive(['ended', end(4, true, 5)], ['started', contest(5)]);
  expect(panel.mode.value).toBe(high);
  await receive(['ended', end(5, false)]);
  expect(panel.mode.value).toBe(high);
});

test('a contest that begins or ends during a game leaves the chat low, and after the game the chat is below both hosts', async () => {
  const { panel, receive } = await enter();
  const { low, belowPicture, full } = MessagePanelMode;
  panel.setSelectedTab(full);
  panel.setSelectedTab(low);
  await receive(['started', contest(4)]);
  // The contest has changed only the height that the chat will return to, and its end does not put
  // back the earlier one. That is why restoreHeight() gives belowPicture and not full.
  await receive(['ended', end(4, false)]);
  expect(panel.mode.value).toBe(low);
  panel.restoreHeight(); // the game closes
  expect(panel.mode.value).toBe(belowPicture);
});

test('the rules of a contest are loaded once, and again after a failure', async () => {
  const { session, receive, gateway } = await enter();
  // Without a contest the result is an empty list, and no request is made.
  expect(await session.fetchRoomListCached()).toEqual([]);
  await receive(['started', contest(4)]);
  // No answer for the rules is set yet. The failure must not stay in the cache, or the next call
  // would fail as well.
  await expect(session.fetchRoomListCached()).rejects.toThrow();
  const rules = [{ title: '输的一方', lines: ['唱一首歌'] }];
  gateway.answer(wire.contestRulesPath, { [wire.contestRules]: rules });
  expect(await session.fetchRoomListCached()).toEqual(rules);
  await session.fetchRoomListCached();
  // Of the four calls, the first had no contest and the last came from the cache, which leaves two
  // requests for contest 4.
  const asked = gateway.calls.filter(({ path }) => path === wire.contestRulesPath);
  expect(asked.map(({ params }) => params?.[wire.contestId])).toEqual([4, 4]);
});
