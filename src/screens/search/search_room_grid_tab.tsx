/*
 * Shows the rooms found by a search as a grid of square covers. RefreshList draws from state.rooms
 * and calls renderRoom for each entry; a tap is reported with the room's index and then opens the
 * live room. What a cover shows depends on the entry's kind and on whether its audience is known.
 */
import { useMemo } from 'preact/hooks';
import { formatLargeCount } from '#core/time_formats.ts';
import { type FeedEntry, FeedEntryKind } from '#data/rooms/feed_entry.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LevelBars } from '#ui_kit/feedback/level_bars.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { nothingFound } from './nothing_found.tsx';
import { SearchTab } from './search_reply.ts';
import './search_room_grid_tab.css';
import type { SearchState } from './search_state.ts';
import { texts } from './texts.ts';

/**
 * Used between the cells, at the margin and as the height of the header strip, so the three stay
 * equal.
 */
const GAP = 15;

export function SearchRoomGridTab({ state }: { state: SearchState }) {
  const navigation = useNavigation();
  // Keeps one render function until state or navigation changes, so another render of the tab does
  // not hand RefreshList a new one.
  const renderRoom = useMemo(() => {
    const open = (room: FeedEntry, at: number) => {
      state.reportSearchResultTap(SearchTab.rooms, room.id, at);
      // The entry travels with the id, so the room's route receives what the list already knows
      // about it.
      void navigation.push(RouteName.liveRoom, { roomId: room.id, entry: room });
    };
    return (room: FeedEntry, at: number) => <FoundRoom room={room} onPress={() => open(room, at)} />;
  }, [state, navigation]);
  // The limit itself still counts as narrow: a width of 520 gives two columns, 521 gives four.
  return (
    <RefreshList
      list={state.rooms}
      columns={screenMetrics.value.width > 520 ? 4 : 2}
      gap={GAP}
      margin={GAP}
      keyOf={({ id }) => id}
      renderItem={renderRoom}
      header={<div style={{ height: GAP }} />}
      empty={nothingFound}
    />
  );
}

/**
 * The voice kind gets a written label, and any other kind gets the moving bars. The audience is
 * tested against null rather than for truth, so a count of 0 still shows the icon and the number.
 */
function FoundRoom({ room, onPress }: { room: FeedEntry; onPress: () => void }) {
  const { host, title, coverUrl, audienceCount, kind } = room;
  return (
    <Pressable class="found-room" onPress={onPress}>
      <div class="cover">
        <RemoteImage src={coverUrl} ratio={1} fit="cover" />
        {kind === FeedEntryKind.voice ? <span class="voice">{texts.voice}</span> : <OnAir />}
        <div class="host">
          <Text as="span" size="compact" weight={500} lines={1} grow={1}>
            {host.displayName}
          </Text>
          {audienceCount !== null && (
            <>
              <Icon name="people" size={15} />
              {formatLargeCount(audienceCount)}
            </>
          )}
        </div>
      </div>
      <div class="title">
        <Text as="span" size="compact" weight={500} lines={2} lineHeight={1.35}>
          {title}
        </Text>
      </div>
    </Pressable>
  );
}

/**
 * The bars contain no text, so the role and label give assistive technology a name to read.
 */
function OnAir() {
  return (
    <span class="on-air" role="img" aria-label={texts.video}>
      <LevelBars width={15} height={12} stroke={3} />
    </span>
  );
}
