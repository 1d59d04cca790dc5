import { failureText } from '#ui_kit/feedback/run_action.ts';
import type { Layer } from '#ui_kit/layers/layer_stack.ts';

/**
 * Shows the error of a refused gift when its sheet, which would show it, has been closed: then as a toast in
 * the room or chat below, if that is still open.
 */
export async function toastIfClosed(sheet: Layer, giving: Promise<void>): Promise<void> {
  try {
    await giving;
  } catch (error) {
    const { open, stack } = sheet;
    if (!open && stack.top) stack.toast(failureText(error));
    throw error;
  }
}
