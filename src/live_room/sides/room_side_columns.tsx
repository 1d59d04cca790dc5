import { useRef } from 'preact/hooks';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { TimedBoxButton } from '../boxes/timed_box.tsx';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { useMeasuredHeight } from '../page/use_measured_height.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import './room_side_columns.css';
import { RoomPromoCarousel } from './room_promo_carousel.tsx';
import { RoomToolDrawer } from './room_tool_drawer.tsx';

interface SideProps {
  /** Hidden while a keyboard or a game is open. */
  away: boolean;
}

/** Links at the right edge of a room, from the header down. */
export function RoomLinks({ away }: SideProps) {
  const ended = useHolder(RoomStateHolder).ended.value;
  const links = useRef<HTMLDivElement>(null);
  useMeasuredHeight(links, useHolder(RoomPanelModel).links);
  return (
    <div ref={links} class={away ? 'side-column links away' : 'side-column links'} inert={away}>
      <RoomToolDrawer away={away} />
      {!ended && <TimedBoxButton />}
    </div>
  );
}

/** A carousel of cards beside the chat. */
export function RoomCards({ away }: SideProps) {
  return (
    <div class={away ? 'side-column cards away' : 'side-column cards'} inert={away}>
      <RoomPromoCarousel />
    </div>
  );
}
