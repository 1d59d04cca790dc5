/*
 * Builds the home page's own holder scope on top of the application's and renders the page inside
 * it. The tab bar and the tab pages find the same HomeShellState through that scope: a press
 * changes its current tab, and whatever reads that signal follows. The dialog presenter stands
 * beside the page's div but within the provider, so it can reach the popup queue as well.
 */
import { HolderScope } from '#core/holder_scope.ts';
import { FeatureGuideView } from '#shared/guide/feature_guide_view.tsx';
import { Telemetry } from '#telemetry/telemetry.ts';
import { StartupGate } from '#ui_kit/frame/startup_gate.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { HolderProvider, useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { usePageTitle } from '#ui_kit/layers/use_layers.ts';
import './home_page.css';
import { HomePopupQueue } from './home_popup_queue.ts';
import { HomeShellState } from './home_shell_state.ts';
import { HomeTabPages } from './home_tab_pages.tsx';
import { MainTabBar } from './main_tab_bar.tsx';
import { PromptDialogPresenter } from './prompt_dialog_presenter.tsx';
import { TabModeController } from './tab_mode_controller.ts';
import { texts } from './texts.ts';

/** The first page of a signed-in person, with the tabs. */
export function HomePage() {
  const application = useHolderScope();
  const telemetry = useHolder(Telemetry);
  const modes = useController(() => new TabModeController());
  const { appReady } = useHolder(StartupGate);
  // Needs modes from above: choosing another tab also ends an open layout choice there.
  const shell = useController(() => new HomeShellState(telemetry, modes, appReady));
  const holders = useController(() =>
    new HolderScope(application)
      .lend(TabModeController, modes)
      .lend(HomeShellState, shell)
      .provide(HomePopupQueue, () => new HomePopupQueue()),
  );
  return (
    <HolderProvider scope={holders}>
      <div class="home-page">
        <HomeTabPages />
        <MainTabBar />
        <FeatureGuideView />
        <TabTitle />
      </div>
      <PromptDialogPresenter />
    </HolderProvider>
  );
}

/** A component of its own, so that switching tabs does not render the page again. */
function TabTitle() {
  // The tab's name is the key into texts, so a new tab needs an entry of the same name.
  usePageTitle(texts[useHolder(HomeShellState).currentTab.value]);
  return null;
}
