/*
 * Checks `sameValue` on a record that nests a date, a list and a map, then on an object that is
 * compared by identity.
 */
import { expect, test } from 'vitest';
import { sameValue } from './same_value.ts';

/**
 * One record covers each kind of content, so every row below can differ from it in a single place.
 */
const record = { id: '1', born: new Date(5), tags: ['a', { b: null }], found: new Map([[1, { c: 2 }]]) };

test.each([
  ['a copy', structuredClone(record), true],
  ['another date', { ...record, born: new Date(6) }, false],
  ['a member less', { id: '1', born: record.born, tags: record.tags }, false],
  ['a member without a value in place of none', { ...record, found: undefined, more: undefined }, false],
  ['another order in a list', { ...record, tags: [{ b: null }, 'a'] }, false],
  ['another value in a map', { ...record, found: new Map([[1, { c: 3 }]]) }, false],
  ['nothing', null, false],
])('compares by content: %s', (_, other, same) => {
  expect(sameValue(record, other)).toBe(same);
  // Asked both ways round, because the answer must not depend on which side is walked.
  expect(sameValue(other, record)).toBe(same);
});

test('compares objects that are not plain records by identity', () => {
  const address = new URL('https://a.example');
  // The two records are different objects around one shared URL.
  expect(sameValue({ address }, { address })).toBe(true);
  expect(sameValue({ address }, { address: new URL('https://b.example') })).toBe(false);
});
