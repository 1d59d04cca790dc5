import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { TabViews } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TabModeController } from './tab_mode_controller.ts';

/** The tabs at the bottom, in their order. Reports name them as they are named here. */
export const homeTabs = ['discover', 'collections', 'messages', 'me'] as const;
export type HomeTab = (typeof homeTabs)[number];

/** Which tab the home page shows. */
export class HomeShellState {
  private readonly chosen = new ValueHolder<HomeTab>('discover');
  private readonly views: TabViews;

  readonly currentTab: ReadonlySignal<HomeTab> = this.chosen;

  constructor(
    telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
    private readonly modes: Pick<TabModeController, 'endLayoutChoice'>,
    appReady: Promise<void>,
  ) {
    this.views = new TabViews(telemetry, 'home/', appReady);
  }

  start(): void {
    this.views.shown(this.chosen.peek());
  }

  select(tab: HomeTab): void {
    if (tab === this.chosen.peek()) return;
    this.chosen.value = tab;
    this.views.shown(tab);
    this.modes.endLayoutChoice();
  }

  release(): void {
    this.chosen.release();
  }
}
