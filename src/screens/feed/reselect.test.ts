/*
 * Checks where the selection lands after a list has changed, with lists written as strings so that
 * a row shows items, old place and result together.
 */
import { expect, test } from 'vitest';
import { reselect } from './reselect.ts';

/** Each letter is an item with that id; `!` marks the identical object. */
const kept = { id: 'k' };
const list = (text: string) => [...text].map((id) => (id === '!' ? kept : { id }));

// In the tie, `k` stands at 3 and 7, both two away from 5, and the earlier one wins. In the last
// row, place 4 is cut to 1, the end of a list of one.
test.each([
  ['no item is selected: the place stays', 'abc', null, 1, 'abc', 1],
  ['no item is selected, and the list is shorter', 'abc', null, 7, 'abc', 2],
  ['the list is empty', '', null, 3, '', 0],
  ['the item has moved', 'ab!cde', kept, 5, 'abkcde', 2],
  ['two are equally near: the first wins', 'abckdefk', kept, 5, 'abckdefk', 3],
  ['the identical object wins over a nearer one', '!bck', kept, 3, 'kbck', 0],
  ['the item is gone: it keeps its place', 'abc', kept, 1, 'akbc', 1],
  ['the item and others are gone', 'a', kept, 4, 'ak', 1],
])('%s', (_, items, keeps, index, expected, at) => {
  const selection = reselect(list(items), keeps, index);
  expect([selection.items.map(({ id }) => id).join(''), selection.index]).toEqual([expected, at]);
});
