import { AppSessionNotifier } from '#account/app_session.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { GiftAnimationView } from '#gifts/animation/gift_animation_view.tsx';
import { GiftComboLanes } from '#gifts/animation/gift_combo_lanes.tsx';
import { GiftEffects } from '#gifts/animation/gift_effects.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useEvents } from '#ui_kit/use_events.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import './room_gift_effects.css';
import { RoomStateHolder } from './room_state_holder.ts';

/** The gifts that the room is given, over everything else of it. Touches go through. */
export function RoomGiftEffects({ onUserTap }: { onUserTap?: (user: UserProfile) => void }) {
  const { worker } = useHolder(RoomStateHolder);
  const { userId } = useHolder(AppSessionNotifier);
  const catalogue = useHolder(MaterialCatalogStore);
  const effects = useController(() => new GiftEffects(catalogue, userId));
  useEvents(worker.updates, ({ gifts = [] }) => {
    for (const gift of [...gifts].reverse()) void effects.showGift(gift); // the newest comes first
  });
  return (
    <div class="room-gift-effects">
      <GiftAnimationView queue={effects.queue} />
      <GiftComboLanes combos={effects.combos} onUserTap={onUserTap} />
    </div>
  );
}
