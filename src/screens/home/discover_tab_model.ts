import { effect } from '@preact/signals-core';
import { Scope } from '#core/scope.ts';
import { TabViews } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import type { TabModeController } from './tab_mode_controller.ts';

/** The pages of the first tab. Reports use the same names. */
export type DiscoverTab = 'following' | 'feed' | 'voices' | 'items';

/** From left to right. */
export const discoverTabs: readonly DiscoverTab[] = ['following', 'feed', 'voices', 'items'];

/** The selected page of the first tab, at first the feed. */
export class DiscoverTabModel {
  private readonly scope = new Scope();
  private readonly views: TabViews;

  readonly pages = this.scope.own(new PagePosition(discoverTabs.indexOf('feed')));

  constructor(
    telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
    private readonly modes: Pick<TabModeController, 'showPage'>,
    appReady: Promise<void>,
  ) {
    this.views = new TabViews(telemetry, 'discover/', appReady);
  }

  start(): void {
    this.scope.own(
      effect(() => {
        const tab = discoverTabs[this.pages.index.value];
        if (!tab) return;
        this.modes.showPage({ isFeed: tab === 'feed' });
        this.views.shown(tab);
      }),
    );
  }

  release(): void {
    this.scope.release();
  }
}
