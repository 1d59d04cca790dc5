/*
 * Checks which place `keep` gives to the item in front, and that a changed list moves all
 * positions alike.
 */
import { expect, test } from 'vitest';
import { PagePosition } from './page_position.ts';

/** Each letter is an item with that id; `!` marks the identical object. */
const front = { id: 'k' };
const list = (text: string) => [...text].map((id) => (id === '!' ? front : { id }));

// In the last case place 4 lies beyond the list 'a', so the item goes to min(4, 1) = 1.
test.each([
  ['no item is kept: the place stays', 'abc', null, 1, 'abc', 1],
  ['no item is kept, and the list is shorter', 'abc', null, 7, 'abc', 2],
  ['the list is empty', '', null, 3, '', 0],
  ['the item has moved', 'ab!cde', front, 5, 'abkcde', 2],
  ['two are equally near: the first wins', 'abckdefk', front, 5, 'abckdefk', 3],
  ['the identical object wins over a nearer one', '!bck', front, 3, 'kbck', 0],
  ['the item is gone: it keeps its place', 'abc', front, 1, 'akbc', 1],
  ['the item and others are gone', 'a', front, 4, 'ak', 1],
])('the item in front of a changed list: %s', (_, items, kept, index, expected, at) => {
  const pages = new PagePosition(index);
  const drawn = pages.keep(list(items), kept);
  expect([drawn.map(({ id }) => id).join(''), pages.index.value]).toEqual([expected, at]);
});

test('a list that changes during a turn moves the pages on both sides of it', () => {
  const pages = new PagePosition(2);
  // No items are known before this call, so none is in front and the place stays 2.
  pages.keep(list('abcd'));
  pages.follow(1.7);
  // 'c' goes from place 2 to 4, so each value grows by 2, and the turn stays as unfinished as it
  // was.
  pages.keep(list('xyabcd'));
  expect([pages.between.value, pages.index.value, pages.resting.value]).toEqual([3.7, 4, 4]);
});
