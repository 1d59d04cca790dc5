/*
 * Checks `moveNumber` on the real clock, once stopped straight away and once run to its goal.
 */
import { expect, test } from 'vitest';
import { moveNumber } from './move_number.ts';

test('a number moves to its goal and ends exactly there; a stopped one stays where it is', async () => {
  const seen: number[] = [];
  const stopped: number[] = [];
  const stop = moveNumber({ from: 0, to: 1, ms: 50, show: (value) => stopped.push(value) });
  stop();
  // This curve ends at 0.9, a value of 2.3, so the exact 2 must come from the final step.
  moveNumber({ from: 5, to: 2, ms: 100, curve: (share) => share * 0.9, show: (value) => seen.push(value) });
  await expect.poll(() => seen.at(-1)).toBe(2);
  expect(seen[0]).toBeCloseTo(5, 0);
  expect(seen).toEqual(seen.toSorted((a, b) => b - a));
  expect(stopped).toHaveLength(1);
});
