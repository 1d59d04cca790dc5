/** In the year 5138. A larger number must be milliseconds. */
export const MAX_SECONDS = 99_999_999_999;

/** Converts a message's time to seconds, because some senders write milliseconds. Null for an impossible time. */
export function asSeconds(time: number | null): number | null {
  if (time === null) return null;
  const seconds = time > MAX_SECONDS ? Math.floor(time / 1000) : time;
  return seconds >= 0 && seconds <= MAX_SECONDS ? seconds : null;
}
