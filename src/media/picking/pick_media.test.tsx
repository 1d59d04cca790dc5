/*
 * Tests `VideoFrames` and `describeVideo`, mostly with a real video that the browser decodes.
 * Limits that the sample cannot reach are tested by replacing the reported size or the opened
 * frames. Damaged files are made by cutting or overwriting the sample.
 */
import { afterEach, expect, test, vi } from 'vitest';
import koi from '#sandbox/media/files/videos/koi.mp4?url';
import { describeVideo } from './pick_media.ts';
import { VideoFrames } from './video_frames.ts';

// The spies sit on shared prototypes and classes, and would otherwise change the tests that
// follow.
afterEach(() => vi.restoreAllMocks());

const koiFile = async () => new File([await (await fetch(koi)).blob()], 'koi.mp4');

test('returns the frame at each requested time, in the requested size', async () => {
  const frames = await VideoFrames.open(await koiFile());
  // All four are requested before the first is awaited, so requests that overlap must not mix up
  // their frames. The second request for 0 comes after later times and must lead back to the first
  // frame.
  const asked = [0, frames.durationSeconds / 2, 99, 0].map((time) => frames.at(time, { quality: 0.98 }));
  const [first, middle, last, again] = await Promise.all(asked.map(async (frame) => (await frame).size));
  // File sizes stand in for the contents: different frames compress to different sizes.
  expect(new Set([first, middle, last]).size).toBe(3);
  expect(again).toBe(first);
  const small = await createImageBitmap(await frames.at(1, { shortSide: 60, quality: 0.75 }));
  expect([small.width, small.height]).toEqual([60, Math.round((60 * frames.height) / frames.width)]);
  frames.release();
});

test('the first frame of a very large video is as small as other pictures', async () => {
  // Only the reported size is faked. 4096 × 4096 is four times the limit in `sharedScale`, which
  // would halve each side to 2048.
  vi.spyOn(HTMLVideoElement.prototype, 'videoWidth', 'get').mockReturnValue(4096);
  vi.spyOn(HTMLVideoElement.prototype, 'videoHeight', 'get').mockReturnValue(4096);
  const { firstFrame } = await describeVideo(await koiFile());
  expect(await createImageBitmap(firstFrame)).toMatchObject({ width: 2048, height: 2048 });
});

// Both limits are tested from either side. 600.9 still passes and is reported as 600, since the
// length is rounded down.
test.each([
  [4.9, '视频太短'],
  [5, null],
  [600.9, null],
  [601, '视频最长10分钟'],
])('a picked video of %d seconds', async (durationSeconds, refusal) => {
  const release = vi.fn();
  const at = async () => new Blob(['frame'], { type: 'image/jpeg' });
  const frames = { durationSeconds, at, release } as unknown as VideoFrames;
  vi.spyOn(VideoFrames, 'open').mockResolvedValue(frames);
  const file = new File([], 'a.mp4');
  const picked = describeVideo(file);
  if (refusal) await expect(picked).rejects.toThrow(refusal);
  else
    expect(await picked).toMatchObject({
      file,
      durationSeconds: Math.floor(durationSeconds),
      firstFrame: { size: 5 },
    });
  // The frames must be released once whether the video is accepted or refused.
  expect(release).toHaveBeenCalledOnce();
});

test('a picked video has no notes of the camera, and still plays', async () => {
  const video = await koiFile();
  // Makes sure that the sample has such notes at all; without them the check after `describeVideo`
  // would prove nothing.
  expect(await video.text()).toContain('udta');
  const { file } = await describeVideo(video);
  expect(await file.text()).not.toContain('udta');
  const frames = await VideoFrames.open(file);
  expect((await frames.at(1, { quality: 0.5 })).size).toBeGreaterThan(1000);
  frames.release();
});

// The second file simply stops after 40%, while the third keeps its length but has zeros in its
// second half.
test.each<[string, (video: File) => BlobPart[]]>([
  ['the file is not a video', () => ['text']],
  ['the end of the video is missing', (video) => [video.slice(0, video.size * 0.4)]],
  ['the video is damaged', (video) => [video.slice(0, video.size / 2), new Uint8Array(video.size / 2)]],
])('fails with a message when %s', async (_, damage) => {
  const file = new File(damage(await koiFile()), 'a.mp4');
  await expect(describeVideo(file)).rejects.toThrow('无法播放');
});
