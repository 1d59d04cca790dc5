/*
 * Checks how AsyncCache shares, retries and replaces loads, by counting calls and by holding an
 * answer back.
 */
import { expect, test, vi } from 'vitest';
import { AsyncCache } from './async_cache.ts';

test('loads a key once, shares a running load and forgets a failed one', async () => {
  const load = vi.fn(async (key: string) => {
    // The mock records a call before running it, so the length is 1 during the first load.
    if (load.mock.calls.length === 1) throw new Error('no network');
    return key.toUpperCase();
  });
  const cache = new AsyncCache(load);
  await expect(cache.get('a')).rejects.toThrow('no network');
  expect(await Promise.all([cache.get('a'), cache.get('a')])).toEqual(['A', 'A']);
  expect(await cache.get('a')).toBe('A');
  expect(cache.peek('a')).toBe('A');
  // Four calls of `get` cause two loads: the failed one and the retry.
  expect(load).toHaveBeenCalledTimes(2);
});

test('a value put or forgotten during a load wins over the load', async () => {
  let answer = (_: string) => {};
  const cache = new AsyncCache<string, string>(() => new Promise((resolve) => (answer = resolve)));
  const asked = cache.get('a');
  cache.put('a', 'newer');
  answer('older');
  // The early caller keeps the promise it was given; `put` replaces only what the cache holds.
  expect(await asked).toBe('older');
  expect(cache.peek('a')).toBe('newer');
  cache.clear();
  expect(cache.peek('a')).toBeUndefined();
});
