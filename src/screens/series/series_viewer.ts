import type { WalletStore } from '#account/wallet_store.ts';
import { AsyncCache } from '#core/async_cache.ts';
import { requiredInt } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { LastClip } from '#data/collection_summary.ts';
import type { ClipPost, SeriesClip, SeriesDetail } from '#data/series.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import { seriesClipWire } from '#data/wire.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { PagePosition } from '#ui_kit/page_position.ts';
import type { Liking } from './clip_like.ts';
import type { SeriesRequests } from './series_requests.ts';

type SeriesState =
  | { readonly kind: 'loading' }
  | { readonly kind: 'ready'; readonly series: SeriesDetail }
  | { readonly kind: 'failed'; readonly error: unknown };

interface SeriesViewerServices {
  /** Who watches: on a shared device each person goes on at their own place. */
  readonly userId: string;
  readonly requests: SeriesRequests;
  readonly settings: Pick<SettingsStore, 'readRecord' | 'writeRecord'>;
  readonly telemetry: Pick<Telemetry, 'openTrackRun'>;
  readonly wallet: Pick<WalletStore, 'payOnce'>;
}

/** One series whose clips are watched one after the other. */
export class SeriesViewer {
  private readonly scope = new Scope();
  private readonly current = this.scope.own(new ValueHolder<SeriesState>({ kind: 'loading' }));
  private readonly marked = this.scope.own(new ValueHolder<number | null>(null));
  private readonly posts = new AsyncCache((clipId: number) => this.services.requests.clip(clipId));

  readonly pages = this.scope.own(new PagePosition());
  readonly state: ReadonlySignal<SeriesState> = this.current;
  /** The clip that the person watched last, be it now or another time. */
  readonly lastWatched: ReadonlySignal<number | null> = this.marked;

  constructor(
    private readonly seriesId: string,
    private readonly first: {
      /** Of the clip to begin with, 1 for the first; when not given, it is the one where the person stopped. */
      readonly number?: number;
      /** Where they stopped on another device. */
      readonly lastClip?: LastClip | null;
    },
    private readonly services: SeriesViewerServices,
  ) {}

  start(): void {
    void this.load();
  }

  async load(): Promise<void> {
    const { requests, settings } = this.services;
    this.current.value = { kind: 'loading' };
    const last = settings
      .readRecord(SettingKey.lastSeen, (map) => requiredInt(map, seriesClipWire.clipId), this.placeName)
      .catch(() => null);
    const next = await requests.detail().then(
      (series): SeriesState => ({ kind: 'ready', series }),
      (error): SeriesState => ({ kind: 'failed', error }),
    );
    const { number: firstNumber, lastClip } = this.first;
    const lastId = (await last) ?? lastClip?.id ?? null;
    if (this.scope.released) return;
    this.marked.value = lastId;
    if (next.kind === 'ready') {
      const { clips } = next.series;
      this.goTo(
        clips.findIndex(
          firstNumber === undefined ? ({ id }) => id === lastId : ({ number }) => number === firstNumber,
        ),
      );
    }
    this.current.value = next;
  }

  /** What a clip's page shows, asked for once. */
  post(clipId: number): Promise<ClipPost> {
    return this.posts.get(clipId);
  }

  postIfHere(clipId: number): ClipPost | undefined {
    return this.posts.peek(clipId);
  }

  show(clip: SeriesClip): void {
    this.goTo(this.clips.findIndex(({ id }) => id === clip.id));
  }

  /** A clip is over: the next one follows, unless the person turns the pages themselves or is elsewhere. */
  goOn(clipId: number): void {
    const at = this.clips.findIndex(({ id }) => id === clipId);
    const { index, between } = this.pages;
    const here = at === index.peek() && at === between.peek();
    if (here && at + 1 < this.clips.length) this.pages.goTo(at + 1);
  }

  /** The clip plays: the person goes on from here the next time. */
  async watched(clipId: number): Promise<void> {
    this.marked.value = clipId;
    const record = { [seriesClipWire.clipId]: clipId };
    await this.services.settings
      .writeRecord(SettingKey.lastSeen, record, this.placeName)
      .catch((error) => console.warn('the place in a series was not kept', error));
  }

  /** It is still so when the person comes back to the clip. */
  async like(clipId: number, { liked, count }: Liking): Promise<void> {
    await this.services.requests.sendItemLike(clipId, liked);
    const post = this.posts.peek(clipId);
    if (post) this.posts.put(clipId, { ...post, liked, likeCount: count });
  }

  /** Opens one clip, or without it all of them. */
  async buy(clipId: number | undefined, price: number): Promise<void> {
    const { requests, telemetry, wallet } = this.services;
    const fields = {
      contentKind: 'drama',
      contentId: this.seriesId,
      unlockKind: clipId === undefined ? 'series' : 'clip',
      price,
    } as const;
    const payment = {
      key: `series ${this.seriesId} ${clipId ?? ''}`,
      pay: () => requests.buy(clipId),
      isOpen: () => this.isOpen(clipId),
    };
    await measureLoadTime(telemetry.openTrackRun('unlock', { fields }), () => wallet.payOnce(payment));
    if (clipId === undefined) this.posts.clear();
    else this.posts.forget(clipId);
    const { value: before } = this.current;
    const series = await requests.detail().catch(() => (before.kind === 'ready' ? before.series : null));
    if (series && !this.scope.released) {
      const bought = ({ id }: SeriesClip) => clipId === undefined || id === clipId;
      this.current.value = { kind: 'ready', series: withOpened(series, bought) };
    }
  }

  /** On another page the person may have become a member, to whom more is open. */
  async lookForOpened(): Promise<void> {
    if (this.clips.every(({ unlocked }) => unlocked)) return;
    const latest = await this.services.requests.detail().catch(() => null);
    const { value } = this.current;
    if (!latest || value.kind !== 'ready' || this.scope.released) return;
    const open = new Set(latest.clips.filter(({ unlocked }) => unlocked).map(({ id }) => id));
    for (const { id, unlocked } of value.series.clips) if (!unlocked && open.has(id)) this.posts.forget(id);
    this.current.value = { kind: 'ready', series: withOpened(value.series, ({ id }) => open.has(id)) };
  }

  release(): void {
    this.scope.release();
  }

  private async isOpen(clipId: number | undefined): Promise<boolean> {
    const { clips } = await this.services.requests.detail();
    const bought = clips.filter(({ id }) => clipId === undefined || id === clipId);
    return bought.length > 0 && bought.every(({ unlocked }) => unlocked);
  }

  private get placeName(): string {
    return `${this.services.userId}.${this.seriesId}`;
  }

  private get clips(): readonly SeriesClip[] {
    const { value } = this.current;
    return value.kind === 'ready' ? value.series.clips : [];
  }

  private goTo(at: number): void {
    if (at >= 0 && at !== this.pages.index.peek()) this.pages.goTo(at, { animated: false });
  }
}

/** What is open stays so, whatever the service tells of it in an answer from before. */
function withOpened(series: SeriesDetail, isOpen: (clip: SeriesClip) => boolean): SeriesDetail {
  const clips = series.clips.map((clip) => (isOpen(clip) ? { ...clip, unlocked: true } : clip));
  return { ...series, clips };
}
