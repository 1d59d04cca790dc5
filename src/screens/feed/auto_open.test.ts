/*
 * Drives the countdown with fake timers through a pause, a reset and a full run.
 */
import { expect, test, vi } from 'vitest';
import { AutoOpen } from './auto_open.ts';

test('opens a room after eight seconds of uninterrupted playing', () => {
  vi.useFakeTimers();
  let playing = true;
  const open = vi.fn();
  const countdown = new AutoOpen(() => playing, open);
  countdown.run(true);
  vi.advanceTimersByTime(7000);
  playing = false;
  vi.advanceTimersByTime(5000);
  expect(countdown.secondsLeft.value).toBe(1);
  countdown.run(false); // another room comes into sight
  playing = true;
  vi.advanceTimersByTime(5000);
  expect(countdown.secondsLeft.value).toBe(8);
  countdown.run(true);
  vi.advanceTimersByTime(7999);
  expect(open).not.toHaveBeenCalled();
  // The timers reach 28 seconds after the restart, time for three countdowns, yet the room opens
  // once because the last tick stops the ticking.
  vi.advanceTimersByTime(20_001);
  expect(open).toHaveBeenCalledOnce();
  countdown.release();
});
