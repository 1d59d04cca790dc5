import { FeedLayout, SettingsProvider } from '#account/settings_provider.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { FeedLayoutArt } from './feed_layout_art.tsx';
import './feed_layout_switcher.css';
import { PageToCome } from './page_to_come.tsx';
import { TabMode, TabModeController } from './tab_mode_controller.ts';
import { texts } from './texts.ts';

const labels = { pager: texts.pagerLayout, grid: texts.gridLayout };

/** The feed in the layout that the person likes. While they choose, both stand side by side as cards. */
export function FeedLayoutSwitcher() {
  const provider = useHolder(SettingsProvider);
  const modes = useHolder(TabModeController);
  const current = provider.settings.value.feedLayout;
  const choosing = modes.mode.value === TabMode.choosingLayout;
  if (!current) return null; // the stored settings are not read yet
  const choose = (layout: FeedLayout) => {
    if (layout !== current) void provider.setFeedLayout(layout);
    modes.endLayoutChoice();
  };
  return (
    <div class={choosing ? 'feed-layouts choosing' : 'feed-layouts'}>
      {FeedLayout.members.map((layout) => (
        <div key={layout.name} class={layout === current ? 'feed-layout current' : 'feed-layout'}>
          <div class="feed-layout-page" inert={choosing || layout !== current}>
            <PageToCome text={texts.feedToCome} art={<FeedLayoutArt layout={layout} />} />
          </div>
          {choosing && (
            <Pressable class="feed-layout-card" onPress={() => choose(layout)}>
              {labels[layout.name]}
            </Pressable>
          )}
        </div>
      ))}
    </div>
  );
}
