/*
 * Lists the open rooms as cards in two columns and opens a room when its card is pressed. The list
 * state comes from the surrounding holder scope, and RefreshList turns its entries into cards. A
 * press starts a tracked visit and hands its key to the room's page along with the entry, so both
 * sides can refer to the same visit.
 */
import { RemovableListState } from '#account/removable_list_state.ts';
import { fillText } from '#core/text_table.ts';
import { formatLargeCount } from '#core/time_formats.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import { RouteName, roomEntryKey, roomIdKey, roomOpenModeKey, visitKeyKey } from '#data/route_name.ts';
import { RoomOpenMode } from '#live_room/room_open_mode.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { useNavigation } from '#ui_kit/layers/navigation.ts';
import { Row } from '#ui_kit/layout.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RefreshList } from '#ui_kit/refresh_list.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { Text } from '#ui_kit/text.tsx';
import { colors } from '#ui_kit/theme.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import './live_rooms_page.css';
import { texts } from './texts.ts';

/** The rooms that are open now. */
export function LiveRoomsPage() {
  const rooms = useHolder(RemovableListState);
  return (
    <div class="live-rooms-page">
      <RefreshList list={rooms} columns={2} gap={10} margin={10} keyOf={idOf} renderItem={renderRoom} />
    </div>
  );
}

/**
 * Both functions stand outside the component, so the list receives the same ones at every render.
 */
const idOf = ({ id }: FeedEntry) => id;
const renderRoom = (room: FeedEntry, at: number) => <RoomCard room={room} at={at} />;

function RoomCard({ room, at }: { room: FeedEntry; at: number }) {
  const navigation = useNavigation();
  // The title falls back to the host's name and the cover to the host's avatar, but only for null
  // or undefined; an empty string is kept. A room without a title therefore shows the host's name
  // twice. An audience of 0 is still shown, while null hides the count.
  const { id, host, title, coverUrl, category, audienceCount } = room;
  const telemetry = useHolder(Telemetry);
  const open = () => {
    // The same mode supplies the source in the report and goes to the room's page, so the two
    // agree on where the visit came from.
    const mode = RoomOpenMode.list;
    const fields = { contentKind: 'live', contentId: id, source: mode.source, position: at } as const;
    // The visit has to exist before the navigation, which passes on its key.
    const visit = telemetry.openTrackRun('visit', { fields });
    visit.reportStep('open');
    void navigation.push(RouteName.liveRoom, {
      [roomIdKey]: id,
      [roomEntryKey]: room,
      [roomOpenModeKey]: mode,
      [visitKeyKey]: visit.key,
    });
  };
  return (
    <Pressable class="live-room-card" onPress={open}>
      <RemoteImage src={coverUrl ?? host.avatarUrl} ratio={0.75} fit="cover" />
      {category && <span class="category">{category}</span>}
      <div class="words">
        <Text size={14} weight={600} lines={1}>
          {title ?? host.displayName}
        </Text>
        <Row gap={8} justify="between">
          <Text size={12} color={colors.greyText} lines={1}>
            {host.displayName}
          </Text>
          {audienceCount !== null && (
            <Text size={12} color={colors.greyText} style={{ flex: 'none' }}>
              {fillText(texts.audience, { count: formatLargeCount(audienceCount) })}
            </Text>
          )}
        </Row>
      </div>
    </Pressable>
  );
}
