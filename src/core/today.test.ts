/*
 * Runs the day signal on a fake clock across one midnight and a skipped day, and checks which
 * dates its subscriber sees.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { today } from './today.ts';

test('changes once after midnight, also when the device has slept', () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 12, 23, 59) });
  onTestFinished(() => void vi.useRealTimers());
  const seen: string[] = [];
  const stop = today.subscribe((date) => seen.push(date));
  vi.advanceTimersByTime(30_000);
  seen.length = 0; // the date when the file was loaded, then that of this test
  vi.advanceTimersByTime(10 * 60_000);
  // Setting the clock fires no timers, as in sleep; the next check finds the 14th.
  vi.setSystemTime(new Date(2026, 4, 14, 8));
  vi.advanceTimersByTime(30_000);
  stop();
  expect(seen.map((date) => new Date(date).getDate())).toEqual([13, 14]);
  expect(vi.getTimerCount()).toBe(0);
});
