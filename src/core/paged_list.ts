import { batch, untracked } from '@preact/signals-core';
import { type Edit, LastLoad } from './last_load.ts';
import { LatestOnly } from './latest_only.ts';
import { type ReadonlySignal, ValueHolder } from './value_holder.ts';

/** How a refresh or a `loadMore` ended, as the list view shows it. */
export const LoadOutcome = { nothing: 0, success: 1, failure: 2, noMore: 3 } as const;
export type LoadOutcome = (typeof LoadOutcome)[keyof typeof LoadOutcome];

/** The `next` position of the last page. */
export const END_OF_LIST = -1;

/** Where the page after the one at `position` begins. The service says so with a negative number at the end. */
export const nextPosition = (position: number, next: number) =>
  next < 0 || next === position ? END_OF_LIST : next; // the same page again would be requested for ever

export interface Page<T> {
  readonly items: readonly T[];
  /** Where the next page begins; `END_OF_LIST` after the last one. */
  readonly next: number;
}

/** All items of a list, page by page. Loads no further than the caller looks. */
export async function* allItems<T>(load: (position: number) => Promise<Page<T>>): AsyncIterable<T> {
  for (let position = 0; position !== END_OF_LIST; ) {
    const { items, next } = await load(position);
    yield* items;
    position = next;
  }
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
  /** Called together with the change that shows the answer to a refresh or reload. */
  onRefreshed?(items: readonly T[]): void;
  /** After this time the list is outdated; by default after an hour. */
  freshMs?: number;
}

/** The most pages that one load requests. */
const MAX_PAGES = 6;

interface LoadedPage {
  readonly start: number;
  readonly size: number;
}

interface RunningLoad {
  readonly fromStart: boolean;
  readonly outcome: Promise<LoadOutcome>;
}

/**
 * A list that loads page by page. A refresh starts again at the first page and cancels a running load; only
 * one page loads at a time.
 */
export class PagedList<T> {
  private readonly stateHolder = new ValueHolder<PagedItems<T>>({ items: [], next: 0, loaded: false });
  private readonly turns = new LatestOnly();
  private readonly last: LastLoad<readonly T[]>;
  private running: RunningLoad | undefined;
  private pages: readonly LoadedPage[] = [];
  /** How many items have left the loaded pages at the service. Others have moved up into their places. */
  private gone = 0;

  readonly state: ReadonlySignal<PagedItems<T>> = this.stateHolder;

  constructor(private readonly options: PagedListOptions<T>) {
    this.last = new LastLoad(options.freshMs);
  }

  get hasMore(): boolean {
    return this.stateHolder.peek().next !== END_OF_LIST;
  }

  /**
   * Starts again at the first page. `needed` is asked after each page for the number of items up to where the person
   * reads: who has scrolled on during the refresh keeps their place.
   */
  refresh(needed = () => 1): Promise<LoadOutcome> {
    return this.load(true, needed).outcome;
  }

  /** Refreshes the list at its present length, so that the person keeps their place in it. */
  reload(): Promise<LoadOutcome> {
    const length = Math.max(1, this.stateHolder.peek().items.length);
    return this.load(true, () => length).outcome;
  }

  /** Reloads the list if it is outdated, for views that show it. */
  refreshIfStale(): Promise<LoadOutcome> {
    const { isStale } = this.last;
    if (this.running?.fromStart) return this.running.outcome;
    return isStale ? untracked(() => this.reload()) : Promise.resolve(LoadOutcome.nothing);
  }

  /** The next view that shows the list reloads it. One that shows it now does so at once. */
  markStale(): void {
    this.last.markStale();
  }

  /**
   * Waits for a running refresh, which replaces the items that the next page would follow. If it fails, they stay, and
   * the next page is loaded.
   */
  async loadMore(): Promise<LoadOutcome> {
    if (!this.running && !this.hasMore) return LoadOutcome.noMore;
    const { length } = this.stateHolder.peek().items;
    const load = this.running ?? this.load(false, () => length + 1);
    const outcome = await load.outcome;
    const replaced = outcome === LoadOutcome.nothing && this.running && this.running !== load;
    const itemsStay = load.fromStart && outcome === LoadOutcome.failure && this.stateHolder.peek().loaded;
    if (replaced || itemsStay) return this.loadMore();
    return load.fromStart ? LoadOutcome.nothing : outcome;
  }

