/*
 * Checks `CoverUpload` against fake uploaders. The first test holds each upload open and settles
 * it by hand, so that a second one can overtake it; the other queues one failure followed by
 * successes and counts the calls.
 */
import { expect, test, vi } from 'vitest';
import type { UploadOptions } from '#media/upload/uploader.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { CoverUpload } from './cover_upload.ts';

test('choosing another picture cancels the running upload without an error', async () => {
  const begun: (UploadOptions & { settle(url: string): void })[] = [];
  const uploadFile = (_: unknown, __: unknown, ___: unknown, options: UploadOptions = {}) =>
    new Promise<{ objectKey: string; url: string }>((resolve, reject) => {
      // Rejects as an aborted request would. Without this the replaced upload would stay pending
      // and `await first` would hang.
      options.signal?.addEventListener('abort', () => reject(options.signal?.reason));
      begun.push({ ...options, settle: (url) => resolve({ objectKey: '', url }) });
    });
  const cover = releaseAfterTest(new CoverUpload({ uploadFile }, 'https://a.example/old'));
  const first = cover.upload(new File([], 'a.jpg'));
  begun[0]!.onProgress?.(0.5);
  expect([cover.coverUrl, cover.uploadProgress.value]).toEqual([null, 0.5]);

  const next = new File([], 'b.jpg');
  const second = cover.upload(next);
  await first;
  // A late report from the replaced upload: its 0.9 must not overwrite the 0 that the second
  // upload has set.
  begun[0]!.onProgress?.(0.9);
  expect([cover.coverPreview.value, cover.uploadProgress.value]).toEqual([next, 0]);
  begun[1]!.settle('https://a.example/b');
  await second;
  expect(cover.coverUrl).toBe('https://a.example/b');

  const third = cover.upload(next);
  begun[2]!.settle('');
  await expect(third).rejects.toThrow('上传失败');
  expect([cover.coverUrl, cover.failed.value]).toEqual([null, true]);
});

test('uploads again only when the last upload has failed', async () => {
  const uploadFile = vi.fn().mockRejectedValueOnce(new Error('no network'));
  uploadFile.mockResolvedValue({ objectKey: '', url: 'https://a.example/a' });
  const cover = releaseAfterTest(new CoverUpload({ uploadFile }));
  // No picture is chosen yet, so this must not reach the uploader and use up the queued rejection.
  await cover.uploadMissing();
  const picture = new File([], 'a.jpg');
  await expect(cover.upload(picture)).rejects.toThrow('no network');
  await cover.uploadMissing();
  // The retry above has succeeded, so this one sends nothing: two calls in all.
  await cover.uploadMissing();
  expect(uploadFile.mock.calls.map(([file]) => file)).toEqual([picture, picture]);
  expect(cover.coverUrl).toBe('https://a.example/a');
});
