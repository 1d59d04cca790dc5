import { useRef } from 'preact/hooks';

/**
 * Whether the value has changed since the first render. Announcements use it, so that they do not repeat when a
 * room is shown again.
 */
export function useHasChanged(value: unknown): boolean {
  const found = useRef<{ value: unknown } | null>({ value });
  if (found.current?.value !== value) found.current = null;
  return found.current === null;
}
