import { EffectKind } from '#data/media_ref.ts';
import { AnimationMovieView } from '#ui_kit/animation/animation_movie_view.tsx';
import { MaterialStore } from '#ui_kit/animation/material_store.ts';
import { NativeVapView } from '#ui_kit/animation/native_vap_view.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { DisplaySlotPlayer } from './display_slot_player.ts';
import type { DisplaySlotQueue } from './display_slot_queue.ts';
import './gift_animation_view.css';

/** Plays the effects of a queue above the surrounding view. Lets touches through. */
export function GiftAnimationView({ queue }: { queue: DisplaySlotQueue }) {
  const materials = useHolder(MaterialStore);
  const player = useController(() => new DisplaySlotPlayer(queue, materials), [queue]);
  return (
    <div class="gift-animation" aria-hidden="true">
      <Effect queue={queue} player={player} />
    </div>
  );
}

function Effect({ queue, player }: { queue: DisplaySlotQueue; player: DisplaySlotPlayer }) {
  const effect = queue.current.value?.effect;
  switch (effect?.kind) {
    case EffectKind.picture:
    case EffectKind.lowPicture: {
      const look = effect.kind === EffectKind.lowPicture ? 'still low' : 'still';
      return (
        <div class={look}>
          <RemoteImage src={effect.media.address} height="100%" fit="contain" instead="" eager />
        </div>
      );
    }
    case EffectKind.movie:
      return <AnimationMovieView controller={player.movies} fit="cover" />;
    case EffectKind.video:
      return <NativeVapView player={player.videos} />;
    default:
      return null;
  }
}
