/*
 * Hands `RoomWorker` a fake poll and keeps the page it receives, so that the test can report
 * updates itself and choose the time between them.
 */
import { expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import type { RoomPollPage } from './room_poll.ts';
import type { RoomUpdate } from './room_update.ts';
import { RoomWorker } from './room_worker.ts';

test.each([
  ['late when it was due long ago', 2000, true],
  ['on time when the server wants few requests', 20_000, undefined],
])('an update after 20 seconds is %s', (_, nextInMs, late) => {
  vi.useFakeTimers();
  let page!: RoomPollPage;
  const worker = releaseAfterTest(
    new RoomWorker((given) => {
      page = given;
      return { start() {}, refresh() {}, release() {} };
    }),
  );
  const updates: RoomUpdate[] = [];
  worker.updates.listen((update) => updates.push(update));
  worker.start({ ask: async () => '' } as never);
  page.onUpdate({}, [1], nextInMs);
  // The same 20 seconds pass in both cases: ten times the announced 2000 ms, but exactly the
  // announced 20,000 ms, which is not late.
  vi.advanceTimersByTime(20_000);
  page.onUpdate({}, [2], nextInMs);
  expect(updates.map((update) => update.late)).toEqual([undefined, late]);
  vi.useRealTimers();
});
