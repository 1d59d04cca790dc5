import type { ComponentType } from 'preact';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import { AsyncCache } from '#core/async_cache.ts';
import { LazyPage } from '#shared/navigation/lazy_page.tsx';
import { InSight } from '#ui_kit/frame/in_sight.tsx';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { ToastHost } from '#ui_kit/layers/toast_host.tsx';
import { DiscoverPage } from './discover_page.tsx';
import { HomeShellState, type HomeTab, homeTabs } from './home_shell_state.ts';
import './home_tab_pages.css';

const tabPages: Record<HomeTab, () => Promise<ComponentType>> = {
  discover: async () => DiscoverPage,
  collections: async () => (await import('#screens/series/series_grid_tab.tsx')).SeriesGridTab,
  messages: async () => (await import('#screens/inbox/inbox_tab.tsx')).InboxTab,
  me: async () => (await import('./profile_tab_page.tsx')).ProfileTabPage,
};

/** The pages of the tabs. A page that was shown keeps its state while another one is in sight. */
export function HomeTabPages() {
  const current = useHolder(HomeShellState).currentTab.value;
  const pages = useMemo(openTabPages, []);
  const visited = useRef(new Set<HomeTab>()).current.add(current);
  const { settled } = useHolder(StartupGate);
  // Once the first page shows, load the others, so that a tap on a tab opens it at once.
  useEffect(() => void settled.then(() => homeTabs.forEach((tab) => void pages.get(tab))), [pages]);
  return (
    <>
      {homeTabs
        .filter((tab) => visited.has(tab))
        .map((tab) => (
          <TabPanel key={tab} tab={tab} pages={pages} shown={tab === current} />
        ))}
    </>
  );
}

function openTabPages(): AsyncCache<HomeTab, ComponentType> {
  const pages = new AsyncCache((tab: HomeTab) => tabPages[tab]());
  pages.put('discover', DiscoverPage); // loaded with this file, so that the first frame has it
  return pages;
}

interface TabPanelProps {
  tab: HomeTab;
  pages: AsyncCache<HomeTab, ComponentType>;
  shown: boolean;
}

function TabPanel({ tab, pages, shown }: TabPanelProps) {
  const { currentTab } = useHolder(HomeShellState);
  // Memoized, so that switching tabs does not render it again.
  const page = useMemo(
    () => (
      <InSight when={() => currentTab.value === tab}>
        <ToastHost>
          <LazyPage load={() => pages.get(tab)} loaded={() => pages.peek(tab)}>
            {(Page) => <Page />}
          </LazyPage>
        </ToastHost>
      </InSight>
    ),
    [tab, pages],
  );
  return (
    <div class="home-tab-page" role="tabpanel" inert={!shown}>
      {page}
    </div>
  );
}
