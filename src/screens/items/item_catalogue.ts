import { labeledItemList, requestCategories } from '#account/lists/labeled_item_lists.ts';
import { latestOnly } from '#core/latest_only.ts';
import { END_OF_LIST, type PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CategoryEntry, LabeledItem } from '#data/posts/labeled_item.ts';
import type { Gateway } from '#net/gateway.ts';

/** The catalogue's content: all categories, and the first items of two lists that have their own pages. */
export class ItemCatalogue {
  private readonly scope = new Scope();
  private readonly categoriesHolder = new ValueHolder<readonly CategoryEntry[]>([]);
  private readonly loads = this.scope.own(latestOnly());

  readonly categories: ReadonlySignal<readonly CategoryEntry[]> = this.categoriesHolder;
  readonly all: PagedList<LabeledItem>;
  readonly featured: PagedList<LabeledItem>;

  constructor(private readonly gateway: Pick<Gateway, 'request'>) {
    this.all = this.scope.own(labeledItemList(gateway, { of: 'all' }));
    this.featured = this.scope.own(labeledItemList(gateway, { of: 'featured' }));
  }

  /** Call when the page comes into sight: loads what is still missing. */
  seen(): void {
    for (const list of [this.all, this.featured]) {
      if (list.state.peek().items.length === 0) void list.refresh();
    }
    if (this.categoriesHolder.peek().length === 0) void this.reloadCategories();
  }

  /** Parts that fail to load keep what they have. */
  async reload(): Promise<void> {
    await Promise.all([this.all.refresh(), this.featured.refresh(), this.reloadCategories()]);
  }

  release(): void {
    this.scope.release();
    this.categoriesHolder.release();
  }

  /** Shows the first page of categories at once, then loads the others. */
  private async reloadCategories(): Promise<void> {
    const { signal } = this.loads.begin();
    let shown: readonly CategoryEntry[] = [];
    let position: number | undefined;
    while (position !== END_OF_LIST) {
      const page = await requestCategories(this.gateway, { position, signal }).catch(() => null);
      if (!page || signal.aborted) return;
      shown = [...shown, ...page.items.filter(({ id }) => id >= 1)];
      position = page.next;
      const all = position === END_OF_LIST;
      if (all || shown.length > this.categoriesHolder.peek().length) this.categoriesHolder.value = shown; // never show fewer during a reload
    }
  }
}
