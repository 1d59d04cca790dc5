/*
 * Checks the text of describeTimeLeft at or just below the switch to a larger unit, for a moment
 * already past, and for a date in the next year.
 */
import { expect, test } from 'vitest';
import { describeTimeLeft } from './time_left_badge.tsx';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const now = new Date(2030, 0, 1, 12).getTime();

test.each([
  [-5000, '剩0秒'],
  [59_999, '剩59秒'],
  [MINUTE, '剩1分钟'],
  [23 * HOUR + 59 * MINUTE, '剩23小时'],
  [24 * HOUR, '剩1天'],
  [6 * 24 * HOUR + 23 * HOUR, '剩6天'],
  [7 * 24 * HOUR, '1月8日止'],
  [365 * 24 * HOUR, '2031年1月1日止'],
])('%d ms from now: %s', (left, text) => {
  expect(describeTimeLeft(new Date(now + left), now)[0]).toBe(text);
});
