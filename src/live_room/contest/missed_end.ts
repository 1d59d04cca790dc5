import { Scope } from '#core/scope.ts';

const LATE_MS = 10_000;

/**
 * Finds the end of a contest or challenge that was not announced: the room's first update brings no events, so the
 * person never hears of what has ended shortly before it. Calls `check` when the end is late, and again until the
 * returned function is called.
 */
export function watchForMissedEnd(endsInMs: number, check: () => Promise<void>): () => void {
  const scope = new Scope();
  const checkIn = (ms: number) => scope.after(ms, () => void check().then(() => checkIn(LATE_MS)));
  checkIn(Math.max(0, endsInMs) + LATE_MS);
  return () => scope.release();
}
