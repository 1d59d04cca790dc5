import { expect, test, vi } from 'vitest';
import { ClipLike } from './clip_like.ts';

test('a like shows at once, is taken back when it is refused, and waits between taps', async () => {
  vi.useFakeTimers();
  const send = vi.fn(async () => {});
  const like = new ClipLike({ liked: false, count: 4 }, send);
  await like.toggle(false); // is so already
  expect(send).not.toHaveBeenCalled();

  const sent = like.toggle();
  expect(like.liking.value).toEqual({ liked: true, count: 5 });
  await sent;
  await expect(like.toggle()).rejects.toThrow();
  expect(like.liking.value.liked).toBe(true);

  vi.advanceTimersByTime(1000);
  send.mockRejectedValueOnce(new Error('no'));
  await expect(like.toggle()).rejects.toThrow('no');
  expect(like.liking.value).toEqual({ liked: true, count: 5 });
  like.release();
});
