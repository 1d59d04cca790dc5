import { batch, computed } from '@preact/signals-core';
import { joinPending } from '#core/async_cache.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { decodeJsonMap, optionalText, readJsonList } from '#core/json.ts';
import { latestOnly, type Turn } from '#core/latest_only.ts';
import { END_OF_LIST, LoadOutcome, type Page, type PagedItems } from '#core/paged_list.ts';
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

type Rooms = readonly FeedEntry[] | null;

/**
 * The lists of live rooms, without those that have ended or were removed. The room that the person is in always
 * stays in the first list.
 */
export class RemovableListState {
  private readonly scope = new Scope();
  private readonly firstListHolder = this.scope.own(new ValueHolder<Rooms>(null));
  private readonly secondListHolder = this.scope.own(new ValueHolder<Rooms>(null));
  private readonly followedError = this.scope.own(new ValueHolder<unknown>(undefined));
  private readonly auxEntriesHolder = this.scope.own(new ValueHolder<readonly PostAuxEntry[]>([]));
  private readonly removedBatchEventsEmitter = this.scope.own(new Emitter<readonly RoomId[]>());
  private readonly follower: SessionFollower;
  private readonly progress = this.scope.own(
    new ValueHolder<Pick<PagedItems<FeedEntry>, 'next' | 'error'>>({ next: 0 }),
  );
  private readonly loads = this.scope.own(latestOnly());
  private loading: Turn | undefined;
  private readonly followedLoads = this.scope.own(latestOnly());
  private loadingFollowed: Turn | undefined;
  private cancelReload = () => {};
  /** Ids of removed rooms and unfollowed hosts, while a requested answer may still include them. */
  private readonly leftRooms = new Set<RoomId>();
  private readonly unfollowed = new Set<UserId>();
  private readonly refreshes = new Map<string, Promise<LoadOutcome>>();
  private readonly records: RoomRecords;

  readonly firstList: ReadonlySignal<Rooms> = this.firstListHolder;
  /** The rooms of followed people. */
  readonly secondList: ReadonlySignal<Rooms> = this.secondListHolder;
  /** The rooms of followed people with their load state. */
  readonly followedState: ReadonlySignal<PagedItems<FeedEntry>> = computed(() => {
    const rooms = this.secondListHolder.value;
    return { items: rooms ?? [], next: END_OF_LIST, loaded: rooms !== null, error: this.followedError.value };
  });
  /** The first list with its load state. */
  readonly state: ReadonlySignal<PagedItems<FeedEntry>> = computed(() => {
    const rooms = this.firstListHolder.value;
    return { items: rooms ?? [], loaded: rooms !== null, ...this.progress.value };
  });
  /** The topics of rooms. */
  readonly auxEntries: ReadonlySignal<readonly PostAuxEntry[]> = this.auxEntriesHolder;
  /** The room that the person is in, or null. */
  readonly currentItem = this.scope.own(new ValueHolder<FeedEntry | null>(null));
  /** Emits the ids of removed rooms, after they have left both lists. */
  readonly removedBatchEvents: Events<readonly RoomId[]> = this.removedBatchEventsEmitter;

  constructor(
    session: Session,
    private readonly gateway: Pick<Gateway, 'request'>,
    relations: Pick<Relations, 'relationChanges'>,
    /** Server time in milliseconds since the epoch. */
    serverTime: () => number,
  ) {
    this.follower = this.scope.own(
      followSession(session, {
        onOut: () => {
          this.loads.cancel();
          this.followedLoads.cancel();
          this.refreshes.clear();
          this.progress.value = { next: 0 };
          this.currentItem.value = null;
          this.firstListHolder.value = null;
          this.publishSecondList(null);
          this.auxEntriesHolder.value = [];
        },
      }),
    );
    this.records = this.scope.own(new RoomRecords(session, gateway));
    const onRemoved = (ids: RoomId[]) => this.removeItemsByIds(ids);
    this.scope.own(followRemovedRooms({ session, gateway, serverTime, onRemoved }));
    this.scope.own(
      relations.relationChanges.listen(({ userId, followed }) => {
        if (followed) this.addFollowedRoomOf(userId);
        else this.dropFollowedRoomOf(userId);
      }),
    );
  }

  /** Loads both lists from the start. Simultaneous calls share one load. On failure the last ones stay. */
  refresh(): Promise<LoadOutcome> {
    return joinPending(this.refreshes, wire.roomsPath, () => this.reload());
  }

  /** Reloads the rooms of followed people. On failure the last ones stay. */
  async reloadPostPool(): Promise<LoadOutcome> {
    if (!this.follower.signedIn) return LoadOutcome.nothing;
    this.forgetRemovals();
    const turn = this.followedLoads.begin();
    this.loadingFollowed = turn;
    try {
      const { items } = await this.requestRooms(wire.followedRoomsPath, 0, MAX_FOLLOWED, turn.signal);
      if (!turn.current) return LoadOutcome.nothing;
      this.publishSecondList(items.filter(this.isFollowedStill));
      return LoadOutcome.success;
    } catch (error) {
      if (!turn.current) return LoadOutcome.nothing;
      this.followedError.value = error;
      return LoadOutcome.failure;
    } finally {
      if (this.loadingFollowed === turn) this.loadingFollowed = undefined;
    }
  }

  /** Reloads the topics. On failure the last ones stay. */
  async reloadPostAuxEntries(): Promise<void> {
    const signal = this.follower.signedIn?.signal;
    const read = (data: unknown) => readJsonList(data, readPostAuxEntry);
    const topics = await ask(this.gateway, { path: wire.roomTopicsPath, signal }, read).catch(() => null);
    if (topics && !signal?.aborted) this.auxEntriesHolder.value = topics;
  }

