/*
 * Drives `retryLoad` with loads that fail and checks how its pause ends early, through the emitter
 * or an abort, and that no listener stays behind. Each test first waits for `listened`, since the
 * pause begins only after the first rejection.
 */
import { expect, test, vi } from 'vitest';
import { Emitter } from './emitter.ts';
import { retryLoad } from './retry_load.ts';

/**
 * Longer than a test may run, so a pause that is not cut short ends in a timeout.
 */
const PAUSE_MS = 60_000;

test('the return of the network ends a pause', async () => {
  const restored = new Emitter();
  const load = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue('here');
  const loaded = retryLoad(load, { signal: new AbortController().signal, pauseMs: PAUSE_MS, restored });
  await vi.waitUntil(() => restored.listened);
  restored.emit();
  expect(await loaded).toBe('here');
  expect(restored.listened).toBe(false);
});

test('a load that is aborted during a pause no longer listens to the network', async () => {
  const restored = new Emitter();
  const page = new AbortController();
  const load = () => Promise.reject(new Error('offline'));
  const loaded = retryLoad(load, { signal: page.signal, pauseMs: PAUSE_MS, restored });
  await vi.waitUntil(() => restored.listened);
  page.abort();
  await expect(loaded).rejects.toThrow();
  expect(restored.listened).toBe(false);
});
