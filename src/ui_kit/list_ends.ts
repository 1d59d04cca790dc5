import { END_OF_LIST, LoadOutcome, type PagedItems } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

/** Where a list takes its items from; a `PagedList` is one. */
export interface ListSource<T> {
  readonly state: ReadonlySignal<PagedItems<T>>;
  /** Without it the list cannot be pulled down. */
  refresh?(): Promise<LoadOutcome>;
  /** Without it the list ends where it ends. */
  loadMore?(): Promise<LoadOutcome>;
}

export type RefreshPhase = 'rest' | 'pulling' | 'ready' | 'refreshing' | 'success' | 'failure';
type MorePhase = 'rest' | 'loading' | 'failure';

/** How far the content makes room for the indicator while the list refreshes. */
const INDICATOR_HEIGHT = 56;
const SETTLE_MS = 200;
/** A failure has to be read. */
const FAILURE_MS = 1200;

/** So many pages without anything new are passed over at a time: a service may go on with them for ever. */
const MOST_PASSED = 5;

/** What a list does at its two ends: refresh when it is pulled down, load more as its end comes near. */
export class ListEnds<T> {
  private readonly scope = new Scope();
  private readonly refreshPhase = new ValueHolder<RefreshPhase>('rest');
  private readonly morePhase = new ValueHolder<MorePhase>('rest');
  private readonly room = new ValueHolder(0);
  /** The end was near while a refresh kept the list from growing. Nobody tells of it a second time. */
  private endMissed = false;

  readonly refreshing: ReadonlySignal<RefreshPhase> = this.refreshPhase;
  readonly loadingMore: ReadonlySignal<MorePhase> = this.morePhase;
  /** Pixels by which the list is pulled down. */
  readonly offset: ReadonlySignal<number> = this.room;

  constructor(
    private readonly source: ListSource<T>,
    private readonly options: { refreshDistance: number; refreshFirst: boolean },
  ) {}

  start(): void {
    if (this.options.refreshFirst) void this.load();
  }

  get canPull(): boolean {
    return this.source.refresh !== undefined && this.refreshPhase.peek() === 'rest';
  }

  /** The finger is this far below the place where it took hold. */
  pull(distance: number): void {
    this.refreshPhase.value = distance >= this.options.refreshDistance ? 'ready' : 'pulling';
    this.room.value = withResistance(distance);
  }

  letGo(): void {
    if (this.refreshPhase.peek() === 'ready') void this.refresh();
    else this.settle();
  }

  /** Refreshes as if pulled. */
  async refresh(): Promise<void> {
    if (!this.source.refresh) return;
    this.refreshPhase.value = 'refreshing';
    this.room.value = INDICATOR_HEIGHT;
    const outcome = await this.load();
    if (this.scope.released) return;
    if (outcome === LoadOutcome.nothing) return this.settle();
    const failed = outcome === LoadOutcome.failure;
    this.refreshPhase.value = failed ? 'failure' : 'success';
    this.scope.after(failed ? FAILURE_MS : SETTLE_MS, () => this.settle());
  }

  /** Loads the first page without a sign at the top. */
  async load(): Promise<LoadOutcome> {
    const outcome = (await this.source.refresh?.()) ?? LoadOutcome.nothing;
    if (outcome === LoadOutcome.failure) return outcome;
    this.morePhase.value = 'rest';
    const none = this.source.state.peek().items.length === 0;
    if ((this.endMissed || none) && !this.scope.released) void this.loadMore();
    return outcome;
  }

  /** The end of the list is near. After a failure the person asks for the next try. */
  nearEnd(): void {
    if (this.morePhase.peek() === 'rest') void this.loadMore();
  }

  async loadMore(passed = 0): Promise<void> {
    const { items, loaded, next } = this.source.state.peek();
    if (!this.source.loadMore || !loaded || next === END_OF_LIST) return;
    this.morePhase.value = 'loading';
    const outcome = await this.source.loadMore();
    this.endMissed = outcome === LoadOutcome.nothing;
    const now = this.source.state.peek();
    // A page without new items leaves the list as high as it was, and nobody tells of its end again.
    const stands = outcome === LoadOutcome.success && now.items.length === items.length && now.next !== next;
    if (stands && passed < MOST_PASSED && !this.scope.released) return this.loadMore(passed + 1);
    this.morePhase.value = outcome === LoadOutcome.failure ? 'failure' : 'rest';
  }

  release(): void {
    this.scope.release();
    for (const holder of [this.refreshPhase, this.morePhase, this.room]) holder.release();
  }

  private settle(): void {
    this.refreshPhase.value = 'rest';
    this.room.value = 0;
  }
}

/** The further it is pulled, the less it gives. */
function withResistance(distance: number): number {
  return 160 * (1 - 1 / (distance / 260 + 1));
}