  /** Loads the next rooms; ignored during another load. */
  async loadMore(): Promise<LoadOutcome> {
    const { next } = this.progress.peek();
    if (this.loading?.current) return LoadOutcome.nothing;
    if (next === END_OF_LIST) return LoadOutcome.noMore;
    return this.load(async (signal) => {
      const page = await this.requestRooms(wire.roomsPath, next, NEXT_PAGE, signal);
      return () => this.appendRoomListPage(page);
    });
  }

  publishFirstListWithCurrent(list: Rooms): void {
    this.firstListHolder.value = list && withCurrent(list, this.currentItem.peek());
  }

  publishSecondList(list: Rooms): void {
    this.followedError.value = undefined;
    this.secondListHolder.value = list;
  }

  removeItemById(id: RoomId): void {
    this.removeItemsByIds([id]);
  }

  removeItemsByIds(ids: readonly RoomId[]): void {
    if (ids.length === 0) return;
    this.dropItemsFromLists(ids);
    this.removedBatchEventsEmitter.emit(ids);
  }

  /** Removes rooms without emitting an event. Publishes only lists that change. */
  dropItemsFromLists(ids: readonly RoomId[]): void {
    const current = this.currentItem.peek();
    const first = this.firstListHolder.peek() ?? [];
    const second = this.secondListHolder.peek() ?? [];
    const firstLeft = first.filter((item) => item === current || !ids.includes(item.id));
    const secondLeft = second.filter((item) => !ids.includes(item.id));
    for (const id of ids) {
      this.records.forget(id);
      this.leftRooms.add(id);
    }
    if (firstLeft.length < first.length) this.publishFirstListWithCurrent(firstLeft);
    if (secondLeft.length < second.length) this.publishSecondList(secondLeft);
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
    const listed = this.firstListHolder.peek()?.find(({ host }) => host.id === userId);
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

  private reload(): Promise<LoadOutcome> {
    void this.reloadPostAuxEntries();
    const current = this.currentItem.peek()?.id;
    return this.load(async (signal) => {
      const [page, followed] = await Promise.all([
        this.requestRooms(wire.roomsPath, 0, FIRST_PAGE, signal),
        this.requestRooms(wire.followedRoomsPath, 0, MAX_FOLLOWED, signal),
      ]);
      return () => {
        // Starts over at the first room, unless the person has moved on to another one meanwhile.
        if (this.currentItem.peek()?.id === current) this.currentItem.value = null;
        const rooms = page.items.filter(this.isThereStill);
        const followedRooms = followed.items.filter(this.isFollowedStill);
        this.publishFirstListWithCurrent(
          rooms.toSpliced(BEFORE_FOLLOWED, 0, ...unknownOf(followedRooms, rooms)),
        );
        this.publishSecondList(followedRooms);
        this.progress.value = { next: page.next };
      };
    });
  }

  private async load(fetch: (signal: AbortSignal) => Promise<() => void>): Promise<LoadOutcome> {
    this.forgetRemovals();
    const turn = this.loads.begin();
    this.loading = turn;
    try {
      const publish = await fetch(turn.signal);
      if (!turn.current) return LoadOutcome.nothing;
      batch(publish);
      return this.progress.peek().next === END_OF_LIST ? LoadOutcome.noMore : LoadOutcome.success;
    } catch (error) {
      if (!turn.current) return LoadOutcome.nothing;
      this.progress.update(({ next }) => ({ next, error }));
      return LoadOutcome.failure;
    } finally {
      if (this.loading === turn) this.loading = undefined;
    }
  }

  private appendRoomListPage({ items, next }: Page<FeedEntry>): void {
    const rooms = this.firstListHolder.peek() ?? [];
    this.publishFirstListWithCurrent([...rooms, ...unknownOf(items.filter(this.isThereStill), rooms)]);
    this.progress.value = { next };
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

  private addFollowedRoomOf(hostId: UserId): void {
    this.unfollowed.delete(hostId);
    this.scope.drop(this.cancelReload);
    this.cancelReload = this.scope.after(RELOAD_AFTER_MS, () => void this.reloadPostPool());
  }

  private dropFollowedRoomOf(hostId: UserId): void {
    this.unfollowed.add(hostId);
    const rooms = this.secondListHolder.peek() ?? [];
    const left = rooms.filter(this.isFollowedStill);
    if (left.length < rooms.length) this.publishSecondList(left);
  }

  private readonly isThereStill = ({ id }: FeedEntry) => !this.leftRooms.has(id);
  private readonly isFollowedStill = (room: FeedEntry) =>
    this.isThereStill(room) && !this.unfollowed.has(room.host.id);

  /**
   * Forgets earlier removals before a new request: a room may have opened again, or a host may have been
   * followed on another device.
   */
  private forgetRemovals(): void {
    if (this.loading?.current || this.loadingFollowed?.current) return;
    this.leftRooms.clear();
    this.unfollowed.clear();
  }
}

/** The rooms that are missing from a list, each once. */
function unknownOf(rooms: readonly FeedEntry[], list: readonly FeedEntry[]): FeedEntry[] {
  const known = new Set(list.map(({ id }) => id));
  const isKnownRoomEntry = ({ id }: FeedEntry) => known.size === known.add(id).size;
  return rooms.filter((room) => !isKnownRoomEntry(room));
}

/** Puts the current room into the list: in place of its older entry, or else first. */
function withCurrent(list: readonly FeedEntry[], current: FeedEntry | null): readonly FeedEntry[] {
  if (!current || list.some((item) => sameValue(item, current))) return list;
  const at = list.findIndex(({ id }) => id === current.id);
  return at < 0 ? [current, ...list] : list.with(at, current);
}
