import { createContext } from 'preact';
import { useContext, useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { useInSight } from '../frame/in_sight.tsx';
import { useController } from '../hooks/use_controller.ts';
import type { BackOptions, RouteListener } from './layer_options.ts';
import type { Layer } from './layer_stack.ts';
import { LayerStack } from './layer_stack.ts';

export const LayersContext = createContext<LayerStack | undefined>(undefined);
export const LayerContext = createContext<Layer | undefined>(undefined);

/** The stack around the view, on which it opens pages, sheets and dialogs. */
export function useLayers(): LayerStack {
  const layers = useContext(LayersContext);
  if (!layers) throw new Error('this view stands outside every LayerHost');
  return layers;
}

/** The page, sheet or dialog around the view. */
export function useLayer(): Layer {
  const layer = useContext(LayerContext);
  if (!layer) throw new Error('this view stands outside every LayerHost');
  return layer;
}

/**
 * Returns a function that says whether the person is still at the view: it is in sight, and nothing is open over it. What
 * opens after an answer asks this first, or it would cover what the person does by now.
 */
export function useInFront(): () => boolean {
  const layer = useLayer();
  const inSight = useInSight();
  return () => inSight.peek() && layer.clear.peek();
}

/** Sets the page's title for screen readers and the window. `PageFrame` does it for a page with a bar. */
export function usePageTitle(title: string | null | undefined): void {
  const layer = useContext(LayerContext);
  useLayoutEffect(() => {
    if (layer && title) layer.title.value = title;
  }, [layer, title]);
}

/** Makes Back run the handler in place of closing the view's layer. Without a handler Back closes the layer. */
export function useBack(handler: (() => unknown) | undefined, { byEscape }: BackOptions = {}): void {
  const layer = useLayer();
  const latest = useRef(handler);
  latest.current = handler;
  const taken = handler !== undefined;
  useLayoutEffect(
    () => (taken ? layer.onBack(() => latest.current?.(), { byEscape }) : undefined),
    [layer, taken, byEscape],
  );
}

/** Reports when another page covers the one around the view, and when that page has closed. */
export function useRouteListener(listener: RouteListener): void {
  const layer = useLayer();
  const latest = useRef(listener);
  latest.current = listener;
  useEffect(
    () =>
      layer.observe({
        pushed: () => latest.current.pushed?.(),
        covered: () => latest.current.covered?.(),
        uncovered: () => latest.current.uncovered?.(),
        popped: () => latest.current.popped?.(),
      }),
    [layer],
  );
}

/**
 * Creates a stack inside the view, for a `LayerHost`: a sheet with pages of its own, a room with panels.
 * `prepare` may open the first layers.
 */
export function useNestedLayers(prepare?: (layers: LayerStack) => void): LayerStack {
  const layer = useLayer();
  return useController(() => {
    const layers = new LayerStack(layer);
    prepare?.(layers);
    return layers;
  });
}
