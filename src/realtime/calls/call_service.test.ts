/*
 * Runs call requests against a fake gateway, fake pushes and a fake clock, and checks the states
 * they pass through and the messages the service receives. A request is opened through the
 * gateway, then waits until a pushed reply, its deadline, a release or a newer request ends it.
 * The tests count calls per path to see whether a request was kept alive, taken back or followed
 * by a reload of the list. Time moves just when a test advances it, so the order of pushes and
 * advances matters.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { profileWire } from '#data/people/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { FakePushes } from '#testing/fake_pushes.ts';
import { fakeWindowLocks } from '#testing/fake_window_locks.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { pushKinds } from '../pushed_messages.ts';
import { CallService } from './call_service.ts';
import type { TimedRequest } from './timed_request.ts';
import { callWire as wire } from './wire.ts';

/** How far the service's clock is ahead. */
const OFFSET_MS = 60_000;

let gateway: FakeGateway;
let pushes: FakePushes;
let calls: CallService;
let takeWindowLock: ReturnType<typeof fakeWindowLocks>;

/** Starts the service in one of the person's windows. */
function openWindow(): CallService {
  // The deadline lies 63 seconds after the page's clock, but this clock is 60 seconds ahead, so 3
  // seconds are left.
  const serverTime = async () => Date.now() + OFFSET_MS;
  return releaseAfterTest(new CallService({ gateway, pushes, serverTime, takeWindowLock }));
}

beforeEach(() => {
  vi.useFakeTimers({ now: 1_700_000_000_000 });
  const owner = { [profileWire.userId]: '10002' };
  gateway = new FakeGateway({
    [wire.entriesPath]: {
      [pageWire.next]: -1,
      [pageWire.items]: [1, 2].map((id) => ({ [wire.id]: id, ...owner, [wire.price]: 30 })),
    },
    [wire.openPath]: { [wire.deadline]: 1_700_000_063, [wire.aliveInterval]: 1 },
    [wire.alivePath]: null,
    [wire.closePath]: null,
  });
  pushes = new FakePushes();
  // Shared by all windows of a test, so that a request in one can end that of another. It must
  // exist before `openWindow` reads it.
  takeWindowLock = fakeWindowLocks();
  calls = openWindow();
});

/**
 * Reads `calls` when it is run, so a test changes the window by assigning that variable.
 */
const ask = (entryId = 1) => releaseAfterTest(calls.runTimedRequest({ entryId, withVideo: true }));
/**
 * Replies to a request arrive under the same kind as the end of a call; their fields tell them
 * apart.
 */
const push = (message: object) => pushes.push({ kind: pushKinds.callEnded, ...message });
const count = (path: string) => gateway.callsOf(path).length;

function seen({ state }: TimedRequest): unknown {
  const now = state.value;
  return now.kind === 'waiting' ? now.secondsLeft.value : now.kind;
}

test("a request counts down to its deadline by the service's clock", async () => {
  const request = ask();
  const states = [seen(request)];
  for (let second = 0; second < 4; second++) {
    // The first step just lets the answer to the opening arrive, without using up a second of the
    // countdown.
    await vi.advanceTimersByTimeAsync(second === 0 ? 1 : 1000);
    states.push(seen(request));
  }
  expect(states).toEqual(['opening', 3, 2, 1, 'timedOut']);
  await vi.advanceTimersByTimeAsync(10_000);
  expect([count(wire.alivePath), count(wire.closePath)]).toEqual([3, 1]); // they may just have picked up
});

test('a request whose deadline has passed ends at once', async () => {
  // This equals the page's own time, but by the service's clock it passed 60 seconds ago.
  gateway.answer(wire.openPath, { [wire.deadline]: 1_700_000_000, [wire.aliveInterval]: 2 });
  const request = ask();
  await vi.advanceTimersByTimeAsync(1);
  expect([seen(request), count(wire.alivePath)]).toEqual(['timedOut', 0]);
});

// The last column is the number of list reloads: a person who no longer takes calls makes the list
// outdated, the other replies do not.
test.each([
  ['answered', { [wire.answered]: { [wire.id]: 1, [wire.userId]: '10002', [wire.userName]: '阿南' } }, 0],
  ['declined', { [wire.declined]: { [wire.id]: 1 } }, 0],
  ['unavailable', { [wire.unavailable]: '1' }, 1],
])('a reply ends the request: %s', async (kind, reply, reloads) => {
  const request = ask();
  await vi.advanceTimersByTimeAsync(1);
  push({ [wire.declined]: { [wire.id]: 2 } }); // a reply to another request
  push({ [wire.declined]: 'nonsense' });
  push({ call: { [wire.id]: 1 } }); // a call has ended
  // Still 3, because none of these messages ended the request and no second has passed.
  expect(seen(request)).toBe(3);
  push(reply);
  expect(request.state.value).toMatchObject({ kind, entryId: 1 });
  // With an interval of one second, more alive messages would follow here if the reply had not
  // stopped them.
  await vi.advanceTimersByTimeAsync(10_000);
  const after = [wire.alivePath, wire.closePath, wire.entriesPath].map(count);
  expect([seen(request), ...after]).toEqual([kind, 1, 0, reloads]);
});

