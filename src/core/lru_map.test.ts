/*
 * Checks which entry a full map drops and that a limit must be above zero, which also excludes
 * NaN.
 */
import { expect, test } from 'vitest';
import { LruMap } from './lru_map.ts';

test('drops the least recently used entry; get and set count as use, peek does not', () => {
  const forgotten: [string, number][] = [];
  const map = new LruMap<string, number>(3, (...entry) => forgotten.push(entry));
  for (const [at, key] of ['a', 'b', 'c'].entries()) map.set(key, at);
  // The order goes from b, c, a to b, a, c when c is set again, so d pushes out b and e pushes out
  // a.
  map.get('a');
  map.peek('b');
  map.set('c', 9);
  map.set('d', 3);
  expect(forgotten).toEqual([['b', 1]]);
  expect([...map.keys()]).toEqual(['a', 'c', 'd']);
  map.set('e', 4);
  expect(forgotten).toEqual([
    ['b', 1],
    ['a', 0],
  ]);
  expect(map.get('a')).toBeUndefined();
});

test.each([0, -1, Number.NaN])('refuses a limit of %s', (limit) => {
  expect(() => new LruMap(limit)).toThrow(RangeError);
});
