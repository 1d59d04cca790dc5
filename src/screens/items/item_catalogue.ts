/*
 * Holds three paged lists that load from one gateway and are released together through one scope.
 * Two are kept fresh as they are, while the categories list is also paged on to its end after
 * every load, because the catalogue shows all of them.
 */
import { labeledItemList, requestCategories } from '#account/lists/labeled_item_lists.ts';
import { LoadOutcome, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import type { CategoryEntry, LabeledItem } from '#data/posts/labeled_item.ts';
import type { Gateway } from '#net/gateway.ts';

/** The catalogue's content: all categories, and the first items of two lists that have their own pages. */
export class ItemCatalogue {
  private readonly scope = new Scope();

  readonly all: PagedList<LabeledItem>;
  readonly featured: PagedList<LabeledItem>;
  readonly categories: PagedList<CategoryEntry>;

  constructor(gateway: Gateway) {
    this.all = this.scope.own(labeledItemList(gateway, { of: 'all' }));
    this.featured = this.scope.own(labeledItemList(gateway, { of: 'featured' }));
    this.categories = this.scope.own(
      new PagedList<CategoryEntry>({
        load: async (position, signal) => {
          const page = await requestCategories(gateway, { position, signal });
          // Entries with an id below 1 are dropped, while the rest of the page, with its next
          // position, passes on unchanged.
          return { ...page, items: page.items.filter(({ id }) => id >= 1) };
        },
        keyOf: ({ id }) => id,
      }),
    );
  }

  refreshIfStale(): void {
    void this.all.refreshIfStale();
    void this.featured.refreshIfStale();
    void this.categories.refreshIfStale().then(() => this.loadOtherCategories());
  }

  /** Parts that fail to load keep what they have. */
  async reload(): Promise<void> {
    // The other pages can follow only once the first is there, so this is chained, while the three
    // lists load side by side.
    const categories = this.categories.reload().then(() => this.loadOtherCategories());
    await Promise.all([this.all.refresh(), this.featured.refresh(), categories]);
  }

  release(): void {
    this.scope.release();
  }

  /** The first page shows at once, the others follow. */
  private async loadOtherCategories(): Promise<void> {
    // Without a loaded first page there is nothing to continue from, so the loop is skipped.
    let outcome: LoadOutcome = this.categories.state.peek().loaded
      ? LoadOutcome.success
      : LoadOutcome.nothing;
    // Pages are asked for one after another, and any outcome other than success ends the loop, be
    // it the end of the list or a failure.
    while (outcome === LoadOutcome.success) outcome = await this.categories.loadMore();
  }
}
