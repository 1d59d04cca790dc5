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
  private readonly freeClipsHolder = this.scope.own(new ValueHolder(0));
  /** The clips that the person has moved in the order that is being edited. */
  private readonly moved = new Set<number>();
  /** Whether the service may have an order that the person has changed since. */
  private orderSent = false;
  /** Clips whose new title the service may have, although the request failed. */
  private readonly uncertainTitles = new Set<number>();
  /** After a change, the refresh loads as many clips as were loaded before. */
  private refreshSize = PAGE_SIZE;
  /** Clips that were still unpublished at the last check. */
  private awaited: readonly Clip[] = [];
  /** Whether a clip was created after the list was loaded. */
  private outdated = false;

  /** The order that is being edited; null when none is. */
  readonly order: ReadonlySignal<readonly Clip[] | null> = this.orderHolder;
  /** The number of clips at the start of the series that are free. */
  readonly freeClips: ReadonlySignal<number> = this.freeClipsHolder;

  constructor(
    readonly seriesId: string,
    freeClips: number,
    private readonly requests: SeriesRequests,
    private readonly transfers: Pick<
      TransferManager,
      'published' | 'reloadPublished' | 'restoreTasks' | 'made'
    >,
  ) {
    this.freeClipsHolder.value = freeClips;
    this.clips = this.scope.own(
      new PagedList<Clip>({
        load: (position, signal) => {
          if (position === 0) void this.reloadFreeClips(signal);
          const size = position === 0 ? this.refreshSize : PAGE_SIZE;
          return requests.clipPage(seriesId, { position, size }, signal);
        },
        keyOf: ({ id }) => id,
      }),
    );
  }

  start(): void {
    this.scope.every(ARRIVAL_CHECK_MS, () => this.lookForArrivals());
    const stop = this.transfers.made.listen(() => {
      this.outdated = true; // the clip may already be published
      this.lookForArrivals();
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

  refreshIfStale(): Promise<LoadOutcome> {
    return this.clips.refreshIfStale();
  }

  /** Call when the person returns from the list of uploads: clips may have been published meanwhile. */
  uploadsSeen(): void {
    if (this.orderHolder.peek()) return;
    this.resumeUploads();
    void this.reload();
  }

  /** Whether the order is to be saved. */
  get changed(): boolean {
    const loaded = this.clips.state.peek().items;
    const order = this.orderHolder.peek();
    if (order === null || this.moved.size === 0) return false; // the list may have changed by itself
    return this.orderSent || order.some(({ id }, place) => loaded[place]?.id !== id);
  }

  beginEditing(): void {
    this.moved.clear();
    this.orderSent = false;
    this.orderHolder.value = this.clips.state.peek().items;
  }

  moveClip(from: number, to: number): void {
    const before = this.orderHolder.peek() ?? [];
    const order = moveItem(before, from, to);
    if (order === before) return;
    this.moved.add(order[to]!.id);
    this.orderHolder.value = order;
  }

  /** Discards unsaved changes of the order. */
  leaveEditing(): void {
    this.orderHolder.value = null;
    this.lookForArrivals(); // they have waited for the order
  }

  async saveOrder(signal: AbortSignal): Promise<void> {
    const order = this.orderHolder.peek();
    if (order && this.changed) {
      const next = await this.requests.inTurn(this.seriesId, () => this.repeatMoves(order, signal), signal);
      this.place(next.slice(0, order.length));
      await this.reload();
    }
    this.leaveEditing();
  }

  async deleteClip({ id }: Clip): Promise<void> {
    await this.change(this.requests.deleteClip(this.seriesId, id));
    this.place(this.clips.state.peek().items.filter((clip) => clip.id !== id));
    await this.reload();
  }

  /** The title as it is known now. Views that read it follow it. */
  titleOf(clip: Clip): string {
    return (this.clips.state.value.items.find(({ id }) => id === clip.id) ?? clip).title;
  }

  async renameClip(clip: Clip, title: string): Promise<void> {
    if (title === this.titleOf(clip) && !this.uncertainTitles.has(clip.id)) return;
    this.uncertainTitles.add(clip.id);
    await this.change(this.requests.renameClip(this.seriesId, clip.id, title));
    this.uncertainTitles.delete(clip.id);
    this.clips.change((clips) => clips.map((one) => (one.id === clip.id ? { ...one, title } : one)));
  }

  release(): void {
    this.scope.release();
  }

  /** Repeats the person's moves in the order that the service has now: it may have been changed elsewhere. */
  private async repeatMoves(order: readonly Clip[], signal: AbortSignal): Promise<readonly Clip[]> {
    const present = await this.requests.allClips(this.seriesId, signal);
    const next = withMoves(present, order, this.moved);
    const places = next.flatMap(({ id, mediaKey }, place) =>
      present[place]?.id === id ? [] : [[mediaKey, place] as const],
    );
    if (places.length > 0) {
      this.orderSent = true;
      await this.change(this.requests.saveClipOrder(this.seriesId, Object.fromEntries(places), signal));
    }
    return next;
  }

  /** A change that fails may have been made all the same: the list is then loaded again. */
  private async change(request: Promise<void>): Promise<void> {
    try {
      await request;
    } catch (error) {
      this.clips.markStale();
      throw error;
    }
  }

  private async reloadFreeClips(signal: AbortSignal): Promise<void> {
    const series = await this.requests.find(this.seriesId, signal).catch(() => undefined);
    if (series) this.freeClipsHolder.value = series.freeClips;
  }

  private resumeUploads(): void {
    this.transfers.restoreTasks().catch(() => {}); // tried again with the next refresh
  }

  private lookForArrivals(): void {
    this.takeInArrivals().catch(() => {}); // checked again later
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
  if (from === to || !(to in items)) return items;
  const rest = items.filter((_, place) => place !== from);
  return [...rest.slice(0, to), items[from] as T, ...rest.slice(to)];
}

/** Puts the moved clips behind those that they follow in `order`, as far as these are still present. */
function withMoves(
  present: readonly Clip[],
  order: readonly Clip[],
  moved: ReadonlySet<number>,
): readonly Clip[] {
  const next = present.filter(({ id }) => !moved.has(id));
  let place = 0;
  for (const { id } of order) {
    const clip = moved.has(id) && present.find((one) => one.id === id);
    if (clip) next.splice(place, 0, clip);
    place = next.findIndex((one) => one.id === id) + 1 || place;
  }
  return next;
}
