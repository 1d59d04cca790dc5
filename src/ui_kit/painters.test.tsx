/*
 * Checks the canvas drawings by sampling pixels. Each drawing is painted on its own canvas, then a
 * few points are probed for ink, so positions are tested but colours are not.
 */
import { expect, test } from 'vitest';
import type { Paint } from './painter.tsx';
import {
  type DuelSide,
  paintCurvedStroke,
  paintDuelSide,
  paintGradientRing,
  paintLevel,
} from './painters.ts';

/** Paints on an empty canvas and tells where there is something. */
function ink<T>(paint: Paint<T>, [width, height]: [number, number], input: T) {
  const canvas = document.createElement('canvas');
  Object.assign(canvas, { width, height });
  const context = canvas.getContext('2d')!;
  paint(context, { width, height }, input);
  // The fourth byte is alpha; the threshold leaves out faint, smoothed edges.
  return (x: number, y: number) => context.getImageData(x, y, 1, 1).data[3]! > 60;
}

test.each([
  [0.7, [0, 0.5, 0.3]],
  [1, [0.3, 0.8, 0.6]],
])('the bars of level %d begin at their own heights', (level, tops) => {
  // Level 0.7 gives tops at |1 - 0.7 - offset|: 0, 0.5 and 0.3 for offsets 0.3, 0.8 and 0.6.
  const at = ink(paintLevel, [20, 100], level);
  for (const [bar, top] of tops.entries()) {
    const x = 5 + bar * 5;
    expect([at(x, top * 100 + 2), top > 0 && at(x, top * 100 - 3)]).toEqual([true, false]);
  }
});

const side = (other: Partial<DuelSide>): DuelSide => ({
  fromLeft: true,
  share: 0.5,
  label: '',
  fill: ['red', 'blue'],
  gloss: ['#fff8', '#fff0'],
  ...other,
});

// A share of 3 is clamped to 1. With share 0 only the label is drawn, from x = 5.
test.each([
  ['from the left', side({}), [true, true, false, false]],
  ['from the right', side({ fromLeft: false }), [false, false, true, true]],
  ['the whole, and no more', side({ share: 3 }), [true, true, true, true]],
  ['none, with its label beside it', side({ share: 0, label: '████████' }), [true, false, false, false]],
])('a side of a duel: %s', (_, input, expected) => {
  const at = ink(paintDuelSide, [400, 16], input);
  expect([40, 150, 250, 360].map((x) => at(x, 8))).toEqual(expected);
});

test('the others keep to their places', () => {
  const ring = ink(paintGradientRing, [240, 240], null);
  // The stroke is 6 wide around radius 117, so it covers the outer 6 pixels and leaves 12 clear.
  expect([ring(3, 120), ring(120, 237), ring(12, 120)]).toEqual([true, true, false]);
  const stroke = ink(paintCurvedStroke, [40, 40], 'white');
  // The control point is (30, 20), but the curve turns back halfway there, at (15, 20).
  expect([stroke(0, 1), stroke(15, 20), stroke(30, 20)]).toEqual([true, true, false]);
});
