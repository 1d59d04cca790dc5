/*
 * Paints duel sides on a bare canvas, without Painter, and checks at four points along the middle
 * whether anything was drawn.
 */
import { expect, test } from 'vitest';
import type { Paint } from './painter.tsx';
import { type DuelSide, paintDuelSide } from './painters.ts';

/** Paints on an empty canvas and returns where there are pixels. */
function ink<T>(paint: Paint<T>, [width, height]: [number, number], input: T) {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d')!;
  paint(context, { width, height }, input);
  // The fourth byte of a pixel is its opacity; faint traces up to 60 count as empty.
  return (x: number, y: number) => context.getImageData(x, y, 1, 1).data[3]! > 60;
}

const side = (other: Partial<DuelSide>): DuelSide => ({
  fromLeft: true,
  share: 0.5,
  label: '',
  fill: ['red', 'blue'],
  gloss: ['#fff8', '#fff0'],
  ...other,
});

test.each([
  ['from the left', side({}), [true, true, false, false]],
  ['from the right', side({ fromLeft: false }), [false, false, true, true]],
  ['the whole, and no more', side({ share: 3 }), [true, true, true, true]],
  ['none, with its label beside it', side({ share: 0, label: '████████' }), [true, false, false, false]],
])('a side of a duel: %s', (_, input, expected) => {
  const at = ink(paintDuelSide, [400, 16], input);
  // At 400 wide, a share of 0.5 covers 0 to 200 from the left, so 40 and 150 are painted. With a
  // share of 0 only the label is left, which starts at 5.
  expect([40, 150, 250, 360].map((x) => at(x, 8))).toEqual(expected);
});
