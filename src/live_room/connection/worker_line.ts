import type { RoomPollPage } from './room_poll.ts';
import type { RemotePoll } from './room_worker.ts';

/** The calls of the worker to the page, and of the page to the worker. */
export interface PageFunctions extends RoomPollPage {
  /** From here on the worker holds the lock that bears its name. */
  lives(): void;
}
export type WorkerFunctions = Pick<RemotePoll, 'start' | 'refresh'>;

interface OtherSide extends Pick<EventTarget, 'addEventListener'> {
  postMessage(message: unknown): void;
}

/** How they travel: the browser copies them. */
export const lineTo = (side: OtherSide) => ({
  proxify: false as const,
  timeout: -1, // whoever answers keeps the time
  post: (message: unknown) => side.postMessage(message),
  on: (listener: (message: unknown) => void) =>
    side.addEventListener('message', (event) => listener((event as MessageEvent).data)),
});
