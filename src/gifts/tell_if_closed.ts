import type { Layer } from '#ui_kit/layers/layer.ts';
import { failureText } from '#ui_kit/run_action.ts';

/**
 * A sheet tells by itself of a gift that was refused. Once it is closed, the room or the chat that it lay over does, as
 * long as the person is there.
 */
export async function tellIfClosed(sheet: Layer, giving: Promise<void>): Promise<void> {
  try {
    await giving;
  } catch (error) {
    const { open, stack } = sheet;
    if (!open && stack.top) stack.toast(failureText(error));
    throw error;
  }
}
