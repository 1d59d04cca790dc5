/*
 * Renders the stage with a real controller and measures what is seen: the size of the picture,
 * whether the cover shows, and which animations run. The expected sizes belong to a screen of 428
 * by 926.
 */
import { expect, test } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { dragWithMouse } from '#testing/drag.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { RoomMediaController } from './room_media_controller.ts';
import { RoomStage } from './room_stage.tsx';

test('the blurred cover shows wherever the picture leaves space, also while it grows after a challenge', async () => {
  const media = {
    element: document.createElement('video'),
    phase: new ValueHolder('ready'),
    size: new ValueHolder({ width: 540, height: 960 }),
  };
  const player = { media, dataMessages: new Emitter() } as unknown as VideoPlayer;
  const controller = releaseAfterTest(new RoomMediaController(new ValueHolder(player)));
  const view = render(<RoomStage media={controller} coverUrl="data:," />).element();
  const picture = view.querySelector('.room-picture')!;
  const size = () => {
    const { width, height } = picture.getBoundingClientRect();
    return [width, Math.round(height)];
  };
  // Includes the animations of elements inside the stage, such as the picture's.
  const moves = () => view.getAnimations({ subtree: true });
  const coverShown = () => view.querySelector('.room-cover')?.checkVisibility() === true;
  await expect.poll(() => [size(), coverShown()]).toEqual([[428, 926], false]);

  controller.shareStage(true);
  // Half the width is 214, and 214 / (9 / 16) is about 380.
  await expect.poll(() => [size(), moves().length]).toEqual([[214, 380], 0]);
  controller.coveredBelow.value = 200; // by a game
  // With the overlay aside the stage counts as cleared, so neither the sharing nor the 200 covered
  // below may shrink the picture.
  controller.overlayAside.value = true;
  await expect.poll(size).toEqual([428, 926]);
  controller.overlayAside.value = false;
  controller.coveredBelow.value = 0;
  await expect.poll(() => [size(), moves().length]).toEqual([[214, 380], 0]);
  controller.shareStage(false);
  await expect.poll(() => moves().length).toBeGreaterThan(0);
  // Holding every animation at its first moment makes the start measurable; otherwise the picture
  // would grow on during the check.
  for (const move of moves()) {
    move.pause();
    move.currentTime = 0;
  }
  // The place is already zero on all sides, so the cover is marked hidden, yet it must stay
  // visible until the picture has grown.
  expect([size(), coverShown()]).toEqual([[214, 380], true]);
  for (const move of moves()) move.finish();
  await expect.poll(() => [size(), coverShown()]).toEqual([[428, 926], false]);

  media.size.value = { width: 960, height: 540 };
  // A landscape picture keeps the full width: 428 * 540 / 960 is about 241, which leaves space
  // above and below.
  await expect.poll(() => [size(), coverShown()]).toEqual([[428, 241], true]);
});

test('a tap on a cleared stage brings the rest back, a drag of the picture does not', async () => {
  const media = releaseAfterTest(new RoomMediaController(new ValueHolder(null)));
  const view = render(<RoomStage media={media} coverUrl={null} />);
  media.stageHidden.value = true;
  // The mouse moves 100 pixels, far beyond the 10 allowed for a tap, and the click that follows a
  // drag must not count.
  await (await dragWithMouse({ x: 100, y: 400 }, { x: 200, y: 400 })).lift();
  expect(media.stageHidden.value).toBe(true);
  await view.click({ position: { x: 200, y: 400 } });
  expect(media.stageHidden.value).toBe(false);
});
