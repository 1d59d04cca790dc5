/*
 * Drives `BoxFinds` on a fake clock with a fake request, checking when it asks and what it keeps.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { BoxFinds } from './box_finds.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('finds load once, and again on request at most every two seconds; a failure keeps the last ones', async () => {
  const find = { finder: '林晚晴', thing: '金币', count: 8 };
  const boxFinds = vi.fn(async () => [find]);
  const finds = releaseAfterTest(new BoxFinds({ boxFinds }, '7'));
  finds.load();
  await vi.advanceTimersByTimeAsync(1500);
  finds.reload();
  expect([boxFinds.mock.calls.length, finds.rows.value]).toEqual([1, [find]]);
  boxFinds.mockRejectedValue(new Error('no network'));
  // That is 2500 ms after the first request and 1000 ms after the ignored one, which therefore
  // does not restart the two seconds.
  await vi.advanceTimersByTimeAsync(1000);
  // With a row present, `load` returns before the gate, so the `reload` below can still pass.
  finds.load(); // the card is shown again
  expect(boxFinds).toHaveBeenCalledTimes(1);
  finds.reload();
  await vi.advanceTimersByTimeAsync(0);
  expect([boxFinds.mock.calls.length, finds.rows.value]).toEqual([2, [find]]);
});
