/*
 * Checks the conversion of a host's region to stage coordinates for three heights of the stage,
 * and the cases without a result.
 */
import { expect, test } from 'vitest';
import { fullLayout, mapLayoutRegionToBox, splitLayout } from './video_layout.ts';

// From the first case to the second only the height doubles, so 128 and 363 become 256 and 726
// while left and right stay.
test.each([
  ['as high as the canvas', { width: 360, height: 640 }, { left: 180, top: 128, right: 360, bottom: 363 }],
  ['higher', { width: 360, height: 1280 }, { left: 180, top: 256, right: 360, bottom: 726 }],
  ['lower: cut at both ends', { width: 720, height: 1000 }, { left: 360, top: 116, right: 720, bottom: 586 }],
])('the other host on a stage that is %s', (_, box, expected) => {
  expect(mapLayoutRegionToBox(splitLayout, splitLayout.second, box)).toEqual(expected);
});

test('one picture alone has no regions', () => {
  const box = { width: 360, height: 640 };
  expect(mapLayoutRegionToBox(fullLayout, fullLayout.first, box)).toBeNull();
  // The split mode alone is not enough; the region must exist too.
  expect(mapLayoutRegionToBox(splitLayout, null, box)).toBeNull();
});
