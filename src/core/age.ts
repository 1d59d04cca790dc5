/** How many milliseconds ago something was. */
export type Age = () => number;

export const neverYet: Age = () => Number.POSITIVE_INFINITY;

/**
 * Counts from now on, by two clocks, of which the further one is right: the page's own may stand still while
 * the device sleeps, and the device's may be set back.
 */
export function ageFromNow(): Age {
  const since = Date.now();
  const sinceTick = performance.now();
  return () => Math.max(Date.now() - since, performance.now() - sinceTick);
}
