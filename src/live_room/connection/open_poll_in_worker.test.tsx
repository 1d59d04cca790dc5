/*
 * Runs `openPollInWorker` with real workers and a page whose `ask` returns a fixed answer. A
 * worker's life shows in the locks whose names begin with `room `, so both tests end by waiting
 * until no such lock is left.
 */
import { expect, test, vi } from 'vitest';
import { roomServerWire as wire } from '../wire.ts';
import { openPollInWorker } from './open_poll_in_worker.ts';
import type { RoomPollPage } from './room_poll.ts';

const news = { [wire.roomStatus]: 1, [wire.now]: 7, [wire.broadcast]: { [wire.onAir]: 1 } };
const answer = JSON.stringify({ [wire.status]: wire.ok, [wire.data]: news });

/** Counts the workers by the locks that they hold. */
async function countWorkers(): Promise<number> {
  // The page's own request for a worker's lock stays pending while the worker lives, so pending
  // ones count too.
  const { held = [], pending = [] } = await navigator.locks.query();
  return [...held, ...pending].filter(({ name }) => name?.startsWith('room ')).length;
}

test('a worker sends its requests through the page, and reports updates to it', async () => {
  const page = { ask: vi.fn(async () => answer), onUpdate: vi.fn() } satisfies RoomPollPage;
  const poll = openPollInWorker(page, () => {});
  poll.start([3]);
  await expect.poll(() => page.onUpdate).toHaveBeenCalledOnce();
  expect(page.ask.mock.calls).toMatchObject([[wire.pollPath, { [wire.since]: 3 }]]);
  // Cursor 3 gives way to the answer's 7, the four absent cursors become 0, and the default delay
  // of 2000 ms holds because the answer names none.
  expect(page.onUpdate.mock.calls).toMatchObject([[{ onAir: true }, [7, 0, 0, 0, 0], 2000]]);
  poll.refresh();
  await expect.poll(() => page.ask).toHaveBeenCalledTimes(2);
  poll.release();
  await expect.poll(countWorkers).toBe(0);
});

test('opening twenty rooms leaves no worker behind', async () => {
  const died = vi.fn();
  let alive = 0;
  for (let room = 0; room < 20; room++) {
    const ask = vi.fn(async () => answer);
    const poll = openPollInWorker({ ask, onUpdate: () => {} }, died);
    poll.start([]);
    // Rooms 0, 5, 10 and 15 wait for a request; the others are released right after `start`.
    if (room % 5 === 0) {
      await expect.poll(() => ask).toHaveBeenCalled();
      alive = Math.max(alive, await countWorkers());
    }
    poll.release();
  }
  await expect.poll(countWorkers).toBe(0);
  expect([alive > 0, died.mock.calls.length]).toEqual([true, 0]);
});
