import type { LayerStack } from './layers/layer_stack.ts';
import { useLayers, useRouteListener } from './layers/use_layers.ts';
import { useController } from './use_controller.ts';

/**
 * Holds off every touch and shows that work is under way. One view has one: shown twice and hidden
 * once, it is gone.
 */
export class LoadingOverlay {
  private remove: (() => void) | undefined;

  constructor(private readonly layers: Pick<LayerStack, 'toasts'>) {}

  show(): void {
    this.remove ??= this.layers.toasts.block();
  }

  hide(): void {
    this.remove?.();
    this.remove = undefined;
  }

  release(): void {
    this.hide();
  }
}

/** The view's own; whatever happens, it is gone with the view. */
export function useLoadingOverlay(): LoadingOverlay {
  const layers = useLayers();
  const overlay = useController(() => new LoadingOverlay(layers));
  useRouteListener({ popped: () => overlay.hide() });
  return overlay;
}
