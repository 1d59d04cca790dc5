/**
 * Waits until no other window of the application has the name, and keeps it until the signal is aborted. A
 * window that closes gives back what it has.
 */
export function holdName(name: string, signal: AbortSignal): Promise<void> {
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
