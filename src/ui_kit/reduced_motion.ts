/** The person has asked the device for as little movement as possible. */
export function wantsStillness(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}

/** How to scroll to something. Told to glide, the browser does so whatever the person has asked for. */
export function scrollBehavior(): ScrollBehavior {
  return wantsStillness() ? 'instant' : 'smooth';
}
