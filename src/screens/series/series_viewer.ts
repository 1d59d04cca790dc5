import { computed, untracked } from '@preact/signals-core';
import type { WalletStore } from '#account/coins/wallet_store.ts';
import { AsyncCache } from '#core/async_cache.ts';
import { requiredInt } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import type { LastClip } from '#data/posts/collection_summary.ts';
import type { ClipPost, SeriesClip, SeriesDetail } from '#data/posts/series.ts';
import { seriesClipWire } from '#data/posts/wire.ts';
import { SettingKey, type SettingsStore } from '#data/settings_store.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import { ClipLike, type Liking } from './clip_like.ts';
import type { SeriesViewerRequests } from './series_requests.ts';
import { WHOLE_SERIES } from './wire.ts';

type SeriesState =
  | { readonly kind: 'loading' }
  | { readonly kind: 'ready'; readonly series: SeriesDetail }
  | { readonly kind: 'failed'; readonly error: unknown };

export type ClipPurchase = 'clip' | 'series';

interface SeriesViewerServices {
  /** The viewer. On a shared device each person has their own place in a series. */
  readonly userId: UserId;
  readonly requests: SeriesViewerRequests;
  readonly settings: Pick<SettingsStore, 'readRecord' | 'writeRecord'>;
  readonly telemetry: Pick<Telemetry, 'openTrackRun'>;
  readonly wallet: Pick<WalletStore, 'payOnce'>;
}

/** The state of a series that is being watched: its clips, the current one, likes and payments. */
export class SeriesViewer {
  private readonly scope = new Scope();
  private readonly stateHolder = this.scope.own(new ValueHolder<SeriesState>({ kind: 'loading' }));
  private readonly lastWatchedHolder = this.scope.own(new ValueHolder<number | null>(null));
  private readonly posts = new AsyncCache((clipId: number) => this.services.requests.clip(clipId));
  private readonly likes = new Map<number, ClipLike>();

  readonly pages = this.scope.own(new PagePosition());
  readonly state: ReadonlySignal<SeriesState> = this.stateHolder;
  /** The clip that the person watched last, in this visit or an earlier one. */
  readonly lastWatched: ReadonlySignal<number | null> = this.lastWatchedHolder;
  /** The clip in front, or the next one while pages turn. */
  readonly currentId: ReadonlySignal<number | undefined> = computed(
    () => this.clips[this.pages.index.value]?.id,
  );

  constructor(
    private readonly seriesId: string,
    private readonly first: {
      /** Number of the first clip to show, from 1. Defaults to the one where the person stopped. */
      readonly number?: number;
      /** Where the person stopped on another device. */
      readonly lastClip?: LastClip | null;
    },
    private readonly services: SeriesViewerServices,
  ) {}

  start(): void {
    void this.load();
  }

  async load(): Promise<void> {
    const { requests, settings } = this.services;
    this.stateHolder.value = { kind: 'loading' };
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
    this.lastWatchedHolder.value = lastId;
    if (next.kind === 'ready') {
      const { clips } = next.series;
      this.goTo(
        clips.findIndex(
          firstNumber === undefined ? ({ id }) => id === lastId : ({ number }) => number === firstNumber,
        ),
      );
      this.pages.keep(clips);
    }
    this.stateHolder.value = next;
  }

  /** Content of a clip's page. Requested once per clip. */
  async post(clipId: number): Promise<ClipPost> {
    const post = await this.posts.get(clipId);
    // The clip's free time may have run out since the series was loaded. An answer from before a purchase is not kept.
    if (post.videoUrl === null && this.posts.peek(clipId) === post) this.showLocked(clipId);
    return post;
  }

  postIfHere(clipId: number): ClipPost | undefined {
    return this.posts.peek(clipId);
  }

  show(clip: SeriesClip): void {
    this.goTo(this.clips.findIndex(({ id }) => id === clip.id));
  }

  /** Goes to the next clip when one ends, unless the person turns the pages or has moved elsewhere. */
  goOn(clipId: number): void {
    const at = this.clips.findIndex(({ id }) => id === clipId);
    const { index, between } = this.pages;
    const here = at === index.peek() && at === between.peek();
    if (here && at + 1 < this.clips.length) this.pages.goTo(at + 1);
  }

  /** Stores the clip that plays as the place to resume. */
  async watched(clipId: number): Promise<void> {
    this.lastWatchedHolder.value = clipId;
    const record = { [seriesClipWire.clipId]: clipId };
    await this.services.settings
      .writeRecord(SettingKey.lastSeen, record, this.placeName)
      .catch((error) => console.warn('the place in a series was not kept', error));
  }

