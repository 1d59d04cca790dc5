import { useState } from 'preact/hooks';
import { RoomMode } from '#data/rooms/room_lists.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Carousel } from '#ui_kit/pager/carousel.tsx';
import { RankingCard } from '../boxes/ranking_card.tsx';
import { RoomTimedOfferCard } from '../boxes/room_timed_offer_card.tsx';
import { RoomActivities } from '../state/room_activities.ts';
import { ProgressItemCard } from './progress_item_card.tsx';
import './room_promo_carousel.css';

const TURN_MS = 10_000;

/** A carousel of the room's activities. One that has just begun comes to the front. */
export function RoomPromoCarousel() {
  const { modes, selection } = useHolder(RoomActivities);
  const [call, callFor] = useState<{ item: RoomMode }>();
  useEvents(selection, (at) => callFor({ item: modes.peek()[at] as RoomMode }));
  if (modes.value.length === 0) return null;
  return (
    <div class="promo-carousel">
      <Carousel
        items={modes.value}
        renderItem={renderCard}
        keyOf={(mode) => mode}
        everyMs={TURN_MS}
        call={call}
      />
    </div>
  );
}

function renderCard(mode: RoomMode) {
  if (mode === RoomMode.tasks) return <ProgressItemCard />;
  return mode === RoomMode.boxes ? <RoomTimedOfferCard /> : <RankingCard />;
}
