import { GiftAnimationView } from '#gifts/animation/gift_animation_view.tsx';
import { GiftComboLanes } from '#gifts/animation/gift_combo_lanes.tsx';
import { GiftEffects } from '#gifts/animation/gift_effects.ts';
import { isOutOfSight, Platform } from '#platform/platform.ts';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import './room_gift_effects.css';
import { RoomStateHolder } from '../state/room_state_holder.ts';

/** Banners of gifts that the room receives, with combo counts. */
export function RoomGiftEffects() {
  const openProfile = useOpenProfile();
  const { worker } = useHolder(RoomStateHolder);
  const effects = useHolder(GiftEffects);
  const { lifecycle } = useHolder(Platform);
  const { covered } = useLayer();
  useEvents(worker.updates, ({ gifts = [], late }) => {
    // Missed gifts of others are not shown later: that could take minutes.
    const missed = late || covered.peek() || isOutOfSight(lifecycle);
    const shown = missed ? gifts.filter((gift) => effects.isOwn(gift)) : gifts;
    for (const gift of [...shown].reverse()) void effects.showGift(gift); // updates have the newest gift first
  });
  return <GiftComboLanes combos={effects.combos} onUserTap={openProfile} />;
}

/**
 * Full-screen gift animations, below the room's sheets. Only the person's own gift plays above the open gift
 * panel. Lets touches through.
 */
export function RoomGiftAnimation() {
  const { queue, showsOwn } = useHolder(GiftEffects);
  return (
    <div class={showsOwn.value ? 'room-gift-animation own' : 'room-gift-animation'}>
      <GiftAnimationView queue={queue} />
    </div>
  );
}
