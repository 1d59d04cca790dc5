import { createBirpc } from 'birpc';
import { RoomPoll } from './room_poll.ts';
import { lineTo, type PageFunctions, type WorkerFunctions } from './worker_line.ts';

/* The entry point of a room's worker. */

const line = createBirpc<PageFunctions, WorkerFunctions, false>(
  { start: (cursors) => poll.start(cursors), refresh: () => poll.refresh() },
  lineTo(self),
);
const poll = new RoomPoll({
  ask: (path, query) => line.$call('ask', path, query),
  onUpdate: (update, cursors) => void line.$callEvent('onUpdate', update, cursors),
});

void navigator.locks.request(self.name, () => {
  void line.$callEvent('onLockHeld');
  return new Promise(() => {}); // held until the worker ends for any reason
});
