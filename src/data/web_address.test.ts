/*
 * Runs the address pattern over Chinese and English sentences and compares the first match:
 * punctuation after an address must drop off, paired parentheses stay, and a bare scheme gives
 * undefined.
 */
import { expect, test } from 'vitest';
import { addressInText } from './web_address.ts';

test.each([
  ['看https://a.example/b?c=d#e很好看', 'https://a.example/b?c=d#e'],
  ['（https://a.example/b），好看吗', 'https://a.example/b'],
  ['Look at https://a.example/b.html.', 'https://a.example/b.html'],
  ['Look (http://a.example/b), or not?', 'http://a.example/b'],
  ['https://a.example/b_(c)_d', 'https://a.example/b_(c)_d'],
  ['https://a.example/b_(c)…', 'https://a.example/b_(c)'],
  ['https:// is no address', undefined],
])('finds the web address in "%s"', (text, address) => {
  expect(addressInText.exec(text)?.[0]).toBe(address);
});
