import { expect, test, vi } from 'vitest';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { ClipLike, type Liking } from './clip_like.ts';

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

  const answer = Promise.withResolvers<void>();
  send.mockReturnValueOnce(answer.promise);
  vi.advanceTimersByTime(1000);
  const slow = like.toggle();
  const later = ['liked', 'no longer liked'].map(() => {
    vi.advanceTimersByTime(1000);
    return like.toggle();
  });
  answer.reject(new Error('late'));
  await expect(slow).rejects.toThrow('late');
  expect(like.liking.value).toEqual({ liked: false, count: 4 });
  await Promise.all(later);
  expect(like.liking.value).toEqual({ liked: false, count: 4 });
  like.release();
});

test('a like that reaches the service late does not outlast the tap that took it back', async () => {
  vi.useFakeTimers();
  const first = Promise.withResolvers<void>();
  let liked = false;
  const send = async (wanted: Liking) => {
    if (wanted.liked) await first.promise;
    liked = wanted.liked;
  };
  const like = releaseAfterTest(new ClipLike({ liked: false, count: 4 }, send));
  const slow = like.toggle();
  vi.advanceTimersByTime(1000);
  const back = like.toggle();
  await vi.advanceTimersByTimeAsync(1000);
  first.resolve();
  await Promise.all([slow, back]);
  expect([liked, like.liking.value.liked]).toEqual([false, false]);
});
