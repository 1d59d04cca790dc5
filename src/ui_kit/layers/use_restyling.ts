import { useEffect } from 'preact/hooks';
import type { LayerStack } from './layer_stack.ts';

/** How long views go on measuring themselves after a page was opened or closed, or something was tapped. */
const STIR_MS = 100;

/**
 * Keeps the visible page from freezing. When a view inside a covered page is measured, Chromium may forget which styles
 * have changed elsewhere: the page in front then stays black, or no longer changes. A new style on the element around
 * both makes the browser look again.
 */
export function useRestyling(
  element: { readonly current: Element | null },
  layers: LayerStack,
  drawn: unknown,
) {
  useEffect(() => {
    const timer = setTimeout(() => restyleAround(element.current), STIR_MS);
    return () => clearTimeout(timer);
  }, [drawn]);
  // Tabs hide pages too. The outermost stack listens for all.
  useEffect(() => {
    if (layers.around) return;
    const tapped = ({ target }: Event) => setTimeout(() => restyleAround(target as Element), STIR_MS);
    document.addEventListener('click', tapped, { capture: true });
    return () => document.removeEventListener('click', tapped, { capture: true });
  }, [layers]);
}

/** Changes a style that shows nowhere and that nothing inherits, so that the browser looks at these elements alone. */
function restyleAround(element: Element | null): void {
  for (let at = element; at && at !== document.body; at = at.parentElement) {
    const { style } = at as HTMLElement | SVGElement;
    style.shapeMargin = style.shapeMargin ? '' : '0px';
  }
}
