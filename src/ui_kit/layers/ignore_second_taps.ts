import { DOUBLE_TAP_MS } from '../feedback/run_action.ts';
import type { Layer, LayerStack } from './layer_stack.ts';

/** The largest distance in pixels between the two taps of a double tap. */
const MAX_DISTANCE = 30;

interface Tap {
  readonly time: number;
  readonly x: number;
  readonly y: number;
  readonly front: Layer | undefined;
  readonly control: Element | null;
  readonly label: HTMLLabelElement | null;
}

/**
 * Returns a listener for captured clicks. The first tap of a double tap may open or close a layer, or remove the row
 * that it pressed. Then the second one is ignored, because it would press whatever is under the finger now.
 */
export function ignoreSecondTaps({ layers }: Pick<LayerStack, 'layers'>): (click: MouseEvent) => void {
  let first: Tap | undefined;
  return (click) => {
    if (click.detail === 0) return; // from the keyboard
    const { timeStamp: time, clientX: x, clientY: y } = click;
    const front = layers.peek().at(-1);
    const target = click.target as Element;
    const control = target.closest('button, a');
    if (control && control === first?.label?.control) return; // a tap on a label also clicks its control
    const isSecond =
      first && time - first.time < DOUBLE_TAP_MS && Math.hypot(x - first.x, y - first.y) < MAX_DISTANCE;
    if (isSecond && first && (first.front !== front || (first.control !== control && hasLeft(first)))) {
      first = { ...first, time }; // a third tap may follow
      click.stopPropagation();
      click.preventDefault();
      return;
    }
    first = { time, x, y, front, control, label: target.closest('label') };
  };
}

/** Whether the pressed control is no longer where it was pressed. */
function hasLeft({ control, x, y }: Tap): boolean {
  if (!control) return false;
  const { left, right, top, bottom } = control.getBoundingClientRect();
  return x < left || x > right || y < top || y > bottom;
}
