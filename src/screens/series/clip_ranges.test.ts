import { expect, test } from 'vitest';
import type { SeriesClip } from '#data/posts/series.ts';
import { splitIntoRanges } from './clip_ranges.ts';

const clips = (...numbers: number[]) => numbers.map((number) => ({ number }) as SeriesClip);
const upTo = (count: number) => clips(...Array.from({ length: count }, (_, at) => at + 1));

test.each([
  ['none', [], []],
  ['a full range leaves no empty one behind', upTo(18), [[1, 18]]],
  [
    'the last range has the rest',
    upTo(40),
    [
      [1, 18],
      [19, 36],
      [37, 40],
    ],
  ],
  [
    'missing numbers',
    clips(1, 17, 20, 55),
    [
      [1, 17],
      [20, 20],
      [55, 55],
    ],
  ],
])('splits clips into ranges: %s', (_, all, expected) => {
  expect(splitIntoRanges(all).map((range) => [range[0]?.number, range.at(-1)?.number])).toEqual(expected);
});
