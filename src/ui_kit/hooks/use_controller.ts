import { useLayoutEffect, useMemo } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';

interface Controller {
  /** Called after the view's first frame, to start loading and listening. */
  start?(): void;
  release?(): void;
}

/**
 * Ties a controller to a view: creates it with the view, starts it after the first frame, releases it when the view
 * leaves. When one of `inputs` changes, a new controller replaces it. Pass all other changes to the controller.
 */
export function useController<C extends Controller>(make: () => C, inputs: readonly unknown[] = []): C {
  const controller = useMemo(make, inputs);
  // `useEffect` would never run, and so never release the controller, for a view that leaves at once.
  useLayoutEffect(() => {
    const cancel = afterFrame(() => controller.start?.());
    return () => {
      cancel();
      controller.release?.();
    };
  }, [controller]);
  return controller;
}
