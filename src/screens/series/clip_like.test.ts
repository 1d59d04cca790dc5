/*
 * Tests ClipLike alone with a mocked send, then several of them sharing one SeriesViewerRequests.
 * The first test covers the immediate change, the undo and the pause between taps; the second
 * covers the order of requests across visits.
 */
import { expect, test, vi } from 'vitest';
import type { GatewayCall } from '#net/gateway.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { ClipLike, type Liking } from './clip_like.ts';
import { SeriesViewerRequests } from './series_requests.ts';
import { seriesViewWire as wire } from './wire.ts';

test('a like shows at once, is undone when refused, and waits between taps', async () => {
  // The pause between taps is 600 ms, so the test moves the clock by 1000 when a tap should pass.
  vi.useFakeTimers();
  const send = vi.fn(async () => {});
  const like = new ClipLike({ liked: false, count: 4 }, send);
  await like.toggle(false); // already not liked
  expect(send).not.toHaveBeenCalled();

  const sent = like.toggle();
  // Checked before the send is awaited, so the change cannot have waited for the answer.
  expect(like.liking.value).toEqual({ liked: true, count: 5 });
  await sent;
  // No time has passed since the last tap, so this one is refused and changes nothing.
  await expect(like.toggle()).rejects.toThrow();
  expect(like.liking.value.liked).toBe(true);

  vi.advanceTimersByTime(1000);
  send.mockRejectedValueOnce(new Error('no'));
  await expect(like.toggle()).rejects.toThrow('no');
  // The refused tap had shown 4 for a moment; the state last accepted, liked with 5, came back.
  expect(like.liking.value).toEqual({ liked: true, count: 5 });

  const answer = Promise.withResolvers<void>();
  send.mockReturnValueOnce(answer.promise);
  vi.advanceTimersByTime(1000);
  const slow = like.toggle();
  // Two more taps while the slow one is unanswered: to liked with 5, then back to not liked with
  // 4.
  const later = ['liked', 'no longer liked'].map(() => {
    vi.advanceTimersByTime(1000);
    return like.toggle();
  });
  answer.reject(new Error('late'));
  await expect(slow).rejects.toThrow('late');
  // The slow tap is no longer the latest, so its failure does not touch what the later taps show.
  expect(like.liking.value).toEqual({ liked: false, count: 4 });
  await Promise.all(later);
  expect(like.liking.value).toEqual({ liked: false, count: 4 });
  like.release();
});

test('a like that reaches the service late does not outlast the tap that took it back on a later visit', async () => {
  let liked = false;
  const gateway = new FakeGateway({
    [wire.likePath]({ params }: GatewayCall) {
      liked = params?.[wire.liked] === true;
    },
  });
  const requests = new SeriesViewerRequests(gateway, '3');
  // Each visit has its own ClipLike, so just the shared requests object can keep the order between
  // visits.
  const visit = (shown: Liking) =>
    releaseAfterTest(new ClipLike(shown, (wanted) => requests.sendItemLike(1, wanted.liked)));
  const late = gateway.hold(wire.likePath);
  const liking = visit({ liked: false, count: 4 }).toggle();
  await vi.waitFor(() => expect(gateway.calls).toHaveLength(1));
  // Neither is sent: both wait behind the held first request and are cancelled when a newer wish
  // arrives.
  const replaced = [visit({ liked: true, count: 5 }).toggle(), visit({ liked: false, count: 4 }).toggle()];
  const takingBack = visit({ liked: true, count: 5 }).toggle();
  for (const one of replaced) await expect(one).rejects.toMatchObject({ cancelled: true });
  late.release();
  await Promise.all([liking, takingBack]);
  // Two calls reached the gateway, the first like and the final removal, and the removal was
  // handled last.
  expect([liked, gateway.calls.length]).toEqual([false, 2]);
});
