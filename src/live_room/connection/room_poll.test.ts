/*
 * Drives `RoomPoll` against a scripted page, mostly on fake timers, so that waits of up to a
 * minute pass at once. `pollOf` records the requests and updates. Tests that pass a non-zero first
 * cursor to `start` get no history request; those that pass an empty list do, because the poll
 * then takes its first answer as the beginning.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { roomUserWire as person } from '#data/people/wire.ts';
import { roomServerWire as wire } from '../wire.ts';
import { RoomPoll } from './room_poll.ts';
import type { RoomUpdate } from './room_update.ts';

beforeEach(() => void vi.spyOn(console, 'debug').mockReturnValue());
afterEach(() => void vi.restoreAllMocks());

type Answer = object | Error;

const answer = (data: object): Answer => ({ [wire.status]: wire.ok, [wire.data]: data });
const open = { [wire.roomStatus]: 1 };

/** A poll whose server sends these answers in turn, and repeats the last one. */
function pollOf(...answers: Answer[]) {
  const requests: { path: string; since: unknown; spare: unknown }[] = [];
  const updates: RoomUpdate[] = [];
  /** The first answers to the request for the history. */
  const before: Answer[] = [];
  const poll = new RoomPoll({
    async ask(path, query) {
      requests.push({ path, since: query[wire.since], spare: query[wire.spareCursor] });
      const news = () => (answers.length > 1 ? answers.shift() : answers[0]);
      // History answers have a queue of their own, so that a history request does not use up an
      // answer meant for a poll. Once that queue is empty, the request succeeds without lines.
      const next = path === wire.historyPath ? (before.shift() ?? answer({})) : news();
      if (next instanceof Error) throw next;
      return JSON.stringify(next);
    },
    onUpdate: (update) => updates.push(update),
  });
  const polls = () => requests.filter(({ path }) => path === wire.pollPath).length;
  return { poll, requests, updates, before, polls };
}

test.each([
  ['when told', answer({ ...open, [wire.delay]: 15 }), 15_000],
  [
    'when told, also if the rest is unreadable',
    answer({ ...open, [wire.delay]: 15, [wire.now]: '7' }),
    15_000,
  ],
  ['after at least one second', answer({ ...open, [wire.delay]: 0 }), 1000],
  ['after a minute at most', answer({ ...open, [wire.delay]: 3_000_000 }), 60_000],
  ['after two seconds for an unreadable answer', answer({ ...open, [wire.delay]: '15' }), 2000],
  ['after two seconds when refused', { [wire.status]: 'no' }, 2000],
  ['after two seconds without an answer', new Error('away'), 2000],
])('asks again %s', async (_, first, ms) => {
  vi.useFakeTimers();
  const { poll, polls } = pollOf(first);
  poll.start([1]);
  // The first poll runs at once. Checking one millisecond before the delay ends and again at its
  // end catches both a shorter and a longer wait.
  await vi.advanceTimersByTimeAsync(ms - 1);
  expect(polls()).toBe(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(polls()).toBe(2);
  poll.release();
  expect(vi.getTimerCount()).toBe(0);
});

test('continues from its cursors after a minute offline, and loads the history once', async () => {
  vi.useFakeTimers();
  const first = answer({ ...open, [wire.now]: 7, [wire.lineCursor]: 5 });
  const away = Array.from({ length: 30 }, () => new Error('away'));
  const { poll, requests } = pollOf(first, ...away, answer(open));
  poll.start([]);
  // Polls come every 2 seconds: the first answer at 0 s, the 30 failures from 2 s to 60 s, and the
  // open answer at 62 s. That one has no cursors, so 7 stays.
  await vi.advanceTimersByTimeAsync(62_000);
  expect(requests.filter(({ path }) => path === wire.historyPath)).toEqual([
    { path: wire.historyPath, since: 7, spare: 0 },
  ]);
  expect(requests[0]).toEqual({ path: wire.pollPath, since: 0, spare: 0 });
  expect(requests.at(-1)).toEqual({ path: wire.pollPath, since: 7, spare: 0 });
  poll.release();
});

test('asks for the history again after a failure, with the cursors of the first update', async () => {
  vi.useFakeTimers();
  const [first, second, third] = [7, 8, 9].map((now) => answer({ ...open, [wire.now]: now }));
  const { poll, requests, before } = pollOf(first!, second!, third!);
  before.push(new Error('lost'));
  poll.start([]);
  await vi.advanceTimersByTimeAsync(10_000);
  const history = requests.filter(({ path }) => path === wire.historyPath);
  // The history fails after the update with 7 and is asked for again after the one with 8, still
  // from 7. It then succeeds, so the update with 9 asks no more.
  expect(history.map(({ since }) => since)).toEqual([7, 7]);
  poll.release();
});

test('`refresh` polls at once, but not during a request', async () => {
  vi.useFakeTimers();
  const { poll, polls } = pollOf(answer(open));
  poll.start([1]);
  // The request from `start` is still running, so this call does nothing.
  poll.refresh();
  await vi.advanceTimersByTimeAsync(100);
  expect(polls()).toBe(1);
  poll.refresh();
  poll.refresh();
  // The first of the two calls dropped the wait and began a request, so the second found no wait
  // to end. The next poll is due after 2000 ms, one more than passes here.
  await vi.advanceTimersByTimeAsync(1999);
  expect(polls()).toBe(2);
  poll.release();
});

test.each([
  ['1', 1],
  [1.0, 1],
  [5, 0],
  [undefined, 0],
])('in the state %j it reports %i updates', async (status, times) => {
  const people = [{ [person.userId]: '7', [person.listed]: true }];
  const { poll, updates } = pollOf(answer({ [wire.roomStatus]: status, [wire.arrivals]: people }));
  // With an empty list the history would arrive as one more update and spoil the count.
  poll.start([1]);
  await vi.waitFor(() => expect(updates).toHaveLength(times));
  poll.release();
});
