/*
 * Checks that scrambling a text and restoring it gives the same text, that a scrambled table can
 * be used like a plain object, and that placeholders are filled.
 */
import { expect, test } from 'vitest';
import { fillText, scrambledTable, scrambleText, unscrambleText } from './text_table.ts';

test.each([
  ['latin letters, digits and signs', '/v1/user?id={id}&x=~ \t\n'],
  ['the ends of the range and lone surrogates', '\u0000\u007f\u0080\ud83d\uffff'],
  ['Chinese and emoji', '还剩3个🎁'],
  ['nothing', ''],
])('scrambles and restores %s', (_, text) => {
  const numbers = scrambleText(text);
  // One number per UTF-16 unit, so the emoji counts as two.
  expect(numbers).toHaveLength(text.length);
  expect(unscrambleText(numbers)).toBe(text);
});

test('a scrambled table reads like the original', () => {
  const written = { send: '发送', cancel: '取消' };
  const table = scrambledTable({ send: scrambleText('发送'), cancel: scrambleText('取消') });
  // The spread reads each member through the proxy, which restores it.
  expect({ ...table }).toEqual(written);
  expect(Object.values(table)).toEqual(Object.values(written));
  expect(table['missing']).toBeUndefined();
  // The conversion looks up inherited members through the proxy too; these are no lists of numbers
  // and must pass unchanged.
  expect(String(table)).toBe('[object Object]');
});

test('fills the placeholders of a text and leaves those without a value', () => {
  // A count of 0 is a value and must not be taken for a missing one.
  expect(fillText('{name}还剩{count}个{other}', { name: '小雨', count: 0 })).toBe('小雨还剩0个{other}');
});
