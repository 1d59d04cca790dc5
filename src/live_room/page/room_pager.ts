import { batch, computed } from '@preact/signals-core';
import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { Events } from '#core/emitter.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomId } from '#data/ids.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { Visits } from '#telemetry/visits.ts';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import { RoomOpenMode } from './room_open_mode.ts';

/** One page of the pager: a room, with its entry in the lists. */
export interface RoomPageItem {
  readonly id: RoomId;
  readonly entry: FeedEntry | null;
}

interface OpenedRoom {
  readonly id: RoomId;
  readonly entry?: FeedEntry;
  readonly mode: RoomOpenMode;
  /** The key of the visit's telemetry, if it began where the room was opened. */
  readonly visitKey?: string;
}

type Rooms = Pick<RemovableListState, 'firstList' | 'secondList' | 'currentItem' | 'refresh' | 'loadMore'>;

/** More rooms are loaded when fewer than this are ahead. */
const MIN_AHEAD = 5;

const pageOf = (entry: FeedEntry): RoomPageItem => ({ id: entry.id, entry });

/** The list of rooms to swipe through, and the current one. */
export class RoomPager {
  private readonly scope = new Scope();
  private readonly itemsHolder: ValueHolder<readonly RoomPageItem[]>;
  private readonly currentHolder: ValueHolder<RoomPageItem>;
  private readonly visits: Visits;

  /** Whether the current room is open to the person. Its page sets this. */
  readonly open = this.scope.own(new ValueHolder(false));
  readonly pages: PagePosition;
  readonly items: ReadonlySignal<readonly RoomPageItem[]>;
  /** The current room. It changes when a swipe has ended. */
  readonly current: ReadonlySignal<RoomPageItem>;

  constructor(
    private readonly rooms: Rooms,
    private readonly opened: OpenedRoom,
    telemetry: Pick<Telemetry, 'openTrackRun'>,
    /** Emits when the network is back. */
    private readonly restored?: Events,
  ) {
    const isOpened = ({ id }: FeedEntry) => id === opened.id;
    const listed = rooms.firstList.peek() ?? [];
    const entry = opened.entry ?? [...listed, ...(rooms.secondList.peek() ?? [])].find(isOpened);
    const first = { id: opened.id, entry: entry ?? null };
    const at = opened.mode === RoomOpenMode.link ? -1 : listed.findIndex(isOpened);
    const others = listed.filter((room) => !isOpened(room)).map(pageOf);
    const items = at < 0 ? [first, ...others] : listed.map(pageOf);
    this.pages = this.scope.own(new PagePosition(Math.max(0, at)));
    this.items = this.itemsHolder = this.scope.own(new ValueHolder(items));
    this.current = this.currentHolder = this.scope.own(new ValueHolder(first));
    this.visits = this.scope.own(new Visits(telemetry, opened.visitKey, opened.id));
  }

  start(): void {
    this.findOthers().catch(() => {}); // the person has left
    this.scope.own(this.rooms.firstList.subscribe((list) => this.follow(list ?? [])));
    this.scope.own(this.pages.resting.subscribe((at) => this.settle(at)));
  }

  /** Whether any part of a page is visible. */
  seen(at: number): ReadonlySignal<boolean> {
    return computed(() => Math.abs(at - this.pages.between.value) < 1);
  }

  /** How the first room was opened. Rooms opened from here use the same mode. */
  get mode(): RoomOpenMode {
    return this.opened.mode;
  }

  /** Starts the visit's telemetry when the video begins, unless the person has swiped on. */
  played({ id }: RoomPageItem): void {
    if (this.scope.released || this.currentHolder.peek().id !== id) return;
    const { visitKey, mode } = this.opened;
    const from = visitKey === undefined ? { source: mode.source } : {}; // reported where the visit began
    this.visits.begin(id, { contentKind: 'live', contentId: id, ...from });
  }

  goToNextRoom(): void {
    const next = this.pages.index.peek() + 1;
    if (next < this.itemsHolder.peek().length) this.pages.goTo(next);
  }

  release(): void {
    this.scope.release();
  }

  /** Reloads the list until there is a second room, so that the person can swipe. */
  private findOthers(): Promise<void> {
    const find = async () => {
      if (this.itemsHolder.peek().length === 1) await this.rooms.refresh();
      if (this.itemsHolder.peek().length === 1) throw new Error('there is no other room yet');
    };
    return retryLoad(find, { signal: this.scope.signal, restored: this.restored });
  }

  /** Changes only the rooms after the current one: otherwise the person's own page would move. */
  private follow(list: readonly FeedEntry[]): void {
    const at = this.pages.index.peek();
    const items = this.itemsHolder.peek();
    const listed = new Set(list.map(({ id }) => id));
    const kept = items.filter(({ id }, index) => index <= at || listed.has(id));
    const known = new Set(kept.map(({ id }) => id));
    const added = list.filter(({ id }) => !known.has(id)).map(pageOf);
    if (added.length > 0 || kept.length < items.length) this.itemsHolder.value = [...kept, ...added];
  }

  private settle(at: number): void {
    const item = this.itemsHolder.peek()[at];
    if (!item) return;
    const before = this.currentHolder.peek();
    if (before.id !== item.id) {
      this.visits.leave(before.id, 'swipe');
      batch(() => {
        this.currentHolder.value = item;
        if (this.opened.mode === RoomOpenMode.pager) this.keepListed(item.entry);
      });
    }
    if (this.itemsHolder.peek().length - 1 - at < MIN_AHEAD) void this.rooms.loadMore();
  }

  /** Keeps the current room in the feed's list. */
  private keepListed(entry: FeedEntry | null): void {
    const listed = this.rooms.firstList.peek()?.some(({ id }) => id === entry?.id);
    if (!listed) this.rooms.currentItem.value = entry;
  }
}
