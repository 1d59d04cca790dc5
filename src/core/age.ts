import { watchOtherWindows } from './other_windows.ts';

/** Returns the milliseconds that have passed since a moment. */
export type Age = () => number;

export const neverYet: Age = () => Number.POSITIVE_INFINITY;

/**
 * The age of an answer of the service, for a request that begins now. It is outdated as soon as another window of the
 * application changes something there.
 */
export function ageOfAnswer(): Age {
  const age = ageFromNow();
  const changedElsewhere = watchOtherWindows();
  return () => (changedElsewhere() ? Number.POSITIVE_INFINITY : age());
}

/**
 * Starts measuring now. Takes the larger of two clocks: the page's own may stop while the device sleeps, and
 * the device's may be set back.
 */
export function ageFromNow(): Age {
  const since = Date.now();
  const sinceTick = performance.now();
  return () => Math.max(Date.now() - since, performance.now() - sinceTick);
}
