import { delay } from './delay.ts';

/**
 * Tries again after each failure until it succeeds, its tries are used up or the signal is aborted.
 * Fails with the last failure.
 */
export async function retryLoad<T>(
  load: (signal: AbortSignal) => Promise<T>,
  {
    tries,
    pauseMs,
    signal,
  }: { tries: number; pauseMs: number | ((failed: number) => number); signal: AbortSignal },
): Promise<T> {
  for (let failed = 1; ; failed++) {
    try {
      return await load(signal);
    } catch (error) {
      if (signal.aborted || failed >= tries) throw error;
      await delay(typeof pauseMs === 'function' ? pauseMs(failed) : pauseMs, signal);
    }
  }
}
