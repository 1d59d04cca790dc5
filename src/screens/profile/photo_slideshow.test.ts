/*
 * Runs the show on fake time, with a preload that fails for the photos marked as broken.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { PhotoSlideshow } from './photo_slideshow.ts';

let resting: boolean;
const broken = new Set<string>();
let show: PhotoSlideshow;

beforeEach(() => {
  vi.useFakeTimers();
  resting = false;
  broken.clear();
  show = new PhotoSlideshow(['a', 'b', 'c'], {
    preload: async (url) => {
      if (broken.has(url)) throw new Error(url);
    },
    resting: () => resting,
  });
  show.start();
});
afterEach(() => {
  show.release();
  vi.useRealTimers();
});

const after = async (seconds: number) => {
  await vi.advanceTimersByTimeAsync(seconds * 1000);
  return show.shownUrl.value;
};

test('shows each photo for four seconds and skips broken ones', async () => {
  expect([await after(3.9), await after(0.2)]).toEqual(['a', 'b']);
  broken.add('c');
  // At 8.1 seconds 'c' fails and 'b' stays; its turn is still spent, so 12.1 seconds brings 'a'.
  expect([await after(4), await after(4)]).toEqual(['b', 'a']);
  resting = true;
  expect(await after(20)).toBe('a');
});

test('continues from the current photo when the list changes', async () => {
  await after(4.1);
  show.change(['x', 'y', 'b', 'z']);
  // 'b' has moved from index 1 to 2, so 'z' follows.
  expect([show.shownUrl.value, await after(4)]).toEqual(['b', 'z']);
  show.change(['k', 'l']);
  // No time passes, but the preload's promise gets to settle.
  expect(await after(0)).toBe('k');
});
