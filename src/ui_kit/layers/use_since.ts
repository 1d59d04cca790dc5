import { useRef } from 'preact/hooks';

interface SinceOptions {
  /** What the value belongs to. The person has chosen something else when this changes. */
  readonly of?: unknown;
  /** The view appears by itself, so its first value counts as well. */
  readonly unasked?: boolean;
}

/**
 * Returns since when a view shows a value that changes by itself, such as a price. For `data-since`: a press that comes too
 * soon was meant for what was there before, and does nothing.
 */
export function useSince(shown: unknown, { of, unasked = false }: SinceOptions = {}): number {
  const last = useRef({ shown, of, since: unasked ? performance.now() : 0 });
  if (last.current.of !== of) last.current = { shown, of, since: 0 };
  if (last.current.shown !== shown) last.current = { shown, of, since: performance.now() };
  return last.current.since;
}
