/*
 * Holds which home tab is selected and reports each change of it. The tab bar calls select,
 * readers follow the currentTab signal, and TabViews receives the names to report along with the
 * promise that the application is ready.
 */
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { TabViews } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TabModeController } from './tab_mode_controller.ts';

/** The tabs at the bottom, in order. Reports use the same names. */
export const homeTabs = ['discover', 'collections', 'messages', 'me'] as const;
export type HomeTab = (typeof homeTabs)[number];

/** The selected tab of the home page. */
export class HomeShellState {
  private readonly currentTabHolder = new ValueHolder<HomeTab>('discover');
  private readonly views: TabViews;

  readonly currentTab: ReadonlySignal<HomeTab> = this.currentTabHolder;

  constructor(
    telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
    private readonly modes: Pick<TabModeController, 'endLayoutChoice'>,
    appReady: Promise<void>,
  ) {
    this.views = new TabViews(telemetry, 'home/', appReady);
  }

  start(): void {
    // The initial tab is reported here, because select ignores the tab that is already current.
    this.views.shown(this.currentTabHolder.peek());
  }

  select(tab: HomeTab): void {
    // Without this, pressing the same tab twice would report a second view.
    if (tab === this.currentTabHolder.peek()) return;
    this.currentTabHolder.value = tab;
    this.views.shown(tab);
    this.modes.endLayoutChoice();
  }

  release(): void {
    this.currentTabHolder.release();
  }
}
