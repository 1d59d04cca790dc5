import { useRef } from 'preact/hooks';

interface SinceOptions {
  /** What the value belongs to. The person has chosen something else when this changes. */
  readonly of?: unknown;
  /** The view appears by itself, so its first value counts as well. */
  readonly unasked?: boolean;
}

interface Shown {
  readonly shown: unknown;
  readonly of: unknown;
  readonly since: number | undefined;
}

/**
 * Returns since when a view shows a value that has changed by itself, such as a price. For `data-since`: a press that
 * comes too soon was meant for what was there before, and does nothing.
 */
export function useSince(shown: unknown, { of, unasked = false }: SinceOptions = {}): number | undefined {
  const last = useRef<Shown>({ shown, of, since: unasked ? performance.now() : undefined });
  if (last.current.of !== of) last.current = { shown, of, since: undefined };
  if (last.current.shown !== shown) last.current = { shown, of, since: performance.now() };
  return last.current.since;
}
