/*
 * Fills the drawer at the right edge of a room with a notice button and one pressable icon for
 * each tool entry in the room's detail. It keeps no state of its own: what it shows comes from the
 * holders of the surrounding scope. The right-hand `pushedAway` signal goes to the drawer as a
 * signal, while its current value is one of the two reasons to hide the button.
 */
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { CallRequestController } from '../call_offer/call_request_controller.ts';
import { NoticeEdgeButton } from '../call_offer/notice_edge_button.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { EdgeDrawer } from './edge_drawer.tsx';
import './room_tool_drawer.css';
import { texts } from '../texts.ts';
import { RoomSideState } from './room_side_state.ts';

interface RoomToolDrawerProps {
  /** Hidden while a keyboard or a game is open. */
  away: boolean;
}

/** A drawer at the right edge: the call button, and below it the room's own links. */
export function RoomToolDrawer({ away }: RoomToolDrawerProps) {
  const openLink = useOpenLink();
  const { detail, ended } = useHolder(RoomStateHolder);
  const { busy } = useHolder(CallRequestController);
  const pushedAway = useHolder(RoomSideState).pushedAway.right;
  // An ended room, or one whose detail is still null, gives an empty array, so the map below needs
  // no check.
  const entries = (!ended.value && detail.value?.toolEntries) || [];
  return (
    <EdgeDrawer side="right" pushedAway={pushedAway} needed={busy.value}>
      <NoticeEdgeButton away={away || pushedAway.value} />
      <div class="room-tools-list">
        {entries.map(({ entryId, iconUrl, link }) => (
          <Pressable key={entryId} label={texts.offers} onPress={() => openLink(link)}>
            <RemoteImage src={iconUrl} width={36} height={36} fit="contain" instead="" />
          </Pressable>
        ))}
      </div>
    </EdgeDrawer>
  );
}
