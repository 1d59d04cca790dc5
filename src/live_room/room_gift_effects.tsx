import type { UserProfile } from '#data/user_profile.ts';
import { GiftAnimationView } from '#gifts/animation/gift_animation_view.tsx';
import { GiftComboLanes } from '#gifts/animation/gift_combo_lanes.tsx';
import { GiftEffects } from '#gifts/animation/gift_effects.ts';
import { useEvents } from '#ui_kit/use_events.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import './room_gift_effects.css';
import { RoomStateHolder } from './room_state_holder.ts';

/** Who gives the room what. */
export function RoomGiftEffects({ onUserTap }: { onUserTap?: (user: UserProfile) => void }) {
  const { worker } = useHolder(RoomStateHolder);
  const effects = useHolder(GiftEffects);
  useEvents(worker.updates, ({ gifts = [] }) => {
    for (const gift of [...gifts].reverse()) void effects.showGift(gift); // the newest comes first
  });
  return (
    <div class="room-gift-effects">
      <GiftComboLanes combos={effects.combos} onUserTap={onUserTap} />
    </div>
  );
}

/**
 * What is given, and what plays as people come. It lies over the room's sheets too: whoever gives has one open,
 * and wants to see it. Touches go through.
 */
export function RoomGiftAnimation() {
  const { queue } = useHolder(GiftEffects);
  return <GiftAnimationView queue={queue} />;
}
