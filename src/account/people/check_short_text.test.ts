/*
 * Checks that a trimmed name needs one to ten characters, with a joined emoji counting as one.
 */
import { expect, test } from 'vitest';
import { checkShortText } from './check_short_text.ts';

test.each([
  ['', false],
  ['  ', false],
  ['灯', true],
  ['一二三四五六七八九十', true],
  ['一二三四五六七八九👨‍👩‍👧', true],
  ['一二三四五六七八九十一', false],
])('accepts the name "%s": %s', (name, taken) => {
  expect(checkShortText(name) === null).toBe(taken);
});
