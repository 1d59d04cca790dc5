import { computed } from '@preact/signals-core';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { isOutOfSight, type Lifecycle } from '#platform/platform.ts';
import type { PagePosition } from '#ui_kit/pager/page_position.ts';
import { type DiscoverTab, discoverTabs } from './discover_tab_model.ts';
import type { HomeShellState } from './home_shell_state.ts';

/** Which page of the first tab is in sight. Videos on the others pause. */
export class DiscoverVisibility {
  /** Whether another page covers the home page. */
  readonly covered = new ValueHolder(false);

  constructor(
    private readonly shell: Pick<HomeShellState, 'currentTab'>,
    private readonly pages: Pick<PagePosition, 'index'>,
    private readonly lifecycle: Lifecycle,
  ) {}

  of(tab: DiscoverTab): ReadonlySignal<boolean> {
    return computed(
      () =>
        !this.covered.value &&
        this.shell.currentTab.value === 'discover' &&
        discoverTabs[this.pages.index.value] === tab &&
        !isOutOfSight(this.lifecycle),
    );
  }

  release(): void {
    this.covered.release();
  }
}
