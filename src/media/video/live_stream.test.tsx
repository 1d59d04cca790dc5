/*
 * Lets a live stream end on a stubbed fetch and closes it, then plays, pauses and resumes the same
 * element as a following video would.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { openLiveStream } from './live_stream.ts';

test('a stream that has ended and was closed does not connect again with the next one in its element', async () => {
  const connect = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response(new Uint8Array(20)));
  onTestFinished(() => connect.mockRestore());
  const element = document.createElement('video');
  const { promise: over, resolve } = Promise.withResolvers<void>();
  const events = { ended: () => resolve(), failed: () => resolve(), data: () => {} };
  const close = await openLiveStream(element, 'https://live.example/a.flv', events);
  await over;
  close();
  vi.useFakeTimers();
  const tell = (type: string, paused: boolean) => {
    // An own property hides the element's read-only `paused`; it must be configurable to be
    // defined again on the next call.
    Object.defineProperty(element, 'paused', { value: paused, configurable: true });
    element.dispatchEvent(new Event(type));
  };
  tell('loadeddata', false);
  tell('pause', true);
  // Longer than the 3 seconds after which a loader that still listened would abort its connection,
  // and so fetch again on `play`.
  vi.advanceTimersByTime(10_000);
  tell('play', false);
  expect(connect).toHaveBeenCalledOnce();
});
