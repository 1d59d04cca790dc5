/*
 * Checks the two ways of reading loosely typed JSON: the coercing functions accept other spellings
 * of a value or give null, while the required and optional readers throw an error that names the
 * key. A list reader sits between them, since it catches such errors for each element and passes
 * them to a reporter shared by the whole module.
 */
import { afterEach, expect, test } from 'vitest';
import {
  asIntOrNull,
  coerceToBool,
  coerceToInt,
  coerceToText,
  decodeJsonMap,
  optionalInt,
  readJsonList,
  reportUnreadableTo,
  requiredInt,
  requiredTexts,
} from './json.ts';

// The reporter is module state, so one set by a test would otherwise go on collecting errors in
// later tests.
afterEach(() => reportUnreadableTo(() => {}));

test.each([
  ['a map, as it is', { a: 1 }, { a: 1 }],
  ['a text that holds an object', '{"a":1}', { a: 1 }],
  ['a text that holds a list', '[1]', {}],
  ['a broken text', '{"a":', {}],
  ['nothing', null, {}],
  ['a number', 3, {}],
  ['a map with keys that are no texts', new Map([[1, 2]]), {}],
])('decodes %s', (_, value, expected) => {
  expect(decodeJsonMap(value)).toEqual(expected);
  // A plain object must come back as the same object, not a copy. A Map is left out because it is
  // converted into a new one.
  if (value && typeof value === 'object' && !(value instanceof Map)) expect(decodeJsonMap(value)).toBe(value);
});

// The columns are the input, the result of coerceToInt and that of asIntOrNull. The last text is 2
// ** 53 + 1, which a double rounds to 2 ** 53, so it must give null and not a neighbouring number.
test.each([
  [42, 42, 42],
  ['42', 42, null],
  [' -7 ', -7, null],
  ['0x1F', 31, null],
  ['4.2', null, null],
  ['', null, null],
  [42.5, null, null],
  [true, null, null],
  [2 ** 53 + 2, null, null],
  ['9007199254740993', null, null],
])('takes %j as %j, strictly as %j', (value, coerced, strict) => {
  expect(coerceToInt(value)).toBe(coerced);
  expect(asIntOrNull(value)).toBe(strict);
});

test('prints only numbers and truth values', () => {
  expect([7, 1.5, false, 'x', {}, null].map(coerceToText)).toEqual(['7', '1.5', 'false', 'x', null, null]);
});

test('leaves out an unreadable element, reports it and keeps the order', () => {
  const told: unknown[] = [];
  reportUnreadableTo((error) => told.push(error));
  const read = (item: unknown) => requiredInt(decodeJsonMap(item), 'id');
  expect(readJsonList([{ id: 1 }, { id: 'x' }, { id: 3 }], read)).toEqual([1, 3]);
  expect(told).toHaveLength(1);
  expect(readJsonList({ id: 1 }, read)).toEqual([]);
});

test.each([
  ['id: expected a whole number, got a text', () => requiredInt({ id: '7' }, 'id')],
  ['id: expected a whole number, got a whole number too large', () => requiredInt({ id: 2 ** 53 }, 'id')],
  ['count: expected a whole number, got a map', () => optionalInt({ count: {} }, 'count')],
  ['tags[1]: expected a text, got a number', () => requiredTexts({ tags: ['x', 3.5] }, 'tags')],
])('refuses: %s', (message, read) => {
  expect(read).toThrow(message);
});

test('uses the first of several keys that has a value', () => {
  expect(optionalInt({ a: null, b: 2, c: 3 }, 'a', 'b', 'c')).toBe(2);
  expect(optionalInt({}, 'a', 'b')).toBeNull();
  // Key b is chosen because it has a value, even an unreadable one; with no value at all, the
  // error names the first key.
  expect(() => requiredInt({ b: 'x' }, 'a', 'b')).toThrow('b: expected a whole number, got a text');
  expect(() => requiredInt({}, 'a', 'b')).toThrow('a: expected a whole number, got nothing');
});

test('takes loosely written truth values', () => {
  const taken = [true, 1, 1.0, '1', ' True ', false, 0, '0', 'FALSE', 2, 'yes', null, {}].map(coerceToBool);
  expect(taken).toEqual([true, true, true, true, true, false, false, false, false, null, null, null, null]);
});
