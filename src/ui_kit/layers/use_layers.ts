import { createContext } from 'preact';
import { useContext, useEffect, useLayoutEffect, useRef } from 'preact/hooks';
import { useController } from '../use_controller.ts';
import type { BackOptions, Layer, RouteListener } from './layer.ts';
import { LayerStack } from './layer_stack.ts';

export const LayersContext = createContext<LayerStack | undefined>(undefined);
export const LayerContext = createContext<Layer | undefined>(undefined);

/** The stack around the view: what it opens appears there, over the view. */
export function useLayers(): LayerStack {
  const layers = useContext(LayersContext);
  if (!layers) throw new Error('this view stands outside every LayerHost');
  return layers;
}

/** The page, sheet or dialog that the view is in. */
export function useLayer(): Layer {
  const layer = useContext(LayerContext);
  if (!layer) throw new Error('this view stands outside every LayerHost');
  return layer;
}

/** Tells those who cannot see the page where they have come to. `PageFrame` does it for a page with a bar. */
export function usePageTitle(title: string | null | undefined): void {
  const layer = useContext(LayerContext);
  useLayoutEffect(() => {
    if (layer && title) layer.title.value = title;
  }, [layer, title]);
}

/** Back runs the handler in place of closing the view's layer; while there is none it closes it. */
export function useBack(handler: (() => unknown) | undefined, { byEscape }: BackOptions = {}): void {
  const layer = useLayer();
  const latest = useRef(handler);
  latest.current = handler;
  const taken = handler !== undefined;
  useEffect(
    () => (taken ? layer.onBack(() => latest.current?.(), { byEscape }) : undefined),
    [layer, taken, byEscape],
  );
}

/** Tells when another page covers the one around the view, and when it is on top again. */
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
 * A stack of the view's own, for a `LayerHost` inside it: a sheet with pages, a room with its panels.
 * `prepare` may open its first layers.
 */
export function useNestedLayers(prepare?: (layers: LayerStack) => void): LayerStack {
  const layer = useLayer();
  return useController(() => {
    const layers = new LayerStack(layer);
    prepare?.(layers);
    return layers;
  });
}
