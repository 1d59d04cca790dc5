/*
 * Stubs the browser's `decode` to check that a failed load is repeated until one succeeds or the
 * tries run out.
 */
import { expect, test, vi } from 'vitest';
import { loadPicture } from './load_picture.ts';

test('a picture is tried again three times', async () => {
  const decode = vi.spyOn(HTMLImageElement.prototype, 'decode').mockRejectedValue(new Error('no network'));
  await expect(loadPicture('data:,')).rejects.toThrow('no network');
  expect(decode).toHaveBeenCalledTimes(4);
  decode.mockRejectedValueOnce(new Error('no network')).mockResolvedValue();
  await loadPicture('data:,');
  // Four calls from before, one failure and one success.
  expect(decode).toHaveBeenCalledTimes(6);
  decode.mockRestore();
});
