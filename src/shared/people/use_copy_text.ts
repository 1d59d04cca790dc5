import { Platform } from '#platform/platform.ts';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { texts } from '../texts.ts';

/** Returns a function that copies a text and confirms it with a toast. */
export function useCopyText(): (text: string) => void {
  const { clipboard } = useHolder(Platform);
  const layers = useLayers();
  const run = useRunAction();
  return (text) =>
    void run(
      () => clipboard.write(text),
      () => layers.toast(texts.copied),
      { overlay: false },
    );
}
