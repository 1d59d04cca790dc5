/*
 * Checks that a lost answer about creating series is asked for again without another refresh of
 * the list.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { END_OF_LIST } from '#core/paged_list.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { SeriesList } from './series_list.ts';

afterEach(() => void vi.useRealTimers());

test('the way to create a series appears even if the first answer about it was lost', async () => {
  vi.useFakeTimers();
  // Only the first call fails; later ones answer true.
  const fetchCreateAllowed = vi.fn(async () => true).mockRejectedValueOnce(unreachable());
  const loadPage = async () => ({ items: [], next: END_OF_LIST });
  const { list, createAllowed } = releaseAfterTest(new SeriesList({ fetchCreateAllowed }, loadPage));
  await list.refresh();
  // refresh() does not wait for this answer, so the initial false still stands.
  expect(createAllowed.value).toBe(false);
  await vi.runAllTimersAsync();
  expect(createAllowed.value).toBe(true);
});
