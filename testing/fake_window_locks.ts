import type { takeWindowLock } from '#core/window_lock.ts';

/** Returns a `takeWindowLock` for tests without a browser. The windows of a test share it. */
export function fakeWindowLocks(): typeof takeWindowLock {
  const holders = new Map<string, () => void>();
  return (name, signal, onTaken) => {
    holders.get(name)?.();
    holders.set(name, () => signal.aborted || onTaken());
  };
}
