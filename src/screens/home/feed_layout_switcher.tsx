/*
 * Renders the feed in the layout stored in the settings and lets the person switch between
 * layouts. The mode controller says when a choice is under way; both pages are then mounted, made
 * inert and covered by pressable cards, with a refresh bar below. Choosing a card saves the layout
 * if it differs and ends the mode, which returns to a single visible page. Pages that have been
 * mounted stay mounted, so switching back does not build them again.
 */
import type { ComponentType } from 'preact';
import { useRef } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { FeedLayout, SettingsProvider } from '#account/settings_provider.ts';
import { afterFrame } from '#core/after_frame.ts';
import { LoadOutcome } from '#core/paged_list.ts';
import { FeedGridPage } from '#screens/feed/feed_grid_page.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { InSight } from '#ui_kit/frame/in_sight.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useOverlay } from '#ui_kit/layers/use_overlay.ts';
import { scrollToTop } from '#ui_kit/lists/scroll_to_top.ts';
import './feed_layout_switcher.css';
import { lazyTabPage, type TabPageProps } from './lazy_tab_page.tsx';
import { TabModeController } from './tab_mode_controller.ts';
import { texts } from './texts.ts';

const labels = { pager: texts.pagerLayout, grid: texts.gridLayout };

const pages: Record<FeedLayout['name'], ComponentType<TabPageProps>> = {
  pager: lazyTabPage(async () => (await import('#screens/feed/feed_pager_page.tsx')).FeedPagerPage),
  grid: FeedGridPage, // loaded with this file, because it is the usual first page
};

/** The feed in the chosen layout. While the person chooses, both layouts show side by side as cards. */
export function FeedLayoutSwitcher() {
  const provider = useHolder(SettingsProvider);
  const modes = useHolder(TabModeController);
  // Layouts whose page has been mounted. Nothing is removed from the set: starting with the grid
  // it holds one layout, and after the first choice it holds both for as long as this component
  // lives.
  const visited = useRef(new Set<FeedLayout>()).current;
  const first = useRef<FeedLayout>(undefined);
  // Returns a function rather than a boolean, so the signals are read when InSight evaluates it.
  // While choosing, neither page counts as in sight, though both are visible as cards.
  const isInSight = (layout: FeedLayout) => () =>
    provider.settings.value.feedLayout === layout && modes.mode.value !== 'choosingLayout';
  const current = provider.settings.value.feedLayout;
  const choosing = modes.mode.value === 'choosingLayout';
  const cards = useRef<HTMLDivElement>(null);
  // Has to stay above the early return, because hooks must run in the same order on every render.
  // The handler exists only while choosing and ends the choice without changing the setting.
  useOverlay(cards, choosing ? () => modes.endLayoutChoice() : undefined);
  if (!current) return null; // the stored settings are not loaded yet
  // Remembers the layout of the first render with loaded settings. Later switches do not change
  // it, so the first prop stays with that one page.
  first.current ??= current;
  const choose = (layout: FeedLayout) => {
    // Pressing the current layout saves nothing and only closes the choice. The save is not
    // awaited, so the mode ends at once.
    if (layout !== current) void provider.setFeedLayout(layout);
    modes.endLayoutChoice();
  };
  // Filled during rendering, before the map below reads it, so a newly needed page is mounted in
  // this same pass.
  for (const layout of FeedLayout.members) if (choosing || layout === current) visited.add(layout);
  return (
    <div ref={cards} class={choosing ? 'feed-layouts choosing' : 'feed-layouts'}>
      {FeedLayout.members.map((layout) => {
        const Page = pages[layout.name];
        return (
          <div key={layout.name} class={layout === current ? 'feed-layout current' : 'feed-layout'}>
            <div class="feed-layout-page" inert={choosing || layout !== current}>
              {visited.has(layout) && (
                <InSight when={isInSight(layout)}>
                  <Page first={layout === first.current} />
                </InSight>
              )}
            </div>
            {choosing && (
              <Pressable class="feed-layout-card" onPress={() => choose(layout)}>
                {labels[layout.name]}
              </Pressable>
            )}
          </div>
        );
      })}
      <RefreshBar shown={choosing} refreshed={() => cards.current && scrollToTop(cards.current)} />
    </div>
  );
}

/** Slides up from the bottom while the person chooses a layout. */
function RefreshBar({ shown, refreshed }: { shown: boolean; refreshed: () => void }) {
  // The bar is rendered even when not shown and is inert then, so its button cannot be pressed or
  // focused while out of view.
  const rooms = useHolder(RemovableListState);
  const layers = useLayers();
  const [busy, run] = useBusy();
  const refresh = async () => {
    const outcome = await rooms.refresh();
    // The outcome tells whether the load failed; the error itself is kept in the list's state. Any
    // other outcome scrolls the cards to the top, one frame later so that the new rooms can be
    // rendered first.
    if (outcome === LoadOutcome.failure) layers.toast(failureText(rooms.state.peek().error));
    else afterFrame(refreshed);
  };
  return (
    <div class="feed-refresh-bar" inert={!shown}>
      <PrimaryButton label={texts.refreshFeed} busy={busy} onPress={() => run(refresh)} />
    </div>
  );
}
