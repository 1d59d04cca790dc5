import { afterFrame } from '#core/after_frame.ts';

/** The action of the last press, until it has run. */
let waiting: (() => void) | undefined;

/**
 * Runs the action of a press after the next frame, so that the screen shows the press first. Actions keep their
 * order: the next press runs a pending one before its own.
 */
export function runAfterPress(action: () => void): void {
  finishPress();
  waiting = action;
  afterFrame(() => waiting === action && finishPress());
  for (const next of ['pointerdown', 'keydown', 'popstate']) {
    addEventListener(next, finishPress, { capture: true, once: true });
  }
}

/** Runs the pending action of the last press at once. */
export function finishPress(): void {
  const action = waiting;
  waiting = undefined;
  action?.();
}
