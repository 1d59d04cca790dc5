/*
 * Checks which box `ClaimCountdownHolder` offers and when, on a fake clock. `open` wires a holder
 * to an emitter of room updates and a fake claim request; `drop` announces boxes through the
 * emitter and `shown` reads the resulting state.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import type { RoomUpdate } from '../connection/room_update.ts';
import { ClaimCountdownHolder } from './claim_countdown.ts';

beforeEach(() => void vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => void vi.useRealTimers());

function open(serverTime: () => number = Date.now) {
  const updates = new Emitter<RoomUpdate>();
  const claim = vi.fn(async (_: string) => {});
  const boxes = releaseAfterTest(new ClaimCountdownHolder({ updates }, { claim }, serverTime));
  // Takes the milliseconds until each box opens and names the box after them.
  const drop = (...opensIn: number[]) =>
    updates.emit({
      claimables: opensIn.map((ms) => ({ itemId: `box ${ms}`, opensAt: Date.now() + ms })),
    } as RoomUpdate);
  const shown = () => [boxes.state.value.item?.itemId, boxes.state.value.secondsLeft];
  return { boxes, claim, drop, shown };
}

test('counts down to the next box, then offers it until shortly before the one after it', () => {
  const { drop, shown } = open();
  // The limit is strict: 59,500 is below 60,000 and is kept, 60,000 is not. 2400 ms round up to 3
  // seconds.
  drop(59_500, 60_000, 2400); // one opens too late to be counted
  expect(shown()).toEqual(['box 2400', 3]);
  vi.advanceTimersByTime(3000);
  expect(shown()).toEqual(['box 2400', null]);
  // This leads to 63,000 ms: the box of 2400 has had its 60,000 ms, since 2400 is not above 3000,
  // and the next one is already open.
  vi.advanceTimersByTime(60_000);
  expect(shown()).toEqual(['box 59500', null]);
  vi.advanceTimersByTime(60_000);
  expect(shown()).toEqual([undefined, null]);
  expect(vi.getTimerCount()).toBe(0);
});

test('a box comes back when the clock was wrong', () => {
  const aheadMs = new ValueHolder(0);
  const { drop, shown } = open(() => Date.now() + aheadMs.value);
  drop(5000);
  // Two minutes ahead, the box looks long over and is hidden, but it stays in the holder's list.
  aheadMs.value = 120_000;
  vi.advanceTimersByTime(2000);
  expect(shown()).toEqual([undefined, null]);
  // The ticker stopped when nothing was shown; the holder's effect brings the box back, because it
  // read this signal.
  aheadMs.value = 0;
  expect(shown()).toEqual(['box 5000', 3]);
  vi.advanceTimersByTime(1000);
  expect(shown()).toEqual(['box 5000', 2]);
});

test('of several open boxes each can be claimed, the earliest first', async () => {
  const { boxes, claim, drop, shown } = open();
  drop(1000, 2000, 30_000);
  vi.advanceTimersByTime(2000);
  // The last box ends the loop with its 28 seconds. Without it `secondsLeft` would stay null and
  // `item` become null.
  while (boxes.state.value.secondsLeft === null) await boxes.claim(boxes.state.value.item!);
  expect(claim.mock.calls.flat()).toEqual(['box 1000', 'box 2000']);
  expect(shown()).toEqual(['box 30000', 28]);
});

test('a refused box does not block the others, and can be tried again', async () => {
  const { boxes, claim, drop, shown } = open();
  drop(0, 5000);
  const first = boxes.state.value.item!;
  claim.mockRejectedValueOnce(refusal(409));
  await expect(boxes.claim(first)).rejects.toThrow();
  // The refused box is open, but sorts behind one that is still closed.
  expect(shown()).toEqual(['box 5000', 5]);
  vi.advanceTimersByTime(5000);
  await boxes.claim(boxes.state.value.item!);
  expect(shown()).toEqual(['box 0', null]);
});

test('a claimed box disappears; one whose claim failed stays', async () => {
  const { boxes, claim, drop, shown } = open();
  drop(0);
  claim.mockRejectedValueOnce(new Error('too late'));
  await expect(boxes.claim(boxes.state.value.item!)).rejects.toThrow('too late');
  expect(shown()).toEqual(['box 0', null]);
  const { item } = boxes.state.value;
  await Promise.all([boxes.claim(item!), boxes.claim(item!)]); // its card was closed and opened again
  // One failed call, then one shared by the two joined claims.
  expect(claim).toHaveBeenCalledTimes(2);
  expect(shown()).toEqual([undefined, null]);
});
