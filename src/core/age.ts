/** Returns the milliseconds that have passed since a moment. */
export type Age = () => number;

export const neverYet: Age = () => Number.POSITIVE_INFINITY;

/**
 * Starts measuring now. Takes the larger of two clocks: the page's own may stop while the device sleeps, and
 * the device's may be set back.
 */
export function ageFromNow(): Age {
  const since = Date.now();
  const sinceTick = performance.now();
  return () => Math.max(Date.now() - since, performance.now() - sinceTick);
}
