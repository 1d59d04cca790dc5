/*
 * Draws the feed as a grid in which the first room is a live tile and the others are cover cards.
 * The screen's size gives the column width and the extra height of the first tile, and
 * `renderTile` moves the other tiles to make room for it. A press opens the room and a long press
 * shows its actions, both with the tile's position in the list. Banners stand above the rooms, and
 * a button to call somebody lies beside the list.
 */
import { effect } from '@preact/signals-core';
import { useCallback, useLayoutEffect, useRef } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { RouteName } from '#data/route_name.ts';
import { RoomOpenMode } from '#live_room/page/room_open_mode.ts';
import { Gateway } from '#net/gateway.ts';
import { requestSomebodyToCall } from '#realtime/calls/call_entry.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { ItemCoverCard } from '#shared/rooms/room_cards.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { EmptyStateView } from '#ui_kit/feedback/empty_state_view.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { gridColumnsForWidth, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { usePauseOutOfSight } from '#ui_kit/frame/use_pause_out_of_sight.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { ListSource } from '#ui_kit/lists/list_ends.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { loadAhead } from '#ui_kit/pictures/remote_image.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { BannerStripView } from './banner_strip_view.tsx';
import './feed_grid_page.css';
import { LiveTile } from './live_tile.tsx';
import { texts } from './texts.ts';
import { useFeedList } from './use_feed_list.ts';
import { useOpenRoom } from './use_open_room.ts';
import { usePostActions } from './use_post_actions.tsx';

const GAP = 10;
/**
 * Width divided by height: a tile 180 px wide is about 291 px high.
 */
const TILE_RATIO = 0.618;

/** The feed as a grid of tiles. The height of the first tile depends on the screen's shape. */
export function FeedGridPage() {
  const list = useFeedList();
  const openRoom = useOpenRoom(RoomOpenMode.grid);
  const showActions = usePostActions((...opened) => void openRoom(...opened));
  // `renderTile` reads the functions from here at the time of a press. It can then stay the same
  // function between renders, and the tiles still call the newest ones.
  const actions = useRef({ openRoom, showActions });
  actions.current = { openRoom, showActions };

  const { width, height } = screenMetrics.value;
  const columns = gridColumnsForWidth();
  // Enough for two rows: four covers with two columns.
  useFirstCovers(list, 2 * columns);
  // There is a gap between columns and one at either edge, hence one more gap than columns. A
  // width of 390 with two columns leaves (390 - 30) / 2 = 180 for each.
  const column = (width - GAP * (columns + 1)) / columns;
  // On a narrow screen the first tile takes the screen's own shape: 390 by 844 gives 0.462. From a
  // ratio of 0.618 upwards it is like the other tiles.
  const firstRatio = Math.min(width / height, TILE_RATIO);
  // How much taller the first tile is than the others. In the same example it is 389.5 - 291.3,
  // about 98 px; it is 0 when the ratios are equal.
  const pushed = column / firstRatio - column / TILE_RATIO;
  const renderTile = useCallback(
    (room: FeedEntry, at: number) => {
      const press = {
        room,
        onPress: () => void actions.current.openRoom(room, at),
        onLongPress: () => void actions.current.showActions(room, at),
      };
      // A tile goes to the shortest column. If the first tile is taller, its column is last in each row.
      const place = (at < columns || pushed === 0 ? at : at + 1) % columns;
      // With two columns and a taller first tile, tile 2 goes to the second column and tile 3 to
      // the first. Tiles under the first one start lower by the height it has in excess.
      const below = at >= columns && place === 0 ? pushed : 0;
      return (
        <div class="feed-tile" style={{ aspectRatio: TILE_RATIO, gridArea: `1 / ${place + 1}` }}>
          <div class="place" style={{ top: below }}>
            {at === 0 ? (
              <LiveTile {...press} ratio={firstRatio} />
            ) : (
              <ItemCoverCard {...press} ratio={TILE_RATIO} />
            )}
          </div>
        </div>
      );
    },
    [columns, pushed, firstRatio],
  );
  // The footer's padding leaves room for the first column, whose tiles reach `pushed` below their
  // rows.
  return (
    <div class="feed-grid">
      <RefreshList
        list={list}
        columns={columns}
        gap={GAP}
        margin={GAP}
        keyOf={idOf}
        renderItem={renderTile}
        refreshFirst={false}
        header={<Banners list={list} />}
        footer={<div style={{ paddingTop: pushed }}>{kitTexts.noMore}</div>}
        empty={<EmptyStateView message={texts.nobodyLive} action={list.refresh} />}
      />
      <CallSomebody />
    </div>
  );
}

/** Loads the covers of the first rooms while their tiles are being drawn. */
function useFirstCovers({ state }: ListSource<FeedEntry>, count: number): void {
  // The layout effect starts before the browser paints. The inner effect runs again when the
  // list's state changes, and the function it returns ends it on unmount or when the count
  // changes.
  useLayoutEffect(
    () =>
      effect(() => {
        for (const { coverUrl } of state.value.items.slice(0, count)) loadAhead(coverUrl);
      }),
    [state, count],
  );
}

/** Above the error message of the rooms, banners that are still loading show no placeholder. */
function Banners({ list }: { list: ListSource<FeedEntry> }) {
  // An error matters only while no rooms are loaded; with rooms in the list, the banners keep
  // their placeholder.
  const { items, error } = list.state.value;
  return <BannerStripView compact late={error !== undefined && items.length === 0} />;
}

/** Opens the list of people who take calls, if calls are offered to the person. */
function CallSomebody() {
  const { profile } = useHolder(CurrentUserStore);
  const gateway = useHolder(Gateway);
  const navigation = useNavigation();
  const run = useRunAction();
  // Also hides the button until the profile is known. It comes after the hooks, which must run in
  // the same order in each render.
  if (!profile.value?.callsOffered) return null;
  // The call page opens only with a person that the request has found, and gets the whole entry
  // along with its id.
  const find = () =>
    run(
      () => requestSomebodyToCall(gateway),
      (entry) => void navigation.push(RouteName.callRequest, { calleeId: entry.id, entry }),
      { opens: true },
    );
  return (
    <Pressable class="call-somebody" label={texts.callSomebody} onPress={() => void find()}>
      <RingingPhone />
      <span class="words">{texts.random}</span>
    </Pressable>
  );
}

function RingingPhone() {
  const phone = usePauseOutOfSight<HTMLSpanElement>();
  return (
    <span ref={phone} class="phone">
      <Icon name="phone" size={22} filled />
    </span>
  );
}

const idOf = ({ id }: FeedEntry) => id;
