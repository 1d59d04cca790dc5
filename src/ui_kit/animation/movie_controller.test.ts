/*
 * Checks which runs `MovieController` publishes and when the promise of `playMovieTimes` settles.
 * Fake timers make the end of a movie testable to the millisecond, and a stubbed `matchMedia`
 * switches reduced motion on or off.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import type { LoadedMovie } from './animation_worker.ts';
import { MovieController } from './movie_controller.ts';

let still = false;
beforeEach(() => {
  still = false;
  vi.useFakeTimers();
  // Reads `still` at the time of the call, so a test can set it after this hook has run.
  vi.stubGlobal('matchMedia', () => ({ matches: still }));
  return () => vi.unstubAllGlobals();
});

/**
 * At the default rate the 40 frames last 2000 ms, from which the tests take their times.
 */
const movie = (id: number, frameRate = 20): LoadedMovie => ({
  id,
  frameRate,
  frameCount: 40,
  width: 1,
  height: 1,
  release: () => {},
});

test('plays a movie a number of times; without a frame rate it has 20 frames per second', async () => {
  const controller = releaseAfterTest(new MovieController());
  const ended = vi.fn();
  void controller.playMovieTimes(Promise.resolve(movie(1, 0)), 3).then(ended);
  const starts = new Set<number | null>();
  controller.run.subscribe(({ startedAt }) => starts.add(startedAt));
  // Three plays of 2000 ms end at 6000 ms, so one millisecond earlier the promise must still be
  // open.
  await vi.advanceTimersByTimeAsync(5999);
  expect([ended.mock.calls.length, starts.size]).toEqual([0, 4]); // null at first, then three starts
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toHaveBeenCalledOnce();
});

test('playing fails without a movie, and when another one replaces it', async () => {
  const controller = releaseAfterTest(new MovieController());
  await expect(controller.playMovieTimes(null)).rejects.toThrow('播放失败');
  // The expectation is attached before the movie is replaced, so the rejection has a handler when
  // it comes.
  const played = expect(controller.playMovieTimes(movie(1))).rejects.toThrow();
  await vi.advanceTimersByTimeAsync(100);
  controller.updateAnimationSource(movie(2));
  await played;
});

test('setting a looping movie again does not restart it', () => {
  const controller = releaseAfterTest(new MovieController({ autoPlay: true }));
  controller.updateAnimationSource(movie(1));
  const run = controller.run.value;
  expect(run).toMatchObject({ loops: true, startedAt: expect.any(Number) });
  // A new object with the same id. `toBe` then demands the very same run, not just an equal one.
  controller.updateAnimationSource(movie(1));
  expect(controller.run.value).toBe(run);
});

test('with reduced motion the middle frame is shown for the same time', async () => {
  still = true;
  const controller = releaseAfterTest(new MovieController());
  const ended = vi.fn();
  void controller.playMovieTimes(movie(1)).then(ended);
  await vi.advanceTimersByTimeAsync(1999);
  // Frame 20 is the middle of 40, and a null start marks a still picture.
  expect(controller.run.value).toEqual({ startedAt: null, loops: false, frame: 20 });
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toHaveBeenCalledOnce();
});
