import type { RoomPollPage } from './room_poll.ts';
import type { RemotePoll } from './room_worker.ts';

/** The functions that the worker calls in the page. */
export interface PageFunctions extends RoomPollPage {
  /** The worker now holds the lock with its name. */
  onLockHeld(): void;
}
export type WorkerFunctions = Pick<RemotePoll, 'start' | 'refresh'>;

interface OtherSide extends Pick<EventTarget, 'addEventListener'> {
  postMessage(message: unknown): void;
}

/** The message channel between page and worker. The browser copies the values. */
export const workerChannel = (side: OtherSide) => ({
  proxify: false as const,
  timeout: -1, // the called side has its own timeouts
  post: (message: unknown) => side.postMessage(message),
  on: (listener: (message: unknown) => void) =>
    side.addEventListener('message', (event) => listener((event as MessageEvent).data)),
});
