import type { holdWindowLock, takeWindowLock } from '#core/window_lock.ts';

/** Returns a `takeWindowLock` for tests without a browser. The windows of a test share it. */
export function fakeWindowLocks(): typeof takeWindowLock {
  const holders = new Map<string, () => void>();
  return (name, signal, onTaken) => {
    holders.get(name)?.();
    holders.set(name, () => signal.aborted || onTaken());
  };
}

/** Returns a `holdWindowLock` for tests without a browser. The windows of a test share it. */
export function fakeHeldLocks(): typeof holdWindowLock {
  const ends = new Map<string, Promise<unknown>>();
  return async (name, signal) => {
    const earlier = ends.get(name);
    const end = new Promise<void>((resolve) => signal.addEventListener('abort', () => resolve()));
    ends.set(name, Promise.all([earlier, end]));
    await earlier;
  };
}
