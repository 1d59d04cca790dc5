/*
 * Gives the player a place to show its videos. While mounted, it lends a screen that makes a fresh
 * canvas and worker surface for each video; on unmount it takes the screen back, and videos
 * requested later wait for the next one.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { fitCanvas } from '#ui_kit/animation/animation_movie_view.tsx';
import { AnimationWorker } from '#ui_kit/animation/animation_worker.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import './native_vap_view.css';
import type { VapPlayer } from './vap_player.ts';

/** Shows the videos of a player. */
export function NativeVapView({ player }: { player: VapPlayer }) {
  const worker = useHolder(AnimationWorker);
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    player.show({
      open(width, height) {
        const canvas = document.createElement('canvas');
        place.current?.replaceChildren(canvas);
        fitCanvas(canvas, { width, height });
        const surface = worker.openSurface(canvas);
        // The player releases only the surface, so the canvas has to go with it.
        const release = () => {
          surface.release();
          canvas.remove();
        };
        return { ...surface, release };
      },
    });
    return () => player.show(null);
  }, [player]);
  return <div ref={place} class="vap-view" aria-hidden="true" />;
}
