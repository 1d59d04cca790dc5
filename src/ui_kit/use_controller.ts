import { useLayoutEffect, useRef } from 'preact/hooks';
import { afterFrame } from './after_frame.ts';

export interface Controller {
  /** Begins loads and listening, after the view's first frame. */
  start?(): void;
  release?(): void;
}

/**
 * The state of a view with a life of its own: made when the view is placed, started after its first
 * frame, released when it leaves. The maker runs once; what changes later is handed to the controller.
 */
export function useController<C extends Controller>(make: () => C): C {
  const held = useRef<C>(undefined);
  held.current ??= make();
  const controller = held.current;
  // Another kind of effect would not run, nor give anything back, for a view that is gone at once.
  useLayoutEffect(() => {
    const cancel = afterFrame(() => controller.start?.());
    return () => {
      cancel();
      controller.release?.();
    };
  }, [controller]);
  return controller;
}
