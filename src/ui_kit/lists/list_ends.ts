import { END_OF_LIST, LoadOutcome, type PagedItems } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';

/** The source of a list's items, such as a `PagedList`. */
export interface ListSource<T> {
  readonly state: ReadonlySignal<PagedItems<T>>;
  /** Without it the list cannot be pulled down. */
  refresh?(): Promise<LoadOutcome>;
  /** Without it the list has a single page. */
  loadMore?(): Promise<LoadOutcome>;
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
  /** The list reported its end during a refresh, when no more could be loaded. It does not report it again. */
  private endMissed = false;

  readonly refreshPhase: ReadonlySignal<RefreshPhase> = this.refreshPhaseHolder;
  readonly morePhase: ReadonlySignal<MorePhase> = this.morePhaseHolder;
  /** How far the list is pulled down, in pixels. */
  readonly offset: ReadonlySignal<number> = this.offsetHolder;

  constructor(
    private readonly source: ListSource<T>,
    private readonly options: { refreshDistance: number; refreshFirst: boolean },
  ) {}

  start(): void {
    if (this.options.refreshFirst) void this.load();
  }

  get canPull(): boolean {
    return this.source.refresh !== undefined && this.refreshPhaseHolder.peek() === 'rest';
  }

  /** Called with the distance of the finger from where the pull began. */
  pull(distance: number): void {
    this.refreshPhaseHolder.value = distance >= this.options.refreshDistance ? 'ready' : 'pulling';
    this.offsetHolder.value = withResistance(distance);
  }

  letGo(): void {
    if (this.refreshPhaseHolder.peek() === 'ready') void this.refresh();
    else this.settle();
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
    const outcome = (await this.source.refresh?.()) ?? LoadOutcome.nothing;
    if (outcome === LoadOutcome.failure) return outcome;
    this.morePhaseHolder.value = 'rest';
    const none = this.source.state.peek().items.length === 0;
    if ((this.endMissed || none) && !this.scope.released) void this.loadMore();
    return outcome;
  }

  /** Called when the end of the list is near. After a failure more is loaded only on request. */
  nearEnd(): void {
    if (this.morePhaseHolder.peek() === 'rest') void this.loadMore();
  }

  async loadMore(): Promise<void> {
    const { loaded, next } = this.source.state.peek();
    if (!this.source.loadMore || !loaded || next === END_OF_LIST) return;
    this.morePhaseHolder.value = 'loading';
    const outcome = await this.source.loadMore();
    this.endMissed = outcome === LoadOutcome.nothing;
    this.morePhaseHolder.value = outcome === LoadOutcome.failure ? 'failure' : 'rest';
  }

  release(): void {
    this.scope.release();
    for (const holder of [this.refreshPhaseHolder, this.morePhaseHolder, this.offsetHolder]) holder.release();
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
