import { END_OF_LIST, LoadOutcome, type PagedItems } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { keepFresh } from '../hooks/use_fresh.ts';

/** The source of a list's items, such as a `PagedList`. */
export interface ListSource<T> {
  readonly state: ReadonlySignal<PagedItems<T>>;
  /** Without it the list cannot be pulled down. `needed`: see `PagedList`. */
  refresh?(needed?: () => number): Promise<LoadOutcome>;
  /** Without it the list has a single page. */
  loadMore?(): Promise<LoadOutcome>;
  /** Reloads outdated items without being asked. Called while the list is in sight. */
  refreshIfStale?(): unknown;
}

export interface ListEndsOptions {
  /** How far the list must be pulled to refresh, in pixels. */
  readonly refreshDistance: number;
  /** Refreshes the list at the start. */
  readonly refreshFirst: boolean;
  /** The number of items up to the last one in sight. */
  readonly needed?: () => number;
  /** See `useLooks`. */
  readonly looks: ReadonlySignal<number>;
  /** Called when a load that the person has asked for fails while they look at the items. */
  readonly onFailure?: (error: unknown) => void;
}

export type RefreshPhase = 'rest' | 'pulling' | 'ready' | 'refreshing' | 'success' | 'failure';
type MorePhase = 'rest' | 'loading' | 'failure';

/** How far the content moves down for the indicator during a refresh. */
const INDICATOR_HEIGHT = 56;
const SETTLE_MS = 200;
/** Long enough to read the failure message. */
const FAILURE_MS = 1200;

/** The state of a list's two ends: pull-to-refresh at the top, loading more at the bottom. */
export class ListEnds<T> {
  private readonly scope = new Scope();
  private readonly refreshPhaseHolder = new ValueHolder<RefreshPhase>('rest');
  private readonly morePhaseHolder = new ValueHolder<MorePhase>('rest');
  private readonly offsetHolder = new ValueHolder(0);

  readonly refreshPhase: ReadonlySignal<RefreshPhase> = this.refreshPhaseHolder;
  readonly morePhase: ReadonlySignal<MorePhase> = this.morePhaseHolder;
  /** How far the list is pulled down, in pixels. */
  readonly offset: ReadonlySignal<number> = this.offsetHolder;

  constructor(
    private readonly source: ListSource<T>,
    private readonly options: ListEndsOptions,
  ) {}

  start(): void {
    // Somebody else may have loaded the list after a failure.
    const forgetFailure = ({ error }: PagedItems<T>) => {
      if (error === undefined && this.morePhaseHolder.peek() === 'failure')
        this.morePhaseHolder.value = 'rest';
    };
    this.scope.own(this.source.state.subscribe(forgetFailure));
    if (this.options.refreshFirst) void this.load();
    this.scope.own(keepFresh(this.source, this.options.looks));
  }

  get canPull(): boolean {
    return this.source.refresh !== undefined;
  }

  /** Called with the distance of the finger from where the pull began. Nothing moves while the list refreshes. */
  pull(distance: number): void {
    if (!this.free) return;
    this.refreshPhaseHolder.value = distance >= this.options.refreshDistance ? 'ready' : 'pulling';
    this.offsetHolder.value = withResistance(distance);
  }

  letGo(): void {
    if (this.refreshPhaseHolder.peek() === 'ready') void this.refresh();
    else if (this.free) this.settle();
  }

  /** Refreshes with the indicator, as after a pull. */
  async refresh(): Promise<void> {
    if (!this.source.refresh) return;
    this.refreshPhaseHolder.value = 'refreshing';
    this.offsetHolder.value = INDICATOR_HEIGHT;
    const outcome = await this.load();
    if (this.scope.released) return;
    if (outcome === LoadOutcome.nothing) return this.settle();
    const failed = outcome === LoadOutcome.failure;
    this.refreshPhaseHolder.value = failed ? 'failure' : 'success';
    this.scope.after(failed ? FAILURE_MS : SETTLE_MS, () => this.settle());
  }

  /** Loads the first page without the indicator. */
  async load(): Promise<LoadOutcome> {
    const outcome = (await this.source.refresh?.(this.options.needed)) ?? LoadOutcome.nothing;
    this.tell(outcome);
    return outcome;
  }

  /** Called when the end of the list is near. After a failure more is loaded only on request. */
  nearEnd(): void {
    if (this.morePhaseHolder.peek() === 'rest') void this.loadMore();
  }

  async loadMore(): Promise<void> {
    const { loaded, next } = this.source.state.peek();
    const loading = this.morePhaseHolder.peek() === 'loading';
    if (!this.source.loadMore || loading || !loaded || next === END_OF_LIST) return;
    this.morePhaseHolder.value = 'loading';
    const outcome = await this.source.loadMore();
    this.morePhaseHolder.value = outcome === LoadOutcome.failure ? 'failure' : 'rest';
    this.tell(outcome);
  }

  release(): void {
    this.scope.release();
    for (const holder of [this.refreshPhaseHolder, this.morePhaseHolder, this.offsetHolder]) holder.release();
  }

  /** Without items the list itself shows the error. Nothing is told to somebody who looks at something else by now. */
  private tell(outcome: LoadOutcome): void {
    const { items, error } = this.source.state.peek();
    const told = outcome === LoadOutcome.failure && error !== undefined && items.length > 0;
    const seen = !this.scope.released && this.options.looks.peek() > 0;
    if (told && seen) this.options.onFailure?.(error);
  }

  /** False from the beginning of a refresh until its result has been read. */
  private get free(): boolean {
    return ['rest', 'pulling', 'ready'].includes(this.refreshPhaseHolder.peek());
  }

  private settle(): void {
    this.refreshPhaseHolder.value = 'rest';
    this.offsetHolder.value = 0;
  }
}

/** The further the list is pulled, the less it follows. */
function withResistance(distance: number): number {
  return 160 * (1 - 1 / (distance / 260 + 1));
}
