import { Scope } from '#core/scope.ts';

const LATE_MS = 10_000;

/**
 * Notices when the end of a contest or challenge was not announced: the room's first update has no events, so an end
 * shortly before it is never reported. Calls `check` when the end is late, and repeats that until the returned
 * function is called.
 */
export function watchForMissedEnd(endsInMs: number, check: () => Promise<void>): () => void {
  const scope = new Scope();
  const checkIn = (ms: number) => scope.after(ms, () => void check().then(() => checkIn(LATE_MS)));
  checkIn(Math.max(0, endsInMs) + LATE_MS);
  return () => scope.release();
}
