/*
 * Pins the texts that the formatters give for times, counts and durations, mostly at the edges
 * where the wording or unit changes. Times are built from local calendar parts and compared with a
 * fixed `now`, so the results don't hang on the day of the run. One test instead moves a fake
 * clock past midnight to see a shown time update itself.
 */
import { effect } from '@preact/signals-core';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  formatCompactCount,
  formatElapsedTime,
  formatLargeCount,
  formatRelativeTime,
  formatSecondsAsClock,
  formatTimestamp,
  formatWithCommas,
} from './time_formats.ts';

/**
 * Months count from 0, so this is 30 March, a Monday.
 */
const now = new Date(2026, 2, 30, 15, 4).getTime();
/**
 * Steps back by calendar days, not by 24 hours: the constructor carries a day of the month that is
 * out of range into the next or previous month.
 */
const ago = (days: number, hours = 0, minutes = 0) => new Date(2026, 2, 30 - days, hours, minutes).getTime();

// Six days back is the last to show a weekday; at seven the same weekday comes round again, so the
// date takes over.
test.each([
  ['earlier today: the clock alone', ago(0, 9, 5), '09:05'],
  ['later today: the clock too', ago(0, 23, 0), '23:00'],
  ['a minute before midnight', ago(1, 23, 59), '昨天 23:59'],
  ['the day of a change to summer time counts as one', ago(1, 0, 30), '昨天 00:30'],
  ['six days back', ago(6, 8, 0), '星期二 08:00'],
  ['seven days back', ago(7, 8, 0), '3月23日 08:00'],
  ['tomorrow', ago(-1, 8, 0), '3月31日 08:00'],
  ['last year', new Date(2025, 11, 31, 8).getTime(), '2025年12月31日 08:00'],
])('formats a time: %s', (_, time, expected) => {
  expect(formatRelativeTime(time, { withTime: true, now })).toBe(expected);
});

test('a time on screen changes after midnight', () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 12, 23, 59) });
  // Registered at once, so that the real timers return even when an expectation fails.
  onTestFinished(() => void vi.useRealTimers());
  const sent = Date.now();
  let shown = '';
  // The effect runs again only if the formatter reads a signal that changes with the day; `sent`
  // itself stays the same.
  const leave = effect(() => {
    shown = formatRelativeTime(sent);
  });
  expect(shown).toBe('23:59');
  vi.advanceTimersByTime(2 * 60_000);
  leave();
  expect(shown).toBe('昨天');
});

test('formats how long ago a time was', () => {
  const [minute, hour, day] = [60, 3600, 86_400];
  // Pairs around each change of unit. Months have 30 days and years 365, all rounded down: 364
  // days give 12 months, 800 days 2 years.
  const seconds = [0, 2.9, 3, 59, minute, hour, 29 * day, 30 * day, 364 * day, 365 * day, 800 * day];
  expect(seconds.map((count) => formatElapsedTime(now - count * 1000, now))).toEqual([
    '刚刚',
    '刚刚',
    '3秒前',
    '59秒前',
    '1分钟前',
    '1小时前',
    '29天前',
    '1个月前',
    '12个月前',
    '1年前',
    '2年前',
  ]);
  expect(formatElapsedTime(now + 60_000, now)).toBe('2026/03/30 15:05');
});

test('shortens counts', () => {
  // The unit is chosen before rounding: 9999 stays in thousands and becomes 10.0k, not 1.0w.
  const counts = [999, 1000, 1250, 9999, 123_456_789, -5000];
  expect(counts.map((count) => formatCompactCount(count))).toEqual([
    '999',
    '1.0k',
    '1.3k',
    '10.0k',
    '12345.7w',
    '-5000',
  ]);
  expect(formatCompactCount(10_000, { decimals: 0, words: true })).toBe('1万');
  expect([9999, 10_000, 99_999_999, 100_000_000].map(formatLargeCount)).toEqual([
    '9999',
    '1.0万',
    '10000.0万',
    '1.0亿',
  ]);
  expect(() => formatCompactCount(1000, { decimals: 21 })).toThrow(RangeError);
});

test('groups the digits of a count', () => {
  expect([0, 999, 1000, 1_234_567].map(formatWithCommas)).toEqual(['0', '999', '1,000', '1,234,567']);
});

test('formats durations and dates', () => {
  // Minutes are not carried into hours: 123,456 seconds are 2057 minutes and 36 seconds.
  expect([0, 65, 3600, 123_456].map(formatSecondsAsClock)).toEqual(['00:00', '01:05', '60:00', '2057:36']);
  expect(formatTimestamp(now)).toBe('2026/03/30 15:04');
  // A `Date` reaches no further than 8.64e15 ms from 1970.
  expect(() => formatTimestamp(8.7e15)).toThrow(RangeError);
});
