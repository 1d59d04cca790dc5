/*
 * Runs a countdown on fake timers while the device's clock jumps back.
 */
import { expect, test, vi } from 'vitest';
import { Countdown } from './countdown.ts';

test('counts whole seconds down and ends once, also when the device’s clock is set back', () => {
  vi.useFakeTimers({ now: 10_000 });
  const onEnd = vi.fn();
  const countdown = new Countdown(2500, onEnd);
  const shown = [countdown.secondsLeft.value];
  const stop = countdown.secondsLeft.subscribe((seconds) => shown.push(seconds));
  vi.setSystemTime(-3_600_000);
  vi.advanceTimersByTime(10_000);
  stop();
  countdown.release();
  vi.useRealTimers();
  // 2500 ms rounds up to 3, seen once directly and once on subscribing; 2 follows after 500 ms,
  // then one step a second.
  expect(shown).toEqual([3, 3, 2, 1, 0]);
  expect(onEnd).toHaveBeenCalledOnce();
});