  /**
   * Edits the loaded items, for example after one was removed or liked; the position stays. Pass the request that
   * removes items from the service's list if it has no answer yet.
   */
  change(edit: Edit<readonly T[]>, request?: Promise<unknown>): void {
    const { items } = this.stateHolder.peek();
    const edited = edit(items);
    this.last.edited(edit, request);
    this.leftService(items.length - edited.length, request);
    if (edited !== items) this.stateHolder.update((state) => ({ ...state, items: edited }));
  }

  /** Call this when items that still show here leave the service's list, with the request if it has no answer yet. */
  leftService(count: number, request?: Promise<unknown>): void {
    const tell = () => {
      this.gone += Math.max(0, count);
    };
    tell();
    request?.then(tell, () => {}); // a page may have been read before they left
  }

  /** Empties the list and returns to the state before the first page. */
  reset(): void {
    this.turns.cancel();
    this.running = undefined;
    this.pages = [];
    this.last.failed();
    this.stateHolder.value = { items: [], next: 0, loaded: false };
  }

  release(): void {
    this.turns.release();
    this.stateHolder.release();
  }

  private load(fromStart: boolean, needed: () => number): RunningLoad {
    this.running = { fromStart, outcome: this.fetch(fromStart, needed) };
    return this.running;
  }

  /** The loaded pages without the last ones, into which items from behind them have moved. */
  private unmovedPages(): readonly LoadedPage[] {
    let { gone } = this;
    let count = this.pages.length;
    while (this.options.keyOf && gone > 0 && count > 0) gone -= this.pages[--count]!.size;
    return this.pages.slice(0, count);
  }

  /** Loads pages from the start, or those that follow, until the list is as long as needed. */
  private async fetch(fromStart: boolean, needed: () => number): Promise<LoadOutcome> {
    const turn = this.turns.begin();
    const { gone } = this;
    let accountedFor = gone;
    const before = fromStart ? [] : this.unmovedPages();
    let pages = before;
    let items = fromStart ? [] : this.stateHolder.peek().items;
    let next = this.pages[pages.length]?.start ?? this.stateHolder.peek().next;
    this.last.begin();
    try {
      for (let asked = 0; asked < MAX_PAGES && items.length < needed() && next !== END_OF_LIST; asked++) {
        const page = await this.options.load(next, turn.signal);
        if (!turn.current) return LoadOutcome.nothing;
        pages = [...pages, { start: next, size: page.items.length }];
        items = this.joined(items, page.items);
        next = nextPosition(next, page.next);
      }
    } catch (error) {
      if (!turn.current) return LoadOutcome.nothing;
      this.running = undefined;
      this.last.failed();
      this.stateHolder.update((state) => ({ ...state, error }));
      return LoadOutcome.failure;
    }
    const known = this.stateHolder.peek();
    const pushedOut = this.joined(items, known.items.slice(0, items.length)).length - items.length;
    if (fromStart && items.length < needed() && next !== END_OF_LIST && pushedOut < items.length) {
      // The rest of a long list stays as it was, with what newer items have pushed out of these pages.
      items = this.joined(items, known.items.slice(items.length - pushedOut));
      pages = [...pages, ...this.pages.slice(pages.length)];
      next = known.next;
      accountedFor = 0; // the next page still begins where it did before they left
    }
    if (this.options.keyOf && this.gone > gone) {
      // Items have left meanwhile, so that later pages may begin too far on. The next load asks for them again.
      const certain = pages.slice(0, Math.max(1, before.length));
      next = pages[certain.length]?.start ?? next;
      pages = certain;
    }
    this.pages = pages;
    this.gone -= accountedFor;
    this.running = undefined;
    batch(() => {
      if (fromStart) this.options.onRefreshed?.(items);
      this.stateHolder.value = { items: this.last.answered(items), next, loaded: true };
    });
    if (fromStart) this.last.succeeded();
    return next === END_OF_LIST ? LoadOutcome.noMore : LoadOutcome.success;
  }

  private joined(before: readonly T[], page: readonly T[]): readonly T[] {
    const { keyOf } = this.options;
    if (!keyOf) return [...before, ...page];
    const seen = new Set(before.map(keyOf));
    const fresh = page.filter((item) => !seen.has(keyOf(item)) && seen.add(keyOf(item)));
    return [...before, ...fresh];
  }
}
