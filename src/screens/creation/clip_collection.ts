import { LoadOutcome, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Clip } from '#data/clip.ts';
import type { TransferManager } from '#media/transfers/transfer_manager.ts';
import type { SeriesRequests } from './series_requests.ts';

const PAGE_SIZE = 20;
/** So often it is asked what became of the clips that are not shown yet. */
const ARRIVAL_CHECK_MS = 10_000;

/** The clips of one series, which its maker can put into another order. */
export class ClipCollection {
  private readonly scope = new Scope();
  private readonly working = this.scope.own(new ValueHolder<readonly Clip[] | null>(null));
  /** A refresh after a change brings as many clips as were there. */
  private refreshSize = PAGE_SIZE;
  /** Clips that were not shown yet at the last check. */
  private awaited: readonly Clip[] = [];
  /** The list is older than the last clip that was made. */
  private outdated = false;

  readonly clips: PagedList<Clip>;
  /** The order that is being made; null while none is. */
  readonly order: ReadonlySignal<readonly Clip[] | null> = this.working;

  constructor(
    private readonly seriesId: string,
    private readonly requests: SeriesRequests,
    private readonly transfers: Pick<TransferManager, 'published' | 'reloadPublished' | 'made'>,
    onError: (error: unknown) => void,
  ) {
    this.clips = this.scope.own(
      new PagedList<Clip>({
        load: (position, signal) => {
          const size = position === 0 ? this.refreshSize : PAGE_SIZE;
          return requests.clipPage(seriesId, { position, size }, signal);
        },
        keyOf: ({ id }) => id,
        onError,
      }),
    );
  }

  start(): void {
    const lookForArrivals = () => {
      this.takeInArrivals().catch(() => {}); // the next time
    };
    this.scope.every(ARRIVAL_CHECK_MS, lookForArrivals);
    const stop = this.transfers.made.listen(() => {
      this.outdated = true; // it may be shown at once
      lookForArrivals();
    });
    this.scope.own(stop);
  }

  /** The places of the clips that are no longer where they were, by their media keys. */
  get changes(): Readonly<Record<string, number>> {
    const loaded = this.clips.state.peek().items;
    const moved = (this.working.peek() ?? []).flatMap(({ mediaKey }, place) =>
      loaded[place]?.mediaKey === mediaKey ? [] : [[mediaKey, place] as const],
    );
    return Object.fromEntries(moved);
  }

  get changed(): boolean {
    return Object.keys(this.changes).length > 0;
  }

  beginEditing(): void {
    this.working.value = this.clips.state.peek().items;
  }

  arrange(order: readonly Clip[]): void {
    if (this.working.peek()) this.working.value = order;
  }

  /** What was not saved is as it was. */
  leaveEditing(): void {
    this.working.value = null;
  }

  async saveOrder(): Promise<void> {
    const order = this.working.peek();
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

  private async takeInArrivals(): Promise<void> {
    if (this.working.peek()) return;
    const { published } = this.transfers;
    const awaited = [...this.awaited, ...published.peek()];
    if (awaited.length === 0 && !this.outdated) return;
    await this.transfers.reloadPublished();
    const waits = new Set(published.peek().map(({ id }) => id));
    const arrived = this.outdated || awaited.some(({ id }) => !waits.has(id));
    const shown = !arrived || (!this.working.peek() && (await this.reload()) !== LoadOutcome.failure);
    this.awaited = shown ? published.peek() : awaited;
    if (shown) this.outdated = false;
  }

  /** The places keep their numbers. It holds until the list has come, which may fail. */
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

/** The list with one item in another place; as it is where there is no such place. */
export function moved<T>(items: readonly T[], from: number, to: number): readonly T[] {
  if (!(to in items)) return items;
  const rest = items.filter((_, place) => place !== from);
  return [...rest.slice(0, to), items[from] as T, ...rest.slice(to)];
}
