import { expect, test } from 'vitest';
import { reselect } from './reselect.ts';

/** Each letter is an item with that id; `!` marks the identical object. */
const kept = { id: 'k' };
const list = (text: string) => [...text].map((id) => (id === '!' ? kept : { id }));

test.each([
  ['nothing is kept: the place stays', 'abc', null, 1, 'abc', 1],
  ['nothing is kept, the list is shorter', 'abc', null, 7, 'abc', 2],
  ['nothing is kept of nothing', '', null, 3, '', 0],
  ['it has moved', 'ab!cde', kept, 5, 'abkcde', 2],
  ['there are two as near: the first', 'abckdefk', kept, 5, 'abckdefk', 3],
  ['the same one counts more than a nearer one', '!bck', kept, 3, 'kbck', 0],
  ['it is gone: it keeps its place', 'abc', kept, 1, 'akbc', 1],
  ['it is gone, and so are others', 'a', kept, 4, 'ak', 1],
])('%s', (_, items, keeps, index, expected, at) => {
  const selection = reselect(list(items), keeps, index);
  expect([selection.items.map(({ id }) => id).join(''), selection.index]).toEqual([expected, at]);
});
