import { computed } from '@preact/signals-core';
import { Emitter, type Events } from '#core/emitter.ts';
import { decodeJsonMap, optionalText, readJsonList } from '#core/json.ts';
import { END_OF_LIST, LoadOutcome, type Page, type PagedItems, PagedList } from '#core/paged_list.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomId, UserId } from '#data/ids.ts';
import type { PlaybackRecord } from '#data/posts/playback_record.ts';
import {
  type FeedEntry,
  type PostAuxEntry,
  readFeedEntry,
  readPostAuxEntry,
} from '#data/rooms/feed_entry.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import type { Relations } from '../people/relations.ts';
import { followSession, type Session, type SessionFollower } from '../session/follow_session.ts';
import { accountRequests as wire } from '../wire.ts';
import { followRemovedRooms } from './removed_rooms.ts';
import { RoomRecords } from './room_records.ts';

const FIRST_PAGE = 20;
const NEXT_PAGE = 50;
const MAX_FOLLOWED = 100;
/** How many rooms come before those of followed people. */
const BEFORE_FOLLOWED = 10;
/** Several follows within this time reload the rooms of followed people once. */
const RELOAD_AFTER_MS = 3000;
const FRESH_MS = 3 * 60_000;
const FOLLOWED_FRESH_MS = 30_000;

/**
 * The lists of live rooms, without those that have ended or were removed. The room that the person is in always
 * stays in the first list.
 */
export class RemovableListState {
  private readonly scope = new Scope();
  private readonly rooms: PagedList<FeedEntry>;
  private readonly auxEntriesHolder = this.scope.own(new ValueHolder<readonly PostAuxEntry[]>([]));
  private readonly removedBatchEventsEmitter = this.scope.own(new Emitter<readonly RoomId[]>());
  private readonly follower: SessionFollower;
  private readonly records: RoomRecords;
  private cancelReload = () => {};
  private startOver = () => {};

  /** The room that the person is in, or null. */
  readonly currentItem = this.scope.own(new ValueHolder<FeedEntry | null>(null));
  /** The first list with its load state. */
  readonly state: ReadonlySignal<PagedItems<FeedEntry>>;
  /** Null until it is loaded. */
  readonly firstList: ReadonlySignal<readonly FeedEntry[] | null>;
  /** The rooms of followed people. */
  readonly followed: PagedList<FeedEntry>;
  /** The same rooms; null until they are loaded. */
  readonly secondList: ReadonlySignal<readonly FeedEntry[] | null>;
  /** The topics of rooms. */
  readonly auxEntries: ReadonlySignal<readonly PostAuxEntry[]> = this.auxEntriesHolder;
  /** Emits the ids of removed rooms, after they have left both lists. */
  readonly removedBatchEvents: Events<readonly RoomId[]> = this.removedBatchEventsEmitter;

  constructor(
    session: Session,
    private readonly gateway: Gateway,
    relations: Pick<Relations, 'relationChanges'>,
    /** Server time in milliseconds since the epoch. */
    serverTime: () => number,
  ) {
    this.followed = this.scope.own(
      new PagedList<FeedEntry>({
        load: async (position, signal) => {
          const page = await this.requestRooms(wire.followedRoomsPath, position, MAX_FOLLOWED, signal);
          return { ...page, next: END_OF_LIST };
        },
        freshMs: FOLLOWED_FRESH_MS,
      }),
    );
    this.rooms = this.scope.own(
      new PagedList<FeedEntry>({
        load: (position, signal) =>
          position === 0
            ? this.firstPage(signal)
            : this.requestRooms(wire.roomsPath, position, NEXT_PAGE, signal),
        keyOf: ({ id }) => id,
        freshMs: FRESH_MS,
        onRefreshed: (items) => {
          this.startOver();
          this.currentItem.update((current) => items.find(({ id }) => id === current?.id) ?? current);
        },
      }),
    );
    this.state = computed(() => {
      const state = this.rooms.state.value;
      return state.loaded ? { ...state, items: withCurrent(state.items, this.currentItem.value) } : state;
    });
    const loadedItems = ({ loaded, items }: PagedItems<FeedEntry>) => (loaded ? items : null);
    this.firstList = computed(() => loadedItems(this.state.value));
    this.secondList = computed(() => loadedItems(this.followed.state.value));
    this.follower = this.scope.own(
      followSession(session, {
        onOut: () => {
          this.currentItem.value = null;
          this.rooms.reset();
          this.followed.reset();
          this.auxEntriesHolder.value = [];
        },
      }),
    );
    this.records = this.scope.own(new RoomRecords(session, gateway));
    const onRemoved = (ids: RoomId[]) => this.removeItemsByIds(ids);
    this.scope.own(followRemovedRooms({ session, gateway, serverTime, onRemoved }));
    this.scope.own(
      relations.relationChanges.listen(({ userId, followed }) => {
        if (followed) this.reloadFollowedSoon();
        else this.followed.change(without(({ host }) => host.id === userId));
      }),
    );
  }

