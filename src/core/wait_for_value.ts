import type { ReadonlySignal } from './value_holder.ts';

/** Waits until a signal has a value and returns it; rejects when aborted first. */
export async function waitForValue<T>(
  holder: ReadonlySignal<T | null | undefined>,
  signal: AbortSignal,
): Promise<T> {
  const now = holder.peek();
  if (now != null) return now;
  signal.throwIfAborted();
  return new Promise((resolve, reject) => {
    const end = () => {
      stop();
      signal.removeEventListener('abort', abort);
    };
    const abort = () => {
      end();
      reject(signal.reason);
    };
    const stop = holder.subscribe((value) => {
      if (value == null) return;
      end();
      resolve(value);
    });
    signal.addEventListener('abort', abort);
  });
}
