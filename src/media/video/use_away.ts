import { useContext } from 'preact/hooks';
import { isOutOfSight, Platform } from '#platform/platform.ts';
import { LayerContext } from '#ui_kit/layers/use_layers.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';

/** Another page lies over the view. */
export function useCovered(): boolean {
  return useContext(LayerContext)?.covered.value ?? false;
}

/** Another page lies over the view, or the application is out of sight and the video in no small window. */
export function useAway(): boolean {
  const covered = useCovered();
  const { lifecycle, pictureInPicture } = useHolder(Platform);
  return covered || (isOutOfSight(lifecycle) && !pictureInPicture.shown.value);
}
