import { failureText } from '#ui_kit/feedback/run_action.ts';
import type { Layer } from '#ui_kit/layers/layer_stack.ts';

/**
 * Shows the error of a failed gift as a toast if the gift's sheet has been closed. An open sheet shows its
 * errors itself.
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
