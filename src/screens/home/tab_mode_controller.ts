import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

/** State of the first tab, which decides what another press on the tab does. */
type TabMode =
  /** A page without a choice of layouts. */
  | 'otherPage'
  | 'feed'
  /** The person is choosing the feed's layout, on the whole tab. */
  | 'choosingLayout';

export class TabModeController {
  private readonly modeHolder = new ValueHolder<TabMode>('feed');

  readonly mode: ReadonlySignal<TabMode> = this.modeHolder;

  /** Call when the first tab switches to the feed or to another page. */
  showPage({ isFeed }: { isFeed: boolean }): void {
    this.modeHolder.value = isFeed ? 'feed' : 'otherPage';
  }

  /** Call when the selected tab is pressed again. */
  toggleLayoutChoice(): void {
    if (this.modeHolder.peek() === 'feed') this.modeHolder.value = 'choosingLayout';
    else this.endLayoutChoice();
  }

  endLayoutChoice(): void {
    if (this.modeHolder.peek() === 'choosingLayout') this.modeHolder.value = 'feed';
  }

  release(): void {
    this.modeHolder.release();
  }
}
