/*
 * Checks `readMovieFile` against files that a separate encoder builds from a schema written out
 * here. One test sends a movie with nearly every kind of field through the reader and compares the
 * whole result; the other expects damaged or empty files to be refused.
 */
import { deflateSync } from 'node:zlib';
import protobuf from 'protobufjs';
import { expect, test } from 'vitest';
import { readMovieFile } from './movie_format.ts';

/**
 * Only the field numbers and types end up in the bytes, so they have to match the numbers that the
 * reader looks up, while the names are free. `Sound` is here to give the reader a field it has to
 * skip.
 */
const { root } = protobuf.parse(`
  syntax = "proto3";
  message Movie { string version = 1; Params params = 2; map<string, bytes> images = 3; repeated Sprite sprites = 4; repeated Sound sounds = 5; }
  message Params { float width = 1; float height = 2; int32 rate = 3; int32 frames = 4; }
  message Sound { string name = 1; int32 start = 2; }
  message Sprite { string image = 1; repeated Frame frames = 2; string mask = 3; }
  message Frame { float alpha = 1; Box box = 2; Matrix transform = 3; string clip = 4; repeated Shape shapes = 5; }
  message Box { float x = 1; float y = 2; float width = 3; float height = 4; }
  message Matrix { float a = 1; float b = 2; float c = 3; float d = 4; float tx = 5; float ty = 6; }
  message Shape { int32 type = 1; Path path = 2; Rect rect = 3; Ellipse ellipse = 4; Style style = 10; Matrix transform = 11; }
  message Path { string d = 1; }
  message Rect { float x = 1; float y = 2; float width = 3; float height = 4; float radius = 5; }
  message Ellipse { float x = 1; float y = 2; float rx = 3; float ry = 4; }
  message Color { float r = 1; float g = 2; float b = 3; float a = 4; }
  message Style { Color fill = 1; Color stroke = 2; float width = 3; int32 cap = 4; int32 join = 5; float miter = 6; float dash1 = 7; float dash2 = 8; float dash3 = 9; }
`);
const Movie = root.lookupType('Movie');
/**
 * `deflateSync` writes the zlib format, which is what `DecompressionStream` expects under the name
 * 'deflate'.
 */
const pack = (movie: object) => deflateSync(Movie.encode(Movie.fromObject(movie)).finish());
const params = { width: 100, height: 50, rate: 20, frames: 2 };

test('reads sprites with all properties of their frames, and skips sounds', async () => {
  const stroke = {
    stroke: { r: 1, a: 1 },
    width: 2,
    cap: 1,
    join: 2,
    miter: 4,
    dash1: 5,
    dash2: 6,
    dash3: 7,
  };
  // The last two have negative radii, which must come out as 0. The others leave out parts of
  // their messages to show the defaults.
  const shapes = [
    { type: 0, path: { d: 'M0 0L1 1' }, style: stroke },
    { type: 1, rect: { width: 4, height: 5, radius: 1 }, style: { fill: { g: 1, a: 0.5 } } },
    { type: 2, ellipse: { x: 3, rx: 1, ry: 2 }, transform: { a: 2, d: 2 } },
    { type: 1, rect: { width: 4, radius: -1 } },
    { type: 2, ellipse: { rx: 1, ry: -2 } },
  ];
  // There are three frames although `params` says two: the reader passes both on without comparing
  // them.
  const movie = await readMovieFile(
    pack({
      version: '2.0',
      params,
      images: { a: Buffer.from('png') },
      sounds: [{ name: 's', start: 3 }],
      sprites: [
        {
          image: 'a',
          mask: 'b.matte',
          frames: [
            {
              alpha: 1,
              box: { width: 8, height: 9 },
              transform: { a: 1, d: 1, tx: 5 },
              clip: 'M0 0',
              shapes,
            },
            { alpha: 0.5, shapes: [{ type: 3 }] },
            {},
          ],
        },
      ],
    }),
  );
  // What a shape gets when the file gives it no style.
  const plain = { fill: null, stroke: null, strokeWidth: 0, cap: 'butt', join: 'miter', miterLimit: 0 };
  const still = [1, 0, 0, 1, 0, 0];
  const dash = [0, 0, 0];
  // Colour channels from 0 to 1 become 0 to 255, while the alpha stays as it is. Cap 1 and join 2
  // become 'round' and 'bevel'. A transform with only a and d has zeros elsewhere.
  const drawn = [
    {
      outline: { kind: 'path', d: 'M0 0L1 1' },
      transform: still,
      fill: null,
      stroke: 'rgb(255 0 0 / 1)',
      strokeWidth: 2,
      cap: 'round',
      join: 'bevel',
      miterLimit: 4,
      dash: [5, 6, 7],
    },
    {
      ...plain,
      outline: { kind: 'rect', box: [0, 0, 4, 5], radius: 1 },
      transform: still,
      fill: 'rgb(0 255 0 / 0.5)',
      dash,
    },
    { ...plain, outline: { kind: 'ellipse', x: 3, y: 0, rx: 1, ry: 2 }, transform: [2, 0, 0, 2, 0, 0], dash },
    { ...plain, outline: { kind: 'rect', box: [0, 0, 4, 0], radius: 0 }, transform: still, dash },
    { ...plain, outline: { kind: 'ellipse', x: 0, y: 0, rx: 1, ry: 0 }, transform: still, dash },
  ];
  expect(movie).toMatchObject({ width: 100, height: 50, frameRate: 20, frameCount: 2 });
  expect([...movie.images]).toEqual([['a', new Uint8Array(Buffer.from('png'))]]);
  // A frame without a box has no size, but one without a transform gets the identity and not six
  // zeros.
  const empty = { width: 0, height: 0, transform: still, clip: null };
  // The second frame contains only a shape of type 3 and so repeats all five shapes. The third has
  // no shapes at all and stays empty, so nothing is carried over unasked.
  expect(movie.sprites).toEqual([
    {
      image: 'a',
      mask: 'b.matte',
      frames: [
        { alpha: 1, width: 8, height: 9, transform: [1, 0, 0, 1, 5, 0], clip: 'M0 0', shapes: drawn },
        { ...empty, alpha: 0.5, shapes: drawn }, // keeps the shapes of the frame before
        { ...empty, alpha: 0, shapes: [] },
      ],
    },
  ]);
});

// The first two fail while unpacking: one is not zlib data, the other ends in the middle of the
// stream. The third unpacks well and is refused for its frame count.
test.each([
  ['is not packed', Buffer.from('movie')],
  ['is cut off', pack({ params }).subarray(0, 12)],
  ['has no frames', pack({ params: { ...params, frames: 0 } })],
])('refuses a movie that %s', async (_, file) => {
  await expect(readMovieFile(file)).rejects.toThrow();
});
