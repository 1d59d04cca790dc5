import { createBirpc } from 'birpc';
import { RoomPoll } from './room_poll.ts';
import { type PageFunctions, type WorkerFunctions, workerChannel } from './worker_channel.ts';

/* The entry point of a room's worker. */

const line = createBirpc<PageFunctions, WorkerFunctions, false>(
  { start: (cursors) => poll.start(cursors), refresh: () => poll.refresh() },
  workerChannel(self),
);
const poll = new RoomPoll({
  ask: (path, query) => line.$call('ask', path, query),
  onUpdate: (...update) => void line.$callEvent('onUpdate', ...update),
});

void navigator.locks.request(self.name, () => {
  void line.$callEvent('onLockHeld');
  return new Promise(() => {}); // held until the worker ends for any reason
});
