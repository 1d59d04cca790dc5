import { useRef } from 'preact/hooks';

/**
 * Returns what a view shows of a list that loads again while it is open. Each item stays where it is, because a finger
 * may be on its way to it: new ones follow at the end, and lost ones stay until the view opens again.
 */
export function useKeptPlaces<T>(list: readonly T[], keyOf: (item: T) => number): readonly T[] {
  const shown = useRef<readonly T[]>([]);
  const present = new Map(list.map((item) => [keyOf(item), item]));
  const kept = shown.current.map((item) => present.get(keyOf(item)) ?? item);
  const known = new Set(kept.map(keyOf));
  shown.current = [...kept, ...list.filter((item) => !known.has(keyOf(item)))];
  return shown.current;
}
