/*
 * Shows the results of one search as a row of tabs over a pager, with one paged list of
 * SearchState behind each page. SearchTab.members supplies the labels, the page count and the
 * choice of page, so its order is the order on screen. Opening a result first reports the tap with
 * its place in the list and then goes to the content.
 */
import type { CollectionSummary } from '#data/posts/collection_summary.ts';
import type { LabeledItem } from '#data/posts/labeled_item.ts';
import { ContentCoverCard } from '#screens/items/item_cards.tsx';
import { useOpenItem } from '#screens/items/use_open_item.ts';
import { SeriesCard, useOpenSeries } from '#screens/series/series_grid_tab.tsx';
import { TabBar } from '#ui_kit/controls/tab_bar.tsx';
import { gridColumnsForWidth } from '#ui_kit/frame/screen_metrics.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { nothingFound } from './nothing_found.tsx';
import { SearchTab } from './search_reply.ts';
import './search_results_tabs.css';
import { SearchRoomGridTab } from './search_room_grid_tab.tsx';
import type { SearchState } from './search_state.ts';
import { SearchUserListTab } from './search_user_list_tab.tsx';
import { texts } from './texts.ts';

/** The results, one tab per kind. Each kind is searched when its tab is first shown. */
export function SearchResultsTabs({ state }: { state: SearchState }) {
  // One position shared by the tab bar and the pager, which keeps the marked tab and the visible
  // page together.
  const pages = useController(() => new PagePosition());
  // Labels are looked up by member name, so each name in SearchTab also needs a text under the
  // same key.
  return (
    <div class="search-results">
      <TabBar pages={pages} tabs={SearchTab.members.map(({ name }) => texts[name])} />
      <Pager pages={pages} count={SearchTab.members.length} renderPage={(at) => resultPage(at, state)} />
    </div>
  );
}

function resultPage(at: number, state: SearchState) {
  // Members are compared by identity: position 0 gives users, 1 rooms, 2 items.
  switch (SearchTab.members[at]) {
    case SearchTab.users:
      return <SearchUserListTab state={state} />;
    case SearchTab.rooms:
      return <SearchRoomGridTab state={state} />;
    case SearchTab.items:
      return <SearchItemGridTab state={state} />;
    // Collections are the default, so a kind added to SearchTab without its own case would show
    // the collections page.
    default:
      return <SearchCollectionGridTab state={state} />;
  }
}

/**
 * Declared outside the component, so RefreshList gets the same function on each render.
 */
const itemId = ({ id }: LabeledItem) => id;

function SearchItemGridTab({ state }: { state: SearchState }) {
  const openItem = useOpenItem();
  const open = (item: LabeledItem, at: number) => {
    state.reportSearchResultTap(SearchTab.items, item.id, at);
    // The paged list goes along with the tapped item, whereas a series further down is opened by
    // itself.
    openItem(item, state.items, 'search');
  };
  // Cells are three quarters as wide as they are high, so one 120 wide is 160 high. The header is
  // an empty strip as high as the gap.
  return (
    <RefreshList
      list={state.items}
      columns={gridColumnsForWidth()}
      gap={6}
      margin={6}
      keyOf={itemId}
      header={<div style={{ height: 6 }} />}
      empty={nothingFound}
      renderItem={(item, at) => (
        <div style={{ aspectRatio: 0.75 }}>
          <ContentCoverCard item={item} onPress={() => open(item, at)} />
        </div>
      )}
    />
  );
}

function SearchCollectionGridTab({ state }: { state: SearchState }) {
  const openSeries = useOpenSeries();
  const open = (series: CollectionSummary, at: number) => {
    state.reportSearchResultTap(SearchTab.collections, series.id, at);
    openSeries(series, 'search');
  };
  // Three columns at any width, unlike the item grid, which takes its number from the screen.
  return (
    <RefreshList
      list={state.collections}
      columns={3}
      gap={5}
      margin={10}
      keyOf={({ id }) => id}
      header={<div style={{ height: 10 }} />}
      empty={nothingFound}
      renderItem={(series, at) => <SeriesCard series={series} onPress={() => open(series, at)} />}
    />
  );
}
