import { createBirpc } from 'birpc';
import { Scope } from '#core/scope.ts';
import type { OpenPoll } from './room_worker.ts';
import { lineTo, type PageFunctions, type WorkerFunctions } from './worker_line.ts';

/**
 * The worker has no way out of its own: it asks the page, and the page asks the room server through the
 * platform's client. Room servers are made for phones and let no web page in, the client can send any header
 * and checks certificates, and the session's token never leaves the page.
 *
 * No event tells that a worker has died. But it holds a lock for as long as it lives, and the page waits for
 * that lock.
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
  worker.onerror = end; // its code could not be loaded, or has failed
  const line = createBirpc<WorkerFunctions, PageFunctions, false>(
    {
      ...page,
      lives: () => void navigator.locks.request(name, { signal: scope.signal }, end).catch(() => {}),
    },
    lineTo(worker),
  );
  scope.own(() => line.$close());
  scope.own(() => worker.terminate());
  return {
    start: (cursors) => void line.$callEvent('start', cursors),
    refresh: () => void line.$callEvent('refresh'),
    release: () => scope.release(),
  };
};