  /**
   * Loads both lists from the start. The full-screen rooms start over at the first one, unless the person moves on
   * to another one meanwhile. On failure the last lists stay.
   */
  refresh(needed?: () => number): Promise<LoadOutcome> {
    const current = this.currentItem.peek()?.id;
    const startOver = () => {
      if (this.currentItem.peek()?.id === current) this.currentItem.value = null;
    };
    this.startOver = startOver;
    return this.rooms.refresh(needed).finally(() => {
      if (this.startOver === startOver) this.startOver = () => {};
    });
  }

  /** Loads outdated lists again. The person keeps their place. */
  refreshIfStale(): Promise<LoadOutcome> {
    return this.rooms.refreshIfStale();
  }

  /** Reloads the topics. On failure the last ones stay. */
  async reloadPostAuxEntries(): Promise<void> {
    const signal = this.follower.signedIn?.signal;
    const read = (data: unknown) => readJsonList(data, readPostAuxEntry);
    const topics = await ask(this.gateway, { path: wire.roomTopicsPath, signal }, read).catch(() => null);
    if (topics && !signal?.aborted) this.auxEntriesHolder.value = topics;
  }

  loadMore(): Promise<LoadOutcome> {
    return this.rooms.loadMore();
  }

  removeItemById(id: RoomId): void {
    this.removeItemsByIds([id]);
  }

  removeItemsByIds(ids: readonly RoomId[]): void {
    if (ids.length === 0) return;
    this.dropItemsFromLists(ids);
    this.removedBatchEventsEmitter.emit(ids);
  }

  /** Removes rooms without emitting an event. Pass the request that hides them if it has no answer yet. */
  dropItemsFromLists(ids: readonly RoomId[], request?: Promise<unknown>): void {
    const before = this.rooms.state.peek().items.length;
    for (const id of ids) this.records.forget(id);
    const isOther = (id: RoomId) => id !== this.currentItem.peek()?.id;
    this.rooms.change(
      without(({ id }) => ids.includes(id) && isOther(id)),
      request,
    );
    this.followed.change(
      without(({ id }) => ids.includes(id)),
      request,
    );
    if (before > 0 && this.rooms.state.peek().items.length === 0) this.rooms.markStale();
  }

  /** The playback record of a room, cached. */
  fetchCachedRecord(roomId: RoomId): Promise<PlaybackRecord> {
    return this.records.get(roomId);
  }

  /** Reloads the playback record of a room. */
  refreshRecord(roomId: RoomId): Promise<PlaybackRecord> {
    this.records.forget(roomId);
    return this.records.get(roomId);
  }

  /** Pays the entry price of a room. */
  payEntry(roomId: RoomId): Promise<void> {
    return this.records.payEntry(roomId);
  }

  /** Returns the id of a person's open room, from the list or from the gateway. */
  async findOrFetchById(userId: UserId): Promise<RoomId | null> {
    const listed = this.firstList.peek()?.find(({ host }) => host.id === userId);
    if (listed) return listed.id;
    const params = { [wire.userId]: userId };
    const signal = this.follower.signedIn?.signal;
    return ask(this.gateway, { path: wire.hostedRoomPath, params, signal }, (data) =>
      optionalText(decodeJsonMap(data), wire.roomId),
    );
  }

  release(): void {
    this.scope.release();
  }

  /** The first rooms, with those of followed people among them. */
  private async firstPage(signal: AbortSignal): Promise<Page<FeedEntry>> {
    void this.reloadPostAuxEntries();
    const [page, outcome] = await Promise.all([
      this.requestRooms(wire.roomsPath, 0, FIRST_PAGE, signal),
      this.loadFollowed(),
    ]);
    const { items, error } = this.followed.state.peek();
    if (outcome === LoadOutcome.failure) throw error;
    const others = items.filter(({ id }) => !page.items.some((room) => room.id === id));
    return { ...page, items: page.items.toSpliced(BEFORE_FOLLOWED, 0, ...others) };
  }

  /** If another view loads them meanwhile, its newer answer counts. */
  private async loadFollowed(): Promise<LoadOutcome> {
    const outcome = await this.followed.refresh();
    return outcome === LoadOutcome.nothing ? this.followed.refreshIfStale() : outcome;
  }

  private requestRooms(
    path: string,
    position: number,
    size: number,
    signal: AbortSignal,
  ): Promise<Page<FeedEntry>> {
    return requestPageWithSize(this.gateway, {
      path,
      position,
      size,
      signal,
      readItem: readFeedEntry,
      forFirstPage: true,
    });
  }

  private reloadFollowedSoon(): void {
    this.scope.drop(this.cancelReload);
    this.cancelReload = this.scope.after(RELOAD_AFTER_MS, () => void this.followed.refresh());
  }
}

/** Returns the edit that removes some rooms. A list without them stays the same. */
const without = (leaves: (room: FeedEntry) => boolean) => (rooms: readonly FeedEntry[]) =>
  rooms.some(leaves) ? rooms.filter((room) => !leaves(room)) : rooms;

/** Puts the current room into the list: in place of its older entry, or else first. */
function withCurrent(list: readonly FeedEntry[], current: FeedEntry | null): readonly FeedEntry[] {
  if (!current || list.some((item) => sameValue(item, current))) return list;
  const at = list.findIndex(({ id }) => id === current.id);
  return at < 0 ? [current, ...list] : list.with(at, current);
}
