import type { Layer } from '#ui_kit/layers/layer.ts';
import { failureText } from '#ui_kit/run_action.ts';

/** A sheet tells by itself what was refused. Once it is closed the room does, as long as the person is there. */
export async function tellIfClosed(sheet: Layer, giving: Promise<void>): Promise<void> {
  try {
    await giving;
  } catch (error) {
    const { open, stack } = sheet;
    if (!open && stack.top) stack.toast(failureText(error));
    throw error;
  }
}
