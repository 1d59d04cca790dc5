import { LoadOutcome, type PagedItems, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Clip } from '#data/posts/clip.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import type { ListSource } from '#ui_kit/lists/list_ends.ts';
import type { SeriesRequests } from '../series/series_requests.ts';

const PAGE_SIZE = 20;
/** How often to check whether pending clips have been published. */
const ARRIVAL_CHECK_MS = 10_000;

/** The clips of one series, for its maker to add, rename, delete and reorder. */
export class ClipCollection implements ListSource<Clip> {
  private readonly scope = new Scope();
  private readonly clips: PagedList<Clip>;
  private readonly orderHolder = this.scope.own(new ValueHolder<readonly Clip[] | null>(null));
  /** After a change, the refresh loads as many clips as were loaded before. */
  private refreshSize = PAGE_SIZE;
  /** Clips that were still unpublished at the last check. */
  private awaited: readonly Clip[] = [];
  /** Whether a clip was created after the list was loaded. */
  private outdated = false;

  /** The order that is being edited; null when none is. */
  readonly order: ReadonlySignal<readonly Clip[] | null> = this.orderHolder;

  constructor(
    readonly seriesId: string,
    private readonly requests: SeriesRequests,
    private readonly transfers: Pick<
      TransferManager,
      'published' | 'reloadPublished' | 'restoreTasks' | 'made'
    >,
  ) {
    this.clips = this.scope.own(
      new PagedList<Clip>({
        load: (position, signal) => {
          const size = position === 0 ? this.refreshSize : PAGE_SIZE;
          return requests.clipPage(seriesId, { position, size }, signal);
        },
        keyOf: ({ id }) => id,
      }),
    );
  }

  start(): void {
    const lookForArrivals = () => {
      this.takeInArrivals().catch(() => {}); // checked again later
    };
    this.scope.every(ARRIVAL_CHECK_MS, lookForArrivals);
    const stop = this.transfers.made.listen(() => {
      this.outdated = true; // the clip may already be published
      lookForArrivals();
    });
    this.scope.own(stop);
  }

  get state(): ReadonlySignal<PagedItems<Clip>> {
    return this.clips.state;
  }

  /** Also resumes uploads that an earlier run or another window has left. */
  refresh(): Promise<LoadOutcome> {
    this.resumeUploads();
    return this.clips.refresh();
  }

  loadMore(): Promise<LoadOutcome> {
    return this.clips.loadMore();
  }

  /** Call when the person returns from the list of uploads: clips may have been published meanwhile. */
  uploadsSeen(): void {
    if (this.orderHolder.peek()) return;
    this.resumeUploads();
    void this.reload();
  }

  /** New places of the clips that have moved, by media key. */
  get changes(): Readonly<Record<string, number>> {
    const loaded = this.clips.state.peek().items;
    const moved = (this.orderHolder.peek() ?? []).flatMap(({ mediaKey }, place) =>
      loaded[place]?.mediaKey === mediaKey ? [] : [[mediaKey, place] as const],
    );
    return Object.fromEntries(moved);
  }

  get changed(): boolean {
    return Object.keys(this.changes).length > 0;
  }

  beginEditing(): void {
    this.orderHolder.value = this.clips.state.peek().items;
  }

  arrange(order: readonly Clip[]): void {
    if (this.orderHolder.peek()) this.orderHolder.value = order;
  }

  /** Discards unsaved changes of the order. */
  leaveEditing(): void {
    this.orderHolder.value = null;
  }

  async saveOrder(): Promise<void> {
    const order = this.orderHolder.peek();
    if (order && this.changed) {
      await this.requests.saveClipOrder(this.seriesId, this.changes);
      this.place(order);
      await this.reload();
    }
    this.leaveEditing();
  }

  async deleteClip({ id }: Clip): Promise<void> {
    await this.requests.deleteClip(this.seriesId, id);
    this.place(this.clips.state.peek().items.filter((clip) => clip.id !== id));
    await this.reload();
  }

  async renameClip(clip: Clip, title: string): Promise<void> {
    if (title === clip.title) return;
    await this.requests.renameClip(this.seriesId, clip.id, title);
    this.clips.change((clips) => clips.map((one) => (one.id === clip.id ? { ...one, title } : one)));
  }

  release(): void {
    this.scope.release();
  }

  private resumeUploads(): void {
    this.transfers.restoreTasks().catch(() => {}); // tried again with the next refresh
  }

  private async takeInArrivals(): Promise<void> {
    if (this.orderHolder.peek()) return;
    const { published } = this.transfers;
    const awaited = [...this.awaited, ...published.peek()];
    if (awaited.length === 0 && !this.outdated) return;
    await this.transfers.reloadPublished();
    const waits = new Set(published.peek().map(({ id }) => id));
    const arrived = this.outdated || awaited.some(({ id }) => !waits.has(id));
    const shown = !arrived || (!this.orderHolder.peek() && (await this.reload()) !== LoadOutcome.failure);
    this.awaited = shown ? published.peek() : awaited;
    if (shown) this.outdated = false;
  }

  /** Shows the clips in a new order with the old place numbers, until the list is reloaded, which may fail. */
  private place(clips: readonly Clip[]): void {
    this.clips.change((before) => clips.map((clip, at) => ({ ...clip, number: before[at]?.number ?? null })));
  }

  private async reload(): Promise<LoadOutcome> {
    this.refreshSize = Math.max(PAGE_SIZE, this.clips.state.peek().items.length);
    try {
      return await this.clips.refresh();
    } finally {
      this.refreshSize = PAGE_SIZE;
    }
  }
}

/** Returns the list with one item moved. An impossible place leaves it unchanged. */
export function moveItem<T>(items: readonly T[], from: number, to: number): readonly T[] {
  if (!(to in items)) return items;
  const rest = items.filter((_, place) => place !== from);
  return [...rest.slice(0, to), items[from] as T, ...rest.slice(to)];
}
