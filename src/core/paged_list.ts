import { latestOnly } from './latest_only.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

/** How a refresh or a `loadMore` ended, as the list view shows it. */
export const LoadOutcome = { nothing: 0, success: 1, failure: 2, noMore: 3 } as const;
export type LoadOutcome = (typeof LoadOutcome)[keyof typeof LoadOutcome];

/** The `next` position of the last page. */
export const END_OF_LIST = -1;

export interface Page<T> {
  readonly items: readonly T[];
  /** Where the next page begins; `END_OF_LIST` after the last one. */
  readonly next: number;
}

export interface PagedItems<T> {
  readonly items: readonly T[];
  /** Where the next page begins. Always changes together with `items`. */
  readonly next: number;
  /** False until the first page has arrived, so that a view can tell 'empty' from 'not loaded'. */
  readonly loaded: boolean;
  readonly error?: unknown;
}

/** True when the two lists share no object: the list was refreshed, not extended. */
export function wasRefreshed<T>(before: readonly T[], items: readonly T[]): boolean {
  const known = new Set(before);
  return !items.some((item) => known.has(item));
}

interface PagedListOptions<T> {
  /** Fetches the page at a position; the first page is at 0. */
  load(position: number, signal: AbortSignal): Promise<Page<T>>;
  /** When given, an item that appears again on a later page is shown once. */
  keyOf?(item: T): unknown;
  /** Called for each failed load; the list keeps its items. */
  onError?(error: unknown): void;
}

/**
 * A list that loads page by page. A refresh starts again at the first page and cancels a running load; only
 * one page loads at a time.
 */
export class PagedList<T> {
  private readonly stateHolder = new ValueHolder<PagedItems<T>>({ items: [], next: 0, loaded: false });
  private readonly turns = latestOnly();
  private refreshing: Promise<LoadOutcome> | undefined;
  private loadingMore: Promise<LoadOutcome> | undefined;

  readonly state: ReadonlySignal<PagedItems<T>> = this.stateHolder;

  constructor(private readonly options: PagedListOptions<T>) {}

  get hasMore(): boolean {
    return this.stateHolder.peek().next !== END_OF_LIST;
  }

  refresh(): Promise<LoadOutcome> {
    return this.startAgain(0);
  }

  /** Refreshes the list at its present length, so that the person keeps their place in it. */
  reload(): Promise<LoadOutcome> {
    return this.startAgain(this.stateHolder.peek().items.length);
  }

  /** Does nothing during a refresh, which replaces the items that the next page would follow. */
  loadMore(): Promise<LoadOutcome> {
    if (this.refreshing) return Promise.resolve(LoadOutcome.nothing);
    if (!this.hasMore) return Promise.resolve(LoadOutcome.noMore);
    const loading = this.loadingMore ?? this.fetch(this.stateHolder.peek().next);
    this.loadingMore = loading;
    const forget = () => {
      if (this.loadingMore === loading) this.loadingMore = undefined;
    };
    loading.then(forget, forget);
    return loading;
  }

  /** Edits the loaded items, for example after one was removed or liked; the position stays. */
  change(edit: (items: readonly T[]) => readonly T[]): void {
    this.stateHolder.update((state) => ({ ...state, items: edit(state.items) }));
  }

  /** Empties the list and returns to the state before the first page. */
  reset(): void {
    this.turns.cancel();
    this.refreshing = undefined;
    this.loadingMore = undefined;
    this.stateHolder.value = { items: [], next: 0, loaded: false };
  }

  release(): void {
    this.turns.release();
    this.stateHolder.release();
  }

  private startAgain(length: number): Promise<LoadOutcome> {
    this.loadingMore = undefined;
    const refreshing = this.fetch(0, length).finally(() => {
      if (this.refreshing === refreshing) this.refreshing = undefined;
    });
    this.refreshing = refreshing;
    return refreshing;
  }

  /** Loads a page, and those after it until the list has the given length. */
  private async fetch(position: number, length = 0): Promise<LoadOutcome> {
    const turn = this.turns.begin();
    try {
      let page = await this.options.load(position, turn.signal);
      let items = this.joined(position === 0 ? [] : this.stateHolder.peek().items, page.items);
      while (turn.current && items.length < length && page.items.length > 0 && page.next !== END_OF_LIST) {
        page = await this.options.load(page.next, turn.signal);
        items = this.joined(items, page.items);
      }
      if (!turn.current) return LoadOutcome.nothing;
      this.stateHolder.value = { items, next: page.next, loaded: true };
      return page.next === END_OF_LIST ? LoadOutcome.noMore : LoadOutcome.success;
    } catch (error) {
      if (!turn.current) return LoadOutcome.nothing;
      this.stateHolder.update((state) => ({ ...state, error }));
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
