import { useEffect } from 'preact/hooks';
import type { LayerStack } from './layer_stack.ts';

/** By then the views that a tap or a new layer has changed are drawn and measured. */
const DRAWN_MS = 100;

/**
 * Works around a fault of Chromium, which sometimes stops applying new styles inside the layers: the page in front then
 * stays black and takes no taps. The cause is not known. A changed style on an element around them ends it, so this hook
 * changes one after each movement of the layers and after each tap.
 */
export function useRestyling(
  element: { readonly current: Element | null },
  layers: LayerStack,
  drawn: unknown,
) {
  useEffect(() => {
    const timer = setTimeout(() => restyleAround(element.current), DRAWN_MS);
    return () => clearTimeout(timer);
  }, [drawn]);
  // Tabs hide pages without moving layers. The outermost stack listens for the taps in all others.
  useEffect(() => {
    if (layers.around) return;
    const tapped = ({ target }: Event) => setTimeout(() => restyleAround(target as Element), DRAWN_MS);
    document.addEventListener('click', tapped, { capture: true });
    return () => document.removeEventListener('click', tapped, { capture: true });
  }, [layers]);
}

/** Changes a style that has no effect here and is not inherited: the browser restyles only these few elements. */
function restyleAround(element: Element | null): void {
  for (let at = element; at && at !== document.body; at = at.parentElement) {
    const { style } = at as HTMLElement | SVGElement;
    style.shapeMargin = style.shapeMargin ? '' : '0px';
  }
}
