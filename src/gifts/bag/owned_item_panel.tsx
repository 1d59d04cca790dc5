/*
 * Shows the bag as a row of tabs above a grid of tiles. The chosen tab and the loaded pages live
 * in the list, the selected item in the panel controller, and both parts read them from there.
 * Scrolling near the end asks for the next page, while a tap on a tile selects it and brings it
 * into view. Until something has loaded, or when an empty bag fails to refresh, a loading view
 * with a retry takes the grid's place.
 */
import { useRef } from 'preact/hooks';
import { CurrentUserStore } from '#account/current_user_store.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { NtpTimeService } from '#net/ntp_time_service.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LoadingView } from '#ui_kit/feedback/loading_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { scrollBehavior } from '#ui_kit/frame/reduced_motion.ts';
import { cappedScreenWidth } from '#ui_kit/frame/screen_metrics.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { useListEnds } from '#ui_kit/lists/use_list_ends.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import type { GiftPanelController } from '../panel/gift_panel_controller.ts';
import { filterOwnedItems, type OwnedItemList, OwnedItemTab, unitOf } from './owned_item_list.ts';
import './owned_item_panel.css';
import { scrollToShow } from '../panel/scroll_to_show.ts';
import { TimeLeftBadge } from '../panel/time_left_badge.tsx';
import { texts } from '../texts.ts';

interface OwnedItemPanelProps {
  panel: GiftPanelController;
  list: OwnedItemList;
}

/** The tab of owned items, which can be given away or used. */
export function OwnedItemPanel({ panel, list }: OwnedItemPanelProps) {
  // The tab is kept in the list, not in this component, so an earlier choice would otherwise still
  // be set when the bag is shown again.
  useController(() => ({
    start() {
      list.selectedTab.value = OwnedItemTab.all;
    },
  }));
  return (
    <div class="owned-items">
      <Tabs panel={panel} list={list} />
      <Items panel={panel} list={list} />
    </div>
  );
}

function Tabs({ panel, list }: OwnedItemPanelProps) {
  return (
    <div class="tabs" role="tablist">
      {OwnedItemTab.members.map((tab) => (
        <Pressable
          key={tab.name}
          role="tab"
          class="tab"
          selected={tab === list.selectedTab.value}
          onPress={({ button }) => {
            list.selectedTab.value = tab;
            // The selected item may not be part of the new tab.
            panel.clearSelection();
            // Moves a partly hidden tab into view; one that is fully visible stays where it is.
            button.scrollIntoView({
              inline: 'nearest',
              block: 'nearest',
              behavior: scrollBehavior(),
            });
          }}
        >
          {tab.label}
        </Pressable>
      ))}
    </div>
  );
}

/**
 * Pixels left below the visible part at which the next page is requested.
 */
const LOAD_DISTANCE = 200;
const MAX_TILE_WIDTH = 90;
/** The space between tiles and at the edges. */
const GAP = 15;
const around = { above: 90, below: 65, fadeAbove: 0 }; // the tabs lie under the panel's upper fade

function Items({ panel, list }: OwnedItemPanelProps) {
  const ends = useListEnds(list.pages, { refreshDistance: 100, refreshFirst: true });
  const layer = useLayer();
  const openLink = useOpenLink();
  const { profile } = useHolder(CurrentUserStore);
  const time = useHolder(NtpTimeService);
  const scroller = useRef<HTMLDivElement>(null);
  const { items, loaded, error } = list.pages.state.value;
  const loading = ends.morePhase.value === 'loading';
  const selection = panel.selection.value;
  // Rounds up, so tiles get narrower rather than wider. A width of 390 gives 360 / 105 = 3.4, so 4
  // columns of about 79 px.
  const columns = Math.ceil((cappedScreenWidth() - 2 * GAP) / (MAX_TILE_WIDTH + GAP));

  // With a height of 1000, scrolled to 350 in a 500 px view, 150 px are left, which is below 200
  // and asks for more.
  const nearEnd = () => {
    const { scrollHeight, scrollTop, clientHeight } = scroller.current!;
    if (scrollHeight - scrollTop - clientHeight < LOAD_DISTANCE) ends.nearEnd();
  };
  // An error with items present does not hide them. This return has to stay below the hooks, which
  // must run in the same order on each render.
  if (!loaded || (items.length === 0 && error !== undefined)) {
    return (
      <LoadingView loading={error === undefined} message={failureText(error)} onRetry={() => ends.load()} />
    );
  }
  // Without a shop link in the profile the press does nothing and the panel stays open.
  const openShop = () => {
    const link = profile.peek()?.shopUrl;
    if (!link) return;
    layer.close();
    openLink(link);
  };
  // Touch and wheel clear the selection, but plain scroll events must not: showing a tapped tile
  // scrolls too and would undo its selection. The tab filter sees loaded items only, so a tab may
  // look sparse until further pages arrive; the shop tile is there in every tab.
  return (
    <div
      ref={scroller}
      class="items"
      style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
      onScroll={nearEnd}
      onTouchMove={() => panel.clearSelection()}
      onWheel={() => panel.clearSelection()}
    >
      {filterOwnedItems(items, list.selectedTab.value).map((item) => (
        <OwnedItemTile
          key={item.id}
          item={item}
          selected={selection?.kind === 'owned' && selection.item.id === item.id}
          now={time.currentServerTime()}
          onTap={(tile) => {
            panel.selectOwnedItem(item);
            // Needs the tile's element, which is why the tap handler passes it along.
            scrollToShow(scroller.current!, tile, around);
          }}
        />
      ))}
      <Pressable class="item" onPress={openShop}>
        <Icon name="plus" size={42} />
        <span class="name">{texts.shop}</span>
      </Pressable>
      {list.pages.hasMore && (
        <Pressable class="item more" onPress={() => void ends.loadMore()} disabled={loading}>
          {loading ? <Spinner size={20} stroke={2} /> : texts.loadMore}
        </Pressable>
      )}
    </div>
  );
}

interface OwnedItemTileProps {
  item: OwnedItem;
  selected: boolean;
  /**
   * The server's time, so the time left does not hang on the device's clock.
   */
  now: number;
  onTap: (tile: HTMLElement) => void;
}

/**
 * Items without an expiry date get no time badge.
 */
function OwnedItemTile({ item, selected, now, onTap }: OwnedItemTileProps) {
  return (
    <Pressable
      class={selected ? 'item selected' : 'item'}
      pressed={selected}
      onPress={({ button }) => onTap(button)}
    >
      <RemoteImage src={item.imageUrl} width={40} height={40} fit="contain" />
      <span class="name">{item.name}</span>
      <span class="count">
        {texts.owned} {item.count} {unitOf(item)}
      </span>
      {item.expiresAt && (
        <span class="time">
          <TimeLeftBadge until={item.expiresAt} now={now} />
        </span>
      )}
    </Pressable>
  );
}