  /** The person's like of a clip. It outlives the clip's page, which leaves when they move on. */
  likeOf({ clipId, liked, likeCount }: ClipPost): ClipLike {
    const known = this.likes.get(clipId);
    if (known) return known;
    const send = (wanted: Liking) => this.services.requests.sendItemLike(clipId, wanted.liked);
    const like = this.scope.own(new ClipLike({ liked, count: likeCount }, send));
    this.likes.set(clipId, like);
    return like;
  }

  /** Buys a clip, or the whole series that is offered with it. */
  async buy(clipId: number, what: ClipPurchase, price: number): Promise<void> {
    const { requests, telemetry, wallet } = this.services;
    const bought = what === 'clip' ? clipId : WHOLE_SERIES;
    const fields = {
      contentKind: 'drama',
      contentId: this.seriesId,
      unlockKind: what,
      price,
    } as const;
    const payment = {
      key: `series ${this.seriesId} ${bought}`,
      whole: `series ${this.seriesId}`,
      shownPrice: price,
      signal: this.scope.signal,
      presentPrice: () => this.reloadPrice(clipId, what),
      pay: () => requests.buy(bought),
    };
    await measureLoadTime(telemetry.openTrackRun('unlock', { fields }), () => wallet.payOnce(payment));
    const { value: before } = this.stateHolder;
    const series = await requests.detail().catch(() => (before.kind === 'ready' ? before.series : null));
    if (!series) return;
    for (const { id } of series.clips) this.forgetUnlessVideo(id); // the whole series may now have another price
    this.showOpened(series, ({ id, unlocked }) => unlocked || what === 'series' || id === clipId);
  }

  /** Loads a series that is still missing. A membership bought elsewhere may have unlocked clips of one that is here. */
  refreshIfStale(): Promise<void> {
    const failed = this.stateHolder.peek().kind === 'failed';
    return untracked(() => (failed ? this.load() : this.lookForOpened()));
  }

  release(): void {
    this.scope.release();
  }

  private async lookForOpened(): Promise<void> {
    if (this.clips.every(({ unlocked }) => unlocked)) return;
    const latest = await this.services.requests.detail().catch(() => null);
    const { value } = this.stateHolder;
    if (!latest || value.kind !== 'ready') return;
    const open = new Set(latest.clips.filter(({ unlocked }) => unlocked).map(({ id }) => id));
    this.showOpened(value.series, ({ id }) => open.has(id));
  }

  /**
   * Shows the series with these clips unlocked. Their posts are loaded again unless they have a video: each of these
   * clips becomes a new object, which tells its page to ask for the post.
   */
  private showOpened(series: SeriesDetail, isOpen: (clip: SeriesClip) => boolean): void {
    if (this.scope.released) return;
    const clips = this.pages.keep(series.clips).map((clip) => {
      if (!isOpen(clip)) return clip;
      this.forgetUnlessVideo(clip.id);
      return { ...clip, unlocked: true };
    });
    this.stateHolder.value = { kind: 'ready', series: { ...series, clips } };
  }

  private forgetUnlessVideo(clipId: number): void {
    if (!this.posts.peek(clipId)?.videoUrl) this.posts.forget(clipId);
  }

  private showLocked(clipId: number): void {
    const { value } = this.stateHolder;
    const isIt = ({ id, unlocked }: SeriesClip) => id === clipId && unlocked;
    if (value.kind !== 'ready' || !value.series.clips.some(isIt) || this.scope.released) return;
    const clips = value.series.clips.map((clip) => (isIt(clip) ? { ...clip, unlocked: false } : clip));
    this.stateHolder.value = { kind: 'ready', series: { ...value.series, clips } };
  }

  /** Loads a clip's post again, which also has the price of the whole series. */
  private async reloadPrice(clipId: number, what: ClipPurchase): Promise<number | 'paid' | null> {
    const { requests } = this.services;
    const [post, { clips }] = await Promise.all([requests.clip(clipId), requests.detail()]);
    this.posts.put(clipId, post);
    const bought = clips.filter(({ id }) => what === 'series' || id === clipId);
    if (bought.length > 0 && bought.every(({ unlocked }) => unlocked)) return 'paid';
    return what === 'series' ? post.wholePrice : post.clipPrice;
  }

  private get placeName(): string {
    return `${this.services.userId}.${this.seriesId}`;
  }

  private get clips(): readonly SeriesClip[] {
    const { value } = this.stateHolder;
    return value.kind === 'ready' ? value.series.clips : [];
  }

  private goTo(at: number): void {
    if (at >= 0 && at !== this.pages.index.peek()) this.pages.goTo(at, { animated: false });
  }
}
