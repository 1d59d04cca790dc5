import { useLayoutEffect, useMemo } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';

interface Controller {
  /** Begins loads and listening, after the view's first frame. */
  start?(): void;
  release?(): void;
}

/**
 * The state of a view with a life of its own: made when the view is placed, started after its first
 * frame, released when it leaves. When one of `inputs` becomes another, a new one takes its place;
 * everything else that changes is handed to the controller.
 */
export function useController<C extends Controller>(make: () => C, inputs: readonly unknown[] = []): C {
  const controller = useMemo(make, inputs);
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
