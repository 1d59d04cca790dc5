import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

/** What the first tab shows, and with it what another press on the tab does. */
export const TabMode = enumeration('TabMode', {
  /** One of its pages that comes in a single layout. */
  otherPage: {},
  feed: {},
  /** The person chooses how the feed is laid out. The page has the whole tab to itself. */
  choosingLayout: {},
});
export type TabMode = MemberOf<typeof TabMode>;

export class TabModeController {
  private readonly holder = new ValueHolder<TabMode>(TabMode.feed);

  readonly mode: ReadonlySignal<TabMode> = this.holder;

  /** The first tab has turned to the feed, or to another of its pages. */
  showPage({ isFeed }: { isFeed: boolean }): void {
    this.holder.value = isFeed ? TabMode.feed : TabMode.otherPage;
  }

  /** The tab was pressed while it is shown. */
  toggleLayoutChoice(): void {
    if (this.holder.peek() === TabMode.feed) this.holder.value = TabMode.choosingLayout;
    else this.endLayoutChoice();
  }

  endLayoutChoice(): void {
    if (this.holder.peek() === TabMode.choosingLayout) this.holder.value = TabMode.feed;
  }

  release(): void {
    this.holder.release();
  }
}
