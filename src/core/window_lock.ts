/**
 * Locks a name across the application's windows: waits until no other window holds it, then holds it until the
 * signal is aborted or the window closes.
 */
export function holdWindowLock(name: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const keep = () => {
      resolve();
      return aborted(signal);
    };
    navigator.locks.request(name, { signal }, keep).catch(reject);
  });
}

/**
 * Locks a name at once, also when it is held in this window or another one. Holds it until the signal is aborted or
 * someone else takes it; `onTaken` is called then.
 */
export function takeWindowLock(name: string, signal: AbortSignal, onTaken: () => void): void {
  navigator.locks.request(name, { steal: true }, () => aborted(signal)).catch(onTaken);
}

/** The names that any window holds, this one included. */
export async function findWindowLocks(): Promise<string[]> {
  const { held = [] } = await navigator.locks.query();
  return held.flatMap(({ name }) => name ?? []);
}

/** Whether any window holds the name, this one included. */
export const isWindowLockHeld = async (name: string) => (await findWindowLocks()).includes(name);

function aborted(signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    if (signal.aborted) resolve();
    else signal.addEventListener('abort', () => resolve());
  });
}
