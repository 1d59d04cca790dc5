import { useRef } from 'preact/hooks';

/**
 * Whether the value has changed since the view is there. What is announced once is no news to somebody who only
 * shows the room again.
 */
export function useIsNews(value: unknown): boolean {
  const found = useRef<{ value: unknown } | null>({ value });
  if (found.current?.value !== value) found.current = null;
  return found.current === null;
}
