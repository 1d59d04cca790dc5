/*
 * Runs MediaPlayer against a real `<video>` element. Two tests play short films to their end, one
 * of them changing the sound on the way. The others make `prepare` reject and look at the error or
 * the phase, using a sound file built in memory, an address with nothing behind it and a stub
 * source.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { MediaPlayer } from './media_player.ts';

test('plays a film that arrives in pieces, and takes a still of it', async () => {
  const player = releaseAfterTest(new MediaPlayer(new URL('/testing/films/short.m3u8', location.href).href));
  // Nothing has been opened, so the size is still null and no canvas is made.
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
  // If the browser pauses the video here, `setMuted` calls `play`, which on refusal mutes the
  // element and goes on. The wish for sound stays in the player's own `muted` field.
  player.setMuted(false);
  await expect.poll(() => player.phase.value).toBe('ended');
  // The click brings the `pointerup` at which the player applies that remembered wish to the
  // element.
  await userEvent.click(document.body);
  expect(player.element.muted).toBe(false);
});

test('fails to open a film of which the browser can only play the sound', async () => {
  // Used as samples per second, bytes per second and length of the data, because a sample is one
  // byte on one channel. The sound thus lasts one second, a finite duration, which with a video
  // width of 0 makes `prepare` fail.
  const rate = 8000;
  const head = new DataView(new ArrayBuffer(44)); // of a sound file
  for (const [at, text] of [
    [0, 'RIFF'],
    [8, 'WAVEfmt '],
    [36, 'data'],
  ] as const) {
    for (let i = 0; i < text.length; i++) head.setUint8(at + i, text.charCodeAt(i));
  }
  for (const [at, value] of [
    [4, 36 + rate],
    [16, 16],
    [24, rate],
    [28, rate],
    [40, rate],
  ] as const) {
    // RIFF files store their numbers with the low byte first.
    head.setUint32(at, value, true);
  }
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    head.setUint16(at, value, true);
  const address = URL.createObjectURL(new Blob([head, new Uint8Array(rate).fill(128)]));
  onTestFinished(() => URL.revokeObjectURL(address));
  const player = releaseAfterTest(new MediaPlayer(address));
  await expect(player.prepare()).rejects.toThrow('no picture');
  expect(player.phase.value).toBe('failed');
});

test('fails to open a film that does not exist', async () => {
  const player = releaseAfterTest(new MediaPlayer(new URL('/nothing.m3u8', location.href).href));
  await expect(player.prepare()).rejects.toThrow();
  expect(player.phase.value).toBe('failed');
});

test('fails to open a stream that ends before its first picture, and can try again', async () => {
  const player = releaseAfterTest(
    new MediaPlayer('a', async (_element, _address, events) => {
      // Called before the opener has even returned; the phase is already `opening` by then, so the
      // end counts as a failure.
      events.ended();
      return () => {};
    }),
  );
  // The second round passes only because `prepare` sets the phase back to `opening` and makes a
  // new promise.
  for (const _ of [1, 2]) await expect(player.prepare()).rejects.toThrow('before its first picture');
});
