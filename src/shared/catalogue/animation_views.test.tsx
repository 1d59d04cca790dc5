/*
 * Runs the movie worker and the video player on real files with the browser's own workers and
 * canvases, and judges the drawing by the opacity of the pixels. The movie tests cover drawing,
 * the life of the worker and damaged input, and the last test covers a looping video that another
 * one replaces. Each test opens its own holders or player, so no worker is shared between tests.
 */
import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import movieUrl from '#sandbox/media/files/gifts/firework.svga?url';
import videoUrl from '#sandbox/media/files/gifts/whale.mp4?url';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { readAlphaVideoLayout } from '#ui_kit/animation/alpha_video_layout.ts';
import { AnimationMovieView } from '#ui_kit/animation/animation_movie_view.tsx';
import { AnimationWorker } from '#ui_kit/animation/animation_worker.ts';
import { MovieController } from '#ui_kit/animation/movie_controller.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { NativeVapView } from './native_vap_view.tsx';
import { VapPlayer } from './vap_player.ts';

const load = async (url: string) => new Uint8Array(await (await fetch(url)).arrayBuffer());

function openHolders() {
  return releaseAfterTest(new HolderScope().provide(AnimationWorker, () => new AnimationWorker()));
}

/** The drawn share of the canvas, and of its upper left corner. */
function inkOf(canvas: HTMLCanvasElement): [whole: number, corner: number] {
  // Drawing into a 2D copy makes the pixels readable there and scales the canvas down to 40 by 60,
  // so only 2400 pixels are counted.
  const copy = new OffscreenCanvas(40, 60).getContext('2d')!;
  copy.drawImage(canvas, 0, 0, 40, 60);
  const share = (width: number, height: number) => {
    const { data } = copy.getImageData(0, 0, width, height);
    // Each pixel has four bytes, and the one at index 3 is its alpha. Faint pixels up to 20 do not
    // count. With 480 pixels above that, the whole copy gives 480 / 2400 = 0.2.
    return data.filter((value, at) => at % 4 === 3 && value > 20).length / (width * height);
  };
  return [share(40, 60), share(3, 3)];
}

/** On a busy machine the first frames come late. */
const PATIENCE = { timeout: 20_000 };

test('the worker draws a movie with transparency', async () => {
  const holders = openHolders();
  const movie = await holders.get(AnimationWorker).decodeMovie(await load(movieUrl));
  expect(movie).toMatchObject({ width: 750, height: 1334, frameRate: 30, frameCount: 120 });
  const controller = releaseAfterTest(new MovieController({ autoPlay: true }));
  const view = render(
    <HolderProvider scope={holders}>
      <AnimationMovieView controller={controller} width={300} height={500} />
    </HolderProvider>,
  );
  // The view is rendered before its controller has a movie, so this also covers a source that
  // arrives later.
  controller.updateAnimationSource(movie);
  await vi.waitFor(() => {
    const [whole, corner] = inkOf(view.element().querySelector('canvas')!);
    // An opaque background would give a corner of 1. Exactly 0 means that none of its nine pixels
    // was visibly drawn.
    expect([whole > 0.1, corner]).toEqual([true, 0]);
  }, PATIENCE);
}, 30_000);

test('the worker ends when its last movie is released, and starts again for the next one', async () => {
  const worker = openHolders().get(AnimationWorker);
  // Spied on at the prototype, because the worker is created inside `AnimationWorker`. The spy
  // still calls the real method, so the worker does end.
  const ended = vi.spyOn(Worker.prototype, 'terminate');
  const file = await load(movieUrl);
  (await worker.decodeMovie(file)).release(); // the next ones come in time to keep the worker
  const [one, other] = [await worker.decodeMovie(file), await worker.decodeMovie(file)];
  one.release();
  // One movie is still held, so the worker must outlast this pause. Without the pause, an end that
  // comes with a delay would go unnoticed.
  await new Promise((resolve) => setTimeout(resolve, 1700));
  expect(ended).not.toHaveBeenCalled();
  other.release();
  await vi.waitFor(() => expect(ended).toHaveBeenCalledOnce(), PATIENCE);
  // A terminated worker cannot answer, so this result needs a new one.
  expect(await worker.decodeMovie(file)).toMatchObject({ width: 750 });
}, 30_000);

test('a damaged movie is refused', async () => {
  const worker = openHolders().get(AnimationWorker);
  await expect(worker.decodeMovie(new Uint8Array([120, 156, 1, 2, 3]))).rejects.toThrow();
});

test('a video with transparency loops until another one replaces it, which ends by itself', async () => {
  const holders = openHolders();
  const player = releaseAfterTest(new VapPlayer());
  const layout = readAlphaVideoLayout(await load(videoUrl));
  expect(layout).toEqual({ width: 432, height: 768, alpha: [0, 0, 0.5, 1], colors: [0.5, 0, 0.5, 1] });
  const video = { url: videoUrl, layout };
  // The expectation is attached before anything is awaited, so the later rejection has a handler
  // from the start. A looping video has no end of its own: its promise rejects when another video
  // takes its place.
  const looping = expect(player.playVapPath(video, { loop: true })).rejects.toThrow(); // before there is a view
  const view = render(
    <HolderProvider scope={holders}>
      <NativeVapView player={player} />
    </HolderProvider>,
  );
  await vi.waitFor(() => {
    const [whole, corner] = inkOf(view.element().querySelector('canvas')!);
    expect([whole > 0.1, corner]).toEqual([true, 0]);
  }, PATIENCE);
  // Played without `loop`, so the promise resolves at the end of the video. Starting it is also
  // what ends the looping one.
  await player.playVapPath(video);
  await looping;
  // After the end the canvas is gone from the view, not merely empty.
  expect(view.element().querySelector('canvas')).toBeNull();
}, 40_000);
