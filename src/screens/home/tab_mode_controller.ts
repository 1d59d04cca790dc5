import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

/** What the first tab shows, and with it what another press on the tab does. */
type TabMode =
  /** One of its pages that comes in a single layout. */
  | 'otherPage'
  | 'feed'
  /** The person chooses how the feed is laid out. The page has the whole tab to itself. */
  | 'choosingLayout';

export class TabModeController {
  private readonly holder = new ValueHolder<TabMode>('feed');

  readonly mode: ReadonlySignal<TabMode> = this.holder;

  /** The first tab has turned to the feed, or to another of its pages. */
  showPage({ isFeed }: { isFeed: boolean }): void {
    this.holder.value = isFeed ? 'feed' : 'otherPage';
  }

  /** The tab was pressed while it is shown. */
  toggleLayoutChoice(): void {
    if (this.holder.peek() === 'feed') this.holder.value = 'choosingLayout';
    else this.endLayoutChoice();
  }

  endLayoutChoice(): void {
    if (this.holder.peek() === 'choosingLayout') this.holder.value = 'feed';
  }

  release(): void {
    this.holder.release();
  }
}
