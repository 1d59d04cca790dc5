import { createBirpc } from 'birpc';
import { Scope } from '#core/scope.ts';
import type { OpenPoll } from './room_worker.ts';
import { type PageFunctions, type WorkerFunctions, workerChannel } from './worker_channel.ts';

/**
 * Runs a room's poll in a worker. The worker has no network access: its requests go through the page's platform
 * client. Room servers allow no requests from web pages, while that client can set any header and checks
 * certificates. The session's token never leaves the page. No event reports that a worker has died, so each
 * worker holds a lock for as long as it lives, and the page waits for that lock.
 */
export const openPollInWorker: OpenPoll = (page, died) => {
  const scope = new Scope();
  const name = `room ${crypto.randomUUID()}`;
  const worker = new Worker(new URL('./room_worker_thread.ts', import.meta.url), { type: 'module', name });
  const end = () => {
    if (scope.released) return;
    scope.release();
    died();
  };
  worker.onerror = end; // the worker's code failed to load or threw an error
  const line = createBirpc<WorkerFunctions, PageFunctions, false>(
    {
      ...page,
      onLockHeld: () => void navigator.locks.request(name, { signal: scope.signal }, end).catch(() => {}),
    },
    workerChannel(worker),
  );
  scope.own(() => line.$close());
  scope.own(() => worker.terminate());
  return {
    start: (cursors) => void line.$callEvent('start', cursors),
    refresh: () => void line.$callEvent('refresh'),
    release: () => scope.release(),
  };
};
