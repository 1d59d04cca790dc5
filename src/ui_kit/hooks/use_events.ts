import { useEffect, useRef } from 'preact/hooks';
import type { Events } from '#core/emitter.ts';

/** Listens to an emitter while the view is shown. */
export function useEvents<T>(events: Events<T> | undefined, listener: (event: T) => void): void {
  const latest = useRef(listener);
  latest.current = listener;
  useEffect(() => events?.listen((event) => latest.current(event)), [events]);
}
