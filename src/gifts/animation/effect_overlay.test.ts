/*
 * Runs the effect sequence on fake timers with a stubbed player and checks when the content over
 * the video appears and disappears.
 */
import { expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { EffectSequence } from './effect_overlay.tsx';

const video = { url: 'a.mp4', layout: null };

test('shows its content for a while with the video, unless the view is released', async () => {
  vi.useFakeTimers();
  const effect = releaseAfterTest(new EffectSequence({ loadVideoByAddress: async () => video }, 'a'));
  const play = vi.spyOn(effect.player, 'playVapPath').mockResolvedValue();
  effect.start();
  const seen: boolean[] = [];
  // The steps end at 749, 750, 2999 and 3000 ms, just before and exactly at each change: on at
  // 750, off 2250 later.
  for (const ms of [749, 1, 2249, 1]) {
    await vi.advanceTimersByTimeAsync(ms);
    seen.push(effect.shown.value);
  }
  expect([play.mock.calls, seen]).toEqual([[[video]], [false, true, true, false]]);
});

test('a view released before that shows nothing', async () => {
  vi.useFakeTimers();
  const effect = new EffectSequence({ loadVideoByAddress: async () => video }, 'a');
  vi.spyOn(effect.player, 'playVapPath').mockResolvedValue();
  effect.start();
  await vi.advanceTimersByTimeAsync(500);
  effect.release();
  // Long enough for the whole sequence of 3000 ms, had the release at 500 not come first.
  await vi.advanceTimersByTimeAsync(3000);
  expect(effect.shown.value).toBe(false);
});
