import { expect, test, vi } from 'vitest';
import { Completion } from '#core/completion.ts';
import { ClipLike } from './clip_like.ts';

test('a like shows at once, is undone when refused, and waits between taps', async () => {
  vi.useFakeTimers();
  const send = vi.fn(async () => {});
  const like = new ClipLike({ liked: false, count: 4 }, send);
  await like.toggle(false); // already not liked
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

  const answer = new Completion();
  send.mockReturnValueOnce(answer.promise);
  vi.advanceTimersByTime(1000);
  const slow = like.toggle();
  for (const _ of ['liked', 'no longer liked']) {
    vi.advanceTimersByTime(1000);
    await like.toggle();
  }
  answer.reject(new Error('late'));
  await expect(slow).rejects.toThrow('late');
  expect(like.liking.value).toEqual({ liked: false, count: 4 });
  like.release();
});
