import { labeledItemList, requestCategories } from '#account/labeled_item_lists.ts';
import { latestOnly } from '#core/latest_only.ts';
import { END_OF_LIST, type PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CategoryEntry, LabeledItem } from '#data/labeled_item.ts';
import type { Gateway } from '#net/gateway.ts';

/** What the catalogue shows: the categories and the first items of two lists, which their own pages go on with. */
export class ItemCatalogue {
  private readonly scope = new Scope();
  private readonly found = new ValueHolder<readonly CategoryEntry[]>([]);
  private readonly loads = this.scope.own(latestOnly());

  readonly categories: ReadonlySignal<readonly CategoryEntry[]> = this.found;
  readonly all: PagedList<LabeledItem>;
  readonly featured: PagedList<LabeledItem>;

  constructor(private readonly gateway: Pick<Gateway, 'request'>) {
    this.all = this.scope.own(labeledItemList(gateway, { of: 'all' }));
    this.featured = this.scope.own(labeledItemList(gateway, { of: 'featured' }));
  }

  /** The person looks at it: what is still missing is loaded. */
  seen(): void {
    for (const list of [this.all, this.featured]) {
      if (list.state.peek().items.length === 0) void list.refresh();
    }
    if (this.found.peek().length === 0) void this.reloadCategories();
  }

  /** Whatever fails leaves what is there. */
  async reload(): Promise<void> {
    await Promise.all([this.all.refresh(), this.featured.refresh(), this.reloadCategories()]);
  }

  release(): void {
    this.scope.release();
    this.found.release();
  }

  /** The first part shows at once; what is beyond it follows. */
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
      if (all || shown.length > this.found.peek().length) this.found.value = shown; // loaded anew none goes for a moment
    }
  }
}
