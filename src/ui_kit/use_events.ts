import { useEffect, useRef } from 'preact/hooks';
import type { Events } from '#core/emitter.ts';

/** Listens for as long as the view is there, to whatever events it is given at the time. */
export function useEvents<T>(events: Events<T> | undefined, listener: (event: T) => void): void {
  const latest = useRef(listener);
  latest.current = listener;
  useEffect(() => events?.listen((event) => latest.current(event)), [events]);
}
