import { DOUBLE_TAP_MS } from '../feedback/run_action.ts';
import type { Layer, LayerStack } from './layer_stack.ts';

/** Taps within this distance, in pixels, are at the same place: a finger never hits the same point twice. */
const SAME_PLACE = 40;
/** On a slow line people tap again about every half a second. */
export const IMPATIENT_MS = 1000;

interface Tap {
  readonly time: number;
  readonly x: number;
  readonly y: number;
  readonly front: Layer | undefined;
  readonly control: Element | null;
  readonly label: HTMLLabelElement | null;
}

/**
 * Returns a listener for captured clicks, and for the end of touches, that ignores taps meant for what lay at the same
 * place before. Such a tap follows another one, after which a layer has opened or closed, or something else has come under
 * the finger:
 *
 * - the second tap of a double tap
 * - on a button that `commits`, each further tap in quick succession, unless the first one was on this button, too
 */
export function ignoreSecondTaps({ layers }: Pick<LayerStack, 'layers'>): (click: MouseEvent) => void {
  let first: Tap | undefined;
  return (click) => {
    const { timeStamp: time, clientX: x, clientY: y } = click;
    const front = layers.peek().at(-1);
    const target = click.target as Element;
    const control = controlOf(target);
    if (click.type === 'pointerup') {
      // A button that waits for an answer is disabled, and gets no click. Once it is ready it counts as another one.
      if (control?.matches(':disabled')) first = { time, x, y, front, control: null, label: null };
      return;
    }
    if (click.detail === 0) return; // from the keyboard
    if (control && control === first?.label?.control) return; // a tap on a label also clicks its control
    const commits = control?.hasAttribute('data-commits');
    const again = control === first?.control;
    const follows =
      first &&
      time - first.time < (commits ? IMPATIENT_MS : DOUBLE_TAP_MS) &&
      Math.hypot(x - first.x, y - first.y) < SAME_PLACE;
    const counts = commits && again;
    if (first && follows && !counts && (first.front !== front || (!again && isReplaced(first)))) {
      first = { ...first, time }; // another tap may follow
      click.stopPropagation();
      click.preventDefault();
      return;
    }
    first = { time, x, y, front, control, label: target.closest('label') };
  };
}

const controlOf = (element: Element | null) => element?.closest('button, a') ?? null;

/** Whether something else lies where the tap was. */
const isReplaced = ({ control, x, y }: Tap) => controlOf(document.elementFromPoint(x, y)) !== control;
