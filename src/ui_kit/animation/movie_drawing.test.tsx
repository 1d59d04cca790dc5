/*
 * Draws small one-frame movies and turns the result into a string such as '.R..', one letter for
 * each quarter of the width. The sprites of a case pass through `drawMovieFrame` together with one
 * red picture, so R stands for the picture, G for a shape and a dot for nothing drawn.
 */
import { expect, test } from 'vitest';
import { type DrawnMovie, drawMovieFrame } from './movie_drawing.ts';
import type { MovieShape, Sprite, SpriteFrame } from './movie_format.ts';

const still = [1, 0, 0, 1, 0, 0] as const;
const frame = (other: Partial<SpriteFrame>): SpriteFrame => ({
  alpha: 1,
  width: 10,
  height: 10,
  transform: still,
  clip: null,
  shapes: [],
  ...other,
});
/**
 * Lime has full green, 255. The colour named green has only 128, which would not pass the test for
 * more than 128 below.
 */
const square = (x: number, side: number): MovieShape => ({
  outline: { kind: 'rect', box: [x, 0, side, side], radius: 0 },
  transform: still,
  fill: 'lime',
  stroke: null,
  strokeWidth: 0,
  cap: 'butt',
  join: 'miter',
  miterLimit: 0,
  dash: [0, 0, 0],
});

test.each<[string, Sprite[], string]>([
  [
    'a picture at its place',
    [{ image: 'red', mask: null, frames: [frame({ transform: [1, 0, 0, 1, 10, 0] })] }],
    '.R..',
  ],
  [
    'a picture within its clip',
    [{ image: 'red', mask: null, frames: [frame({ width: 40, clip: 'M0 0H20V10H0Z' })] }],
    'RR..',
  ],
  [
    'shapes over a picture',
    [{ image: 'red', mask: null, frames: [frame({ width: 20, shapes: [square(10, 10)] })] }],
    'RG..',
  ],
  [
    'a picture where its mask covers it, but not the mask',
    [
      { image: 'red', mask: 'm.matte', frames: [frame({ width: 40 })] },
      { image: 'm.matte', mask: null, frames: [frame({ shapes: [square(20, 10)] })] },
    ],
    '..R.',
  ],
  ['no invisible sprite', [{ image: 'red', mask: null, frames: [frame({ alpha: 0 })] }], '....'],
])('draws %s', async (_, sprites, expected) => {
  // The picture is smaller than the frames, so the cases also depend on it being stretched to the
  // frame's width and height.
  const red = new OffscreenCanvas(4, 4).getContext('2d')!;
  red.fillStyle = 'red';
  red.fillRect(0, 0, 4, 4);
  const pictures = new Map([['red', await createImageBitmap(red.canvas)]]);
  const movie: DrawnMovie = { width: 40, height: 10, frameRate: 1, frameCount: 1, sprites, pictures };
  const canvas = new OffscreenCanvas(80, 20).getContext('2d')!; // twice as large as the movie
  drawMovieFrame(canvas, movie, 0);
  // These are the middles of four columns of 20 pixels, or 5, 15, 25 and 35 in the movie's units.
  // A square from 20 to 30 therefore shows in the third.
  const seen = [10, 30, 50, 70].map((x) => {
    const [r = 0, g = 0] = canvas.getImageData(x, 10, 1, 1).data;
    return r > 128 ? 'R' : g > 128 ? 'G' : '.';
  });
  expect(seen.join('')).toBe(expected);
});
