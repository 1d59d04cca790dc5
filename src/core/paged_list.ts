import { latestOnly } from './latest_only.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

/** How a refresh or a load of more ended, as the list view shows it. */
export const LoadOutcome = { nothing: 0, success: 1, failure: 2, noMore: 3 } as const;
export type LoadOutcome = (typeof LoadOutcome)[keyof typeof LoadOutcome];

/** The position that a page names as the next one when there is none. */
export const END_OF_LIST = -1;

export interface Page<T> {
  readonly items: readonly T[];
  /** Where the next page begins, `END_OF_LIST` at the end. */
  readonly next: number;
}

export interface PagedItems<T> {
  readonly items: readonly T[];
  /** Where the next page begins. It changes together with the items that it belongs to. */
  readonly next: number;
  /** False until the first page is here: an empty list means something only then. */
  readonly loaded: boolean;
  readonly error?: unknown;
}

/** A list that was loaded anew shares no object with what it held before. */
export function isLoadedAnew<T>(before: readonly T[], items: readonly T[]): boolean {
  const known = new Set(before);
  return !items.some((item) => known.has(item));
}

interface PagedListOptions<T> {
  /** Fetches the page at a position, 0 for the first. */
  load(position: number, signal: AbortSignal): Promise<Page<T>>;
  /** With a key, an item that comes again on a later page is shown once. */
  keyOf?(item: T): unknown;
  /** Told of every failed load; the list keeps what it has. */
  onError?(error: unknown): void;
}

/**
 * A list that arrives page by page. A refresh begins again at the first page and outdates a
 * running load; loading more is done one page at a time.
 */
export class PagedList<T> {
  private readonly holder = new ValueHolder<PagedItems<T>>({ items: [], next: 0, loaded: false });
  private readonly turns = latestOnly();
  private refreshing: Promise<LoadOutcome> | undefined;
  private loadingMore: Promise<LoadOutcome> | undefined;

  /** What the list shows now. */
  readonly state: ReadonlySignal<PagedItems<T>> = this.holder;

  constructor(private readonly options: PagedListOptions<T>) {}

  get hasMore(): boolean {
    return this.holder.peek().next !== END_OF_LIST;
  }

  refresh(): Promise<LoadOutcome> {
    this.loadingMore = undefined;
    const refreshing = this.fetch(0).finally(() => {
      if (this.refreshing === refreshing) this.refreshing = undefined;
    });
    this.refreshing = refreshing;
    return refreshing;
  }

  /** Does nothing during a refresh: the page that it would fetch belongs to the items that are going. */
  loadMore(): Promise<LoadOutcome> {
    if (this.refreshing) return Promise.resolve(LoadOutcome.nothing);
    if (!this.hasMore) return Promise.resolve(LoadOutcome.noMore);
    const loading = this.loadingMore ?? this.fetch(this.holder.peek().next);
    this.loadingMore = loading;
    const forget = () => {
      if (this.loadingMore === loading) this.loadingMore = undefined;
    };
    loading.then(forget, forget);
    return loading;
  }

  /** Changes the items that are here (one was removed, one was liked); the position stays. */
  change(edit: (items: readonly T[]) => readonly T[]): void {
    this.holder.update((state) => ({ ...state, items: edit(state.items) }));
  }

  /** Empties the list, as before its first page. */
  reset(): void {
    this.turns.cancel();
    this.refreshing = undefined;
    this.loadingMore = undefined;
    this.holder.value = { items: [], next: 0, loaded: false };
  }

  release(): void {
    this.turns.release();
    this.holder.release();
  }

  private async fetch(position: number): Promise<LoadOutcome> {
    const turn = this.turns.begin();
    try {
      const page = await this.options.load(position, turn.signal);
      if (!turn.current) return LoadOutcome.nothing;
      const before = position === 0 ? [] : this.holder.peek().items;
      this.holder.value = { items: this.joined(before, page.items), next: page.next, loaded: true };
      return page.next === END_OF_LIST ? LoadOutcome.noMore : LoadOutcome.success;
    } catch (error) {
      if (!turn.current) return LoadOutcome.nothing;
      this.holder.update((state) => ({ ...state, error }));
      this.options.onError?.(error);
      return LoadOutcome.failure;
    }
  }

  private joined(before: readonly T[], page: readonly T[]): readonly T[] {
    const { keyOf } = this.options;
    if (!keyOf) return [...before, ...page];
    const seen = new Set(before.map(keyOf));
    const fresh = page.filter((item) => !seen.has(keyOf(item)) && seen.add(keyOf(item)));
    return [...before, ...fresh];
  }
}
