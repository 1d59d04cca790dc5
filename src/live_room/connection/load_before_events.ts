import { ageFromNow } from '#core/age.ts';
import type { RoomWorker } from './room_worker.ts';

/** With an earlier first update, hardly anything can have changed before it. */
const SOON_MS = 1000;

/**
 * Runs a load whose answer is changed by the room's events later. On a slow line the events begin seconds after the
 * request. What changes in between is in neither, so the load runs again after the first update. It must not reject.
 */
export function loadBeforeEvents(worker: Pick<RoomWorker, 'updates'>, load: () => Promise<void>): () => void {
  const age = ageFromNow();
  const loaded = load();
  const stop = worker.updates.listen(() => {
    stop();
    if (age() > SOON_MS) void loaded.then(load);
  });
  return stop;
}
