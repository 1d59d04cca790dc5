import { delay } from './delay.ts';
import type { Events } from './emitter.ts';

const MAX_PAUSE_MS = 30_000;
const growingPause = (failed: number) => Math.min(1000 * 2 ** (failed - 1), MAX_PAUSE_MS);

interface RetryOptions {
  readonly signal: AbortSignal;
  /** No limit by default. */
  readonly tries?: number;
  /** The pause after this many failures. By default each pause is longer than the one before. */
  readonly pauseMs?: number | ((failed: number) => number);
  /** The network has returned: tries again at once. */
  readonly restored?: Events;
  /** Whether to give up after this failure, because another try would fail too. */
  readonly unless?: (error: unknown) => boolean;
}

/**
 * Repeats a load after each failure until it succeeds, gives up or is aborted. Then rejects with the last
 * failure.
 */
export async function retryLoad<T>(
  load: (signal: AbortSignal) => Promise<T>,
  { signal, tries = Number.POSITIVE_INFINITY, pauseMs = growingPause, restored, unless }: RetryOptions,
): Promise<T> {
  for (let failed = 1; ; failed++) {
    try {
      return await load(signal);
    } catch (error) {
      if (signal.aborted || failed >= tries || unless?.(error)) throw error;
      await wait(typeof pauseMs === 'function' ? pauseMs(failed) : pauseMs, signal, restored);
    }
  }
}

async function wait(ms: number, signal: AbortSignal, restored: Events | undefined): Promise<void> {
  if (!restored) return delay(ms, signal);
  const cut = new AbortController();
  const stop = restored.listen(() => cut.abort());
  try {
    await delay(ms, AbortSignal.any([signal, cut.signal])).catch(() => signal.throwIfAborted());
  } finally {
    stop();
  }
}
