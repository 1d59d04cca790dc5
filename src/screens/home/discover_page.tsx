/*
 * Puts the four discover pages behind a tab bar and a swipeable pager. Both work on the same page
 * position and follow the order of discoverTabs, so an index means the same page everywhere. The
 * page also starts loading the shared room list, which the label of the followed tab reads for its
 * live mark. While a feed layout is being chosen, the bar is hidden and the pager locked.
 */
import type { ComponentType } from 'preact';
import { useCallback, useEffect, useRef } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { afterFrame } from '#core/after_frame.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { TabBar } from '#ui_kit/controls/tab_bar.tsx';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { scrollToTop } from '#ui_kit/lists/scroll_to_top.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import './discover_page.css';
import { type DiscoverTab, DiscoverTabModel, discoverTabs } from './discover_tab_model.ts';
import { FeedLayoutSwitcher } from './feed_layout_switcher.tsx';
import { lazyTabPage, type TabPageProps } from './lazy_tab_page.tsx';
import { TabModeController } from './tab_mode_controller.ts';
import { texts } from './texts.ts';

/** The first tab: pages side by side below a tab bar, which hides while a page needs the full height. */
export function DiscoverPage() {
  const telemetry = useHolder(Telemetry);
  const modes = useHolder(TabModeController);
  const { appReady } = useHolder(StartupGate);
  // The model owns the page position, which begins at the feed, index 1. Its effect tells the mode
  // controller whether the feed is the selected page and reports the tab as shown.
  const { pages } = useController(() => new DiscoverTabModel(telemetry, modes, appReady));
  useRooms();
  // The empty dependency list keeps this function identical between renders, so Pager does not
  // receive a new renderPage each time. An index outside discoverTabs falls back to the feed.
  const renderPage = useCallback((at: number) => {
    const tab = discoverTabs[at] ?? 'feed';
    const Page = tabPages[tab];
    return <Page />;
  }, []);
  const page = useRef<HTMLDivElement>(null);
  const backToTop = () => {
    // Finds the page in sight as the one without aria-hidden. The child selectors start at this
    // element, so a pager nested inside a page is not matched; renaming these classes or changing
    // that nesting would quietly stop the scroll to top.
    const shown = page.current?.querySelector(':scope > .pager > .strip > .page:not([aria-hidden])');
    if (shown) scrollToTop(shown);
  };
  const navigation = useNavigation();
  // One flag drives both parts: the header slides away and turns inert, so its buttons cannot take
  // focus, and the pager gets the same lock.
  const locked = modes.mode.value === 'choosingLayout';
  return (
    <div ref={page} class="discover-page">
      <header class={locked ? 'discover-bar away' : 'discover-bar'} inert={locked}>
        <TabBar
          pages={pages}
          onPressAgain={backToTop}
          tabs={discoverTabs.map((tab) => (tab === 'following' ? <FollowingLabel key={tab} /> : texts[tab]))}
        />
        <IconButton
          icon="search"
          size={18}
          label={texts.search}
          onPress={() => void navigation.push(RouteName.search)}
        />
      </header>
      <Pager pages={pages} count={discoverTabs.length} renderPage={renderPage} locked={locked} />
    </div>
  );
}

// Each page's code is loaded when the page is first shown.
const tabPages: Record<DiscoverTab, ComponentType<TabPageProps>> = {
  feed: FeedLayoutSwitcher,
  following: lazyTabPage(
    async () => (await import('#screens/feed/suggestion_feed_page.tsx')).UserSuggestionFeedPage,
  ),
  voices: lazyTabPage(async () => (await import('#screens/calls/callee_list_page.tsx')).CalleeListPage),
  items: lazyTabPage(async () => (await import('#screens/items/item_catalogue_page.tsx')).ItemCataloguePage),
};

/** Loads the rooms of all pages. If there are none, the start is complete: there is no picture to wait for. */
function useRooms(): void {
  // Runs after a frame, so the page can be drawn before the loading begins.
  const list = useHolder(RemovableListState);
  const gate = useHolder(StartupGate);
  useEffect(
    () =>
      afterFrame(async () => {
        // Must finish before the check below, since the list may still be empty until the rooms
        // arrive. The check uses peek because it needs the value of that moment, not a
        // subscription.
        await list.refreshIfStale();
        if (list.state.peek().items.length === 0) gate.settle();
      }),
    [list, gate],
  );
}

/** The title of the page of followed people, with a mark when one of them is live. */
function FollowingLabel() {
  // An unset list and an empty one both hide the mark. The mark stays in the document and only
  // changes its class and aria-hidden, so screen readers skip it while nobody is live.
  const rooms = useHolder(RemovableListState).secondList.value;
  return (
    <span class="following-label">
      {texts.following}
      <span class={rooms?.length ? 'live-mark shown' : 'live-mark'} aria-hidden={!rooms?.length}>
        <span>{texts.live}</span>
      </span>
    </span>
  );
}
