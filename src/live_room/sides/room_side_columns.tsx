import { useRef } from 'preact/hooks';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { TimedBoxButton } from '../boxes/timed_box.tsx';
import { useHasCallButton } from '../call_offer/notice_edge_button.tsx';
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
  const since = useSince(useHasCallButton()); // it moves the links below it
  const look = away ? 'side-column links away' : 'side-column links';
  return (
    <div ref={links} class={look} inert={away} data-since={since}>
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
