/**
 * Locks a name across the application's windows: waits until no other window holds it, then holds it until the
 * signal is aborted or the window closes.
 */
export function holdWindowLock(name: string, signal: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    const keep = () => {
      resolve();
      return new Promise<void>((done) => {
        if (signal.aborted) done();
        else signal.addEventListener('abort', () => done());
      });
    };
    navigator.locks.request(name, { signal }, keep).catch(reject);
  });
}

/** Whether any window holds the name, this one included. */
export async function isWindowLockHeld(name: string): Promise<boolean> {
  const { held = [] } = await navigator.locks.query();
  return held.some((lock) => lock.name === name);
}
