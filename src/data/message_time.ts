/** In the year 5138. A larger number can only be milliseconds. */
export const LARGEST_SECONDS = 99_999_999_999;

/** The time of a message in seconds, though some senders write milliseconds; null when no message can have it. */
export function asSeconds(time: number | null): number | null {
  if (time === null) return null;
  const seconds = time > LARGEST_SECONDS ? Math.floor(time / 1000) : time;
  return seconds >= 0 && seconds <= LARGEST_SECONDS ? seconds : null;
}
