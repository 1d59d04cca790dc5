import { afterFrame } from '#core/after_frame.ts';

/** What the last press does, until it is done. */
let waiting: (() => void) | undefined;

/**
 * Runs what a press does after the next frame: the screen shows the press first, then the work begins. What the
 * person does next never comes before it.
 */
export function answerFirst(action: () => void): void {
  finishPress();
  waiting = action;
  afterFrame(() => waiting === action && finishPress());
  for (const next of ['pointerdown', 'keydown', 'popstate']) {
    addEventListener(next, finishPress, { capture: true, once: true });
  }
}

/** Does at once what the last press has still to do. */
export function finishPress(): void {
  const action = waiting;
  waiting = undefined;
  action?.();
}
