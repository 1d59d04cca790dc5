/*
 * Draws the current effect of a queue, while a `DisplaySlotPlayer` decides how long it lasts. Both
 * read the same `queue.current`: the player starts the timing or playback, and the view is picked
 * here by the kind of effect. Movies and videos are drawn by views bound to the player's
 * controllers, pictures directly from their address.
 */
import { EffectKind } from '#data/media_ref.ts';
import { MaterialStore } from '#shared/catalogue/material_store.ts';
import { NativeVapView } from '#shared/catalogue/native_vap_view.tsx';
import { AnimationMovieView } from '#ui_kit/animation/animation_movie_view.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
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
  // There is no entry when the queue has run out, which leads to the `default` branch and draws
  // nothing.
  const effect = queue.current.value?.effect;
  switch (effect?.kind) {
    case EffectKind.picture:
    case EffectKind.lowPicture: {
      // The kinds differ here only in the extra `low` class. Their time is set by the player: 1500
      // ms for `picture`, `displayMs` for `lowPicture`.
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
