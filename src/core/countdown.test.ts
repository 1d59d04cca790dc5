import { expect, test, vi } from 'vitest';
import { Countdown } from './countdown.ts';

test('counts whole seconds down to the deadline and ends once', () => {
  vi.useFakeTimers({ now: 10_000 });
  const onEnd = vi.fn();
  const countdown = new Countdown(12_500, { onEnd });
  const shown = [countdown.secondsLeft.value];
  const stop = countdown.secondsLeft.subscribe((seconds) => shown.push(seconds));
  vi.advanceTimersByTime(10_000);
  stop();
  countdown.release();
  vi.useRealTimers();
  expect(shown).toEqual([3, 3, 2, 1, 0]);
  expect(onEnd).toHaveBeenCalledOnce();
});
