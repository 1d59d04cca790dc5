import { useContext } from 'preact/hooks';
import { isOutOfSight, Platform } from '#platform/platform.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { LayerContext } from '#ui_kit/layers/use_layers.ts';

/** Whether another page covers the view. */
export function useCovered(): boolean {
  return useContext(LayerContext)?.covered.value ?? false;
}

/** Whether another page covers the view, or the application is hidden and its video is in no small window. */
export function useOutOfSight(): boolean {
  const covered = useCovered();
  const { lifecycle, pictureInPicture } = useHolder(Platform);
  return covered || (isOutOfSight(lifecycle) && !pictureInPicture.shown.value);
}
