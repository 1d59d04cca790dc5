import type { ComponentType } from 'preact';
import { useEffect } from 'preact/hooks';
import { RemovableListState } from '#account/removable_list_state.ts';
import { AsyncCache } from '#core/async_cache.ts';
import { RouteName } from '#data/route_name.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { afterFrame } from '#ui_kit/after_frame.ts';
import { IconButton } from '#ui_kit/buttons.tsx';
import { LazyPage } from '#ui_kit/layers/lazy_page.tsx';
import { useNavigation } from '#ui_kit/layers/navigation.ts';
import { Pager } from '#ui_kit/pager.tsx';
import { TabBar } from '#ui_kit/tab_bar.tsx';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import './discover_page.css';
import { DiscoverTab, DiscoverTabModel, discoverTabs } from './discover_tab_model.ts';
import { FeedLayoutSwitcher } from './feed_layout_switcher.tsx';
import { PageToCome } from './page_to_come.tsx';
import { TabMode, TabModeController } from './tab_mode_controller.ts';
import { texts } from './texts.ts';

/** The first tab: pages side by side, below a bar that leaves while one of them needs the whole place. */
export function DiscoverPage() {
  const telemetry = useHolder(Telemetry);
  const modes = useHolder(TabModeController);
  const { pages } = useController(() => new DiscoverTabModel(telemetry, modes));
  const navigation = useNavigation();
  const locked = modes.mode.value === TabMode.choosingLayout;
  return (
    <div class="discover-page">
      <Pager pages={pages} count={discoverTabs.length} renderPage={discoverTabPage} locked={locked} />
      <header class={locked ? 'discover-bar away' : 'discover-bar'} inert={locked}>
        <TabBar
          pages={pages}
          tabs={discoverTabs.map((tab) =>
            tab === DiscoverTab.following ? <FollowingLabel key={tab.name} /> : texts[tab.name],
          )}
        />
        <IconButton
          icon="search"
          size={18}
          label={texts.search}
          onPress={() => void navigation.push(RouteName.search)}
        />
      </header>
    </div>
  );
}

function discoverTabPage(at: number) {
  switch (discoverTabs[at]) {
    case DiscoverTab.feed:
      return <FeedLayoutSwitcher />;
    case DiscoverTab.following:
      return <PageToCome text={texts.followingToCome} />;
    case DiscoverTab.voices:
      return <LiveRooms />;
    default:
      return <Items />;
  }
}

// What the other pages need comes when they are first shown.
const LiveRooms = lazyPage(async () => (await import('./live_rooms_page.tsx')).LiveRoomsPage);
const Items = lazyPage(
  async () => (await import('#screens/items/item_catalogue_page.tsx')).ItemCataloguePage,
);

function lazyPage(load: () => Promise<ComponentType>): ComponentType {
  const code = new AsyncCache((_: 'page') => load());
  return () => (
    <LazyPage load={() => code.get('page')} loaded={() => code.peek('page')}>
      {(Page) => <Page />}
    </LazyPage>
  );
}

/** Tells when somebody whom the person follows is live. */
function FollowingLabel() {
  const list = useHolder(RemovableListState);
  const rooms = list.secondList.value;
  useEffect(
    () =>
      afterFrame(() => {
        if (!list.state.peek().loaded) void list.refresh();
      }),
    [list],
  );
  return (
    <span class="following-label">
      {texts.following}
      <span class={rooms?.length ? 'live-mark shown' : 'live-mark'} aria-hidden={!rooms?.length}>
        <span>{texts.live}</span>
      </span>
    </span>
  );
}
