import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { MediaPlayer } from './media_player.ts';

test('plays a film that arrives in pieces, and takes a still of it', async () => {
  const player = releaseAfterTest(new MediaPlayer(new URL('/testing/films/short.m3u8', location.href).href));
  expect(await player.takePicture()).toBeNull();
  player.setMuted(true);
  await player.prepare();
  expect(player.size.value).toEqual({ width: 96, height: 160 });
  player.play();
  await expect.poll(() => player.phase.value, { timeout: 10_000 }).toBe('ended');
  expect(player.duration.value).toBeCloseTo(2, 0);
  const picture = await createImageBitmap((await player.takePicture()) as Blob);
  expect([picture.width, picture.height]).toEqual([96, 160]);
});

test('a video that gets sound before the first touch goes on without it, and has it afterwards', async () => {
  const player = releaseAfterTest(new MediaPlayer(new URL('/testing/films/short.mp4', location.href).href));
  player.setMuted(true);
  await player.prepare();
  player.play();
  await expect.poll(() => player.position.value).toBeGreaterThan(0);
  player.setMuted(false);
  await expect.poll(() => player.phase.value).toBe('ended');
  await userEvent.click(document.body);
  expect(player.element.muted).toBe(false);
});

test('fails to open a film that does not exist', async () => {
  const player = releaseAfterTest(new MediaPlayer(new URL('/nothing.m3u8', location.href).href));
  await expect(player.prepare()).rejects.toThrow();
  expect(player.phase.value).toBe('failed');
});

test('fails to open a stream that ends before its first picture, and can try again', async () => {
  const player = releaseAfterTest(
    new MediaPlayer('a', async (_element, _address, events) => {
      events.ended();
      return () => {};
    }),
  );
  for (const _ of [1, 2]) await expect(player.prepare()).rejects.toThrow('before its first picture');
});