test('takes back a cancelled request at once and after a late answer, and keeps the next one', async () => {
  // Keeps the opening unanswered, so that the request is released before its outcome is known.
  const held = gateway.hold(wire.openPath);
  const first = ask();
  await vi.advanceTimersByTimeAsync(1);
  first.release();
  expect(count(wire.closePath)).toBe(1);
  held.release();
  const second = ask();
  await vi.advanceTimersByTimeAsync(1);
  expect([seen(first), seen(second)]).toEqual(['opening', 3]);
  const key = gateway.paramsOf(wire.openPath)[0]![wire.key];
  // The service may handle the first closing before the opening, so the late answer causes a
  // second one. Both carry the key of the first request, which leaves the second untouched
  // although it has the same entry.
  expect(gateway.paramsOf(wire.closePath).map((params) => params[wire.key])).toEqual([key, key]);
});

test.each<[string, () => void]>([
  ['in the same window', () => {}],
  [
    'in another window',
    () => {
      calls = openWindow();
    },
  ],
])('a new request replaces the previous one: %s', async (_, choose) => {
  const first = ask(1);
  await vi.advanceTimersByTimeAsync(1);
  choose();
  const second = ask(2);
  await vi.advanceTimersByTimeAsync(1);
  // The one closing belongs to the replaced request.
  expect([seen(first), seen(second), count(wire.closePath)]).toEqual(['replaced', 3, 1]);
});

test('takes back an answered request when its call cannot be joined: the answer was to an earlier one', async () => {
  const request = ask();
  await vi.advanceTimersByTimeAsync(1);
  push({ [wire.answered]: { [wire.id]: 1, [wire.userId]: '10002', [wire.userName]: '阿南' } });
  // Releasing an answered request must not close it, because the call is about to use it.
  request.release();
  // No answered request has entry 2, so nothing is withdrawn.
  calls.answeredRequest(2)?.withdraw();
  expect(count(wire.closePath)).toBe(0);
  calls.answeredRequest(1)?.withdraw();
  expect(count(wire.closePath)).toBe(1);
});

test('takes back a request once the network has returned, but not after the person has signed out', async () => {
  const request = ask();
  await vi.advanceTimersByTimeAsync(1);
  gateway.answer(wire.closePath, unreachable());
  request.release();
  await vi.advanceTimersByTimeAsync(10_000);
  const tries = count(wire.closePath);
  // A lower bound is enough to prove repetition without fixing the delays between the tries.
  expect(tries).toBeGreaterThan(2);
  calls.release();
  // The tries together take a little more than a minute, so more would be due in this time if
  // `release` did not stop them.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(count(wire.closePath)).toBe(tries);
});

test('takes back a request whose answer was lost, because the service may have received it', async () => {
  gateway.answer(wire.openPath, unreachable());
  const request = ask();
  await vi.advanceTimersByTimeAsync(1);
  expect([seen(request), count(wire.closePath), count(wire.entriesPath)]).toEqual(['failed', 1, 0]);
});

test('reports a refusal and loads the list again', async () => {
  gateway.answer(wire.openPath, refusal(60012, '余额不足'));
  const request = ask();
  await vi.advanceTimersByTimeAsync(1);
  expect(request.state.value).toMatchObject({ kind: 'failed', error: { code: 60012 } });
  // A refusal proves that the request was not opened, so there is nothing to take back, unlike
  // after a lost answer.
  expect(count(wire.closePath)).toBe(0);
  const { entries } = calls;
  // The test never loads the list itself; the items come from the reload that the refusal caused.
  expect(entries.state.value.items.map(({ id, isLive }) => [id, isLive])).toEqual([
    [1, false],
    [2, false],
  ]);
  calls.replaceListItemById(2, true);
  const changed = entries.state.value;
  expect(changed.items.map(({ isLive }) => isLive)).toEqual([false, true]);
  calls.replaceListItemById(2, true);
  calls.replaceListItemById(3, true);
  // The same value for entry 2 and the unknown entry 3 both leave the very same state object, so
  // nothing that watches the list is updated.
  expect(entries.state.value).toBe(changed);
});
