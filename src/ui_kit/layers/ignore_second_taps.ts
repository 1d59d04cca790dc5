import { DOUBLE_TAP_MS } from '../feedback/run_action.ts';
import type { Layer, LayerStack } from './layer_stack.ts';

/** The largest distance in pixels between the two taps of a double tap. */
const MAX_DISTANCE = 30;

/**
 * Returns a listener for captured clicks. When the first tap of a double tap has opened or closed a layer, it ignores
 * the second one, which would press whatever is under the finger now.
 */
export function ignoreSecondTaps({ layers }: Pick<LayerStack, 'layers'>): (click: MouseEvent) => void {
  let first: { time: number; x: number; y: number; front: Layer | undefined } | undefined;
  return (click) => {
    if (click.detail === 0) return; // from the keyboard
    const { timeStamp: time, clientX: x, clientY: y } = click;
    const front = layers.peek().at(-1);
    const again =
      first && time - first.time < DOUBLE_TAP_MS && Math.hypot(x - first.x, y - first.y) < MAX_DISTANCE;
    if (!again || first?.front === front) {
      first = { time, x, y, front };
      return;
    }
    first = { ...first!, time }; // a third tap may follow
    click.stopPropagation();
    click.preventDefault();
  };
}
