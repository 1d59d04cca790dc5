/*
 * Checks how the hosts' regions get from the canvas of the stream to the stage, and how a layout
 * is read from a message. The built-in split layout serves both as input and as the expected
 * result of reading.
 */
import { expect, test } from 'vitest';
import { videoLayoutWire as wire } from '../wire.ts';
import {
  findHosts,
  fullLayout,
  mapLayoutRegionToBox,
  readVideoLayoutFromJson,
  splitLayout,
} from './video_layout.ts';

// In the last case the scale is 1, since the width needs more than 1000 / 1280. The canvas is then
// 280 too high, 140 is cut at each end, and 256 becomes 116.
test.each([
  ['as high as the canvas', { width: 360, height: 640 }, { left: 180, top: 128, right: 360, bottom: 363 }],
  ['higher', { width: 360, height: 1280 }, { left: 180, top: 256, right: 360, bottom: 726 }],
  ['lower: cut at both ends', { width: 720, height: 1000 }, { left: 360, top: 116, right: 720, bottom: 586 }],
])('the other host on a stage that is %s', (_, box, expected) => {
  expect(mapLayoutRegionToBox(splitLayout, splitLayout.second, box)).toEqual(expected);
});

test('a single host has no regions', () => {
  const box = { width: 360, height: 640 };
  expect(mapLayoutRegionToBox(fullLayout, fullLayout.first, box)).toBeNull();
  expect(findHosts(splitLayout, box)).toMatchObject({ own: { left: 0 }, peer: { left: 180 } });
  const { second } = splitLayout;
  // A region without width counts like a missing one, and without the second host there are no
  // places for either.
  for (const missing of [null, { ...second!, right: second!.left }]) {
    expect(findHosts({ ...splitLayout, second: missing }, box)).toBeNull();
  }
});

test("reads the layout from the stream's messages", () => {
  // Messages give a width and a height, from which the reader adds up the far edges: 256 + 470 =
  // 726.
  const region = (left: number) => ({
    [wire.left]: left,
    [wire.top]: 256,
    [wire.width]: 360,
    [wire.height]: 470,
  });
  const canvas = { [wire.width]: 720, [wire.height]: 1280 };
  const told = { ...canvas, [wire.split]: true, [wire.first]: region(0), [wire.second]: region(360) };
  expect(readVideoLayoutFromJson(told)).toEqual(splitLayout);
  // Only a real true means split, so 1 gives the full mode, and an empty second region becomes
  // null.
  expect(readVideoLayoutFromJson({ ...told, [wire.split]: 1, [wire.second]: {} })).toMatchObject({
    mode: 'full',
    second: null,
  });
  // The first region is required, and the error names the first key that is missing.
  expect(() => readVideoLayoutFromJson({ ...told, [wire.first]: {} })).toThrow(wire.left);
});
