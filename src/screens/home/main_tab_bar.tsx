/*
 * Draws one button per home tab and turns presses into calls on the two shared models: the shell
 * state for changing tabs, the mode controller for the feed's layouts. The signals of those models
 * flow back into the selection, the first tab's changing face and the unread badge. The bar's
 * element is also the anchor for the newcomers' hints.
 */
import { useEffect, useRef } from 'preact/hooks';
import { AppStateStore } from '#account/chat/app_state_store.ts';
import { InboxStore } from '#account/lists/inbox_store.ts';
import { fillText } from '#core/text_table.ts';
import { FeatureGuide, GuideStep } from '#shared/guide/feature_guide.ts';
import { Badge } from '#ui_kit/controls/badge.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder, useOptionalHolder } from '#ui_kit/hooks/use_holder.tsx';
import { HomeShellState, type HomeTab, homeTabs } from './home_shell_state.ts';
import './main_tab_bar.css';
import { TabModeController } from './tab_mode_controller.ts';
import { texts } from './texts.ts';

/** The tab bar at the bottom. Pressing the feed's tab again offers the layouts of the feed. */
export function MainTabBar() {
  const shell = useHolder(HomeShellState);
  const modes = useHolder(TabModeController);
  const bar = useRef<HTMLDivElement>(null);
  useTabHints(bar);
  const current = shell.currentTab.value;
  const unread = useUnread();
  // A press either changes the tab or, on the first tab when it is already current, toggles the
  // choice of layouts. Repeated presses on the other tabs do nothing.
  const press = (tab: HomeTab) => {
    if (tab !== current) shell.select(tab);
    else if (tab === 'discover') modes.toggleLayoutChoice();
  };
  return (
    <div ref={bar} class="main-tab-bar" role="tablist">
      {homeTabs.map((tab) => (
        <Pressable
          key={tab}
          class="main-tab"
          role="tab"
          selected={tab === current}
          label={
            tab === 'messages' && unread > 0 ? fillText(texts.unreadMessages, { count: unread }) : undefined
          }
          onPress={() => press(tab)}
        >
          {tab === 'discover' ? <DiscoverLabel shown={tab === current} /> : texts[tab]}
          {tab === 'messages' && <UnreadBadge count={unread} />}
        </Pressable>
      ))}
    </div>
  );
}

function DiscoverLabel({ shown }: { shown: boolean }) {
  const { mode } = useHolder(TabModeController);
  // The face follows the mode only while this tab is selected. In "feed" it adds the layouts icon,
  // in "choosingLayout" it offers to close, and otherwise it is the plain name.
  const face = shown ? mode.value : undefined;
  return (
    <Switcher show={face ?? ''}>
      <span class="main-tab-face">
        {face === 'choosingLayout' ? texts.closeLayouts : texts.discover}
        {face === 'feed' && <Icon name="layouts" size={16} />}
      </span>
    </Switcher>
  );
}

/** Number of unread chats and notices. */
function useUnread(): number {
  // The chat store may be absent from the scope; its share then counts as 0 and the notices still
  // show.
  const chats = useOptionalHolder(AppStateStore)?.unreadTotal.value ?? 0;
  const notices = useHolder(InboxStore);
  useFresh(notices);
  return chats + notices.unreadTotal.value;
}

/** The badge on the messages tab. Screen readers get the number from the tab's label. */
function UnreadBadge({ count }: { count: number }) {
  return (
    <span class="main-tab-badge" aria-hidden="true">
      <Switcher show={count} how="scale">
        <Badge count={count} />
      </Switcher>
    </span>
  );
}

/** Shows newcomers hints about the first two tabs. */
function useTabHints(bar: { readonly current: HTMLElement | null }): void {
  const guide = useHolder(FeatureGuide);
  useEffect(() => {
    // Returns a getter instead of the element, so the lookup happens when the guide asks and gives
    // null if the bar is gone. The index counts the bar's direct children, so 0 and 1 are
    // "discover" and "collections" only as long as homeTabs keeps its order and nothing is put
    // before the tabs.
    const tab = (at: number) => () => bar.current?.children[at] ?? null;
    const layouts = { element: tab(0), title: texts.layoutGuideTitle, hint: texts.layoutGuide };
    const removals = [
      guide.register(GuideStep.firstTab, layouts),
      guide.register(GuideStep.secondTab, { element: tab(1), hint: texts.collectionsGuide }),
    ];
    void guide.show([GuideStep.firstTab, GuideStep.secondTab]);
    // Takes both hints back when the bar goes away or the guide changes, so that no step points at
    // a removed bar.
    return () => {
      for (const remove of removals) remove();
    };
  }, [guide]);
}
