import { batch, computed } from '@preact/signals-core';
import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import { wasRefreshed } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomId } from '#data/ids.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { isRefusal } from '#net/gateway.ts';
import { PagePosition } from '#ui_kit/pager/page_position.ts';

type Rooms = Pick<
  RemovableListState,
  'currentItem' | 'fetchCachedRecord' | 'firstList' | 'loadMore' | 'removeItemById'
>;

/** More rooms are loaded when fewer than this many are left. */
const AHEAD = 5;

/** The full-screen rooms of the feed. The visible room stays in place when the list changes. */
export class FeedPager {
  private readonly scope = new Scope();
  private readonly itemsHolder = this.scope.own(new ValueHolder<readonly FeedEntry[] | null>(null));
  private readonly leftRoomIdHolder = this.scope.own(new ValueHolder<RoomId | null>(null));

  readonly pages = this.scope.own(new PagePosition());
  /** Null until they are loaded. */
  readonly items: ReadonlySignal<readonly FeedEntry[] | null> = this.itemsHolder;
  /** The room that the person left last. It does not open by itself again until they have moved on. */
  readonly leftRoomId: ReadonlySignal<RoomId | null> = this.leftRoomIdHolder;

  constructor(
    private readonly rooms: Rooms,
    /** Whether the person sees the feed in this layout. Otherwise they are in none of its rooms. */
    private readonly chosen: ReadonlySignal<boolean>,
  ) {
    this.show(rooms.firstList.peek());
  }

  start(): void {
    this.scope.own(this.rooms.firstList.subscribe((list) => this.follow(list)));
    // A new object of the same room must not turn the pages back during a swipe.
    const current = computed(() => this.rooms.currentItem.value?.id);
    this.scope.own(current.subscribe((id) => this.goTo(id)));
    this.scope.own(this.pages.resting.subscribe((at) => this.select(at)));
    this.scope.own(
      this.chosen.subscribe((chosen) => {
        if (chosen) this.select(this.pages.index.peek());
        else this.rooms.currentItem.value = null;
      }),
    );
  }

  /** Call when the person returns from the rooms. */
  comeBack(): void {
    this.leftRoomIdHolder.value = this.rooms.currentItem.peek()?.id ?? null;
  }

  release(): void {
    this.scope.release();
  }

  private follow(list: readonly FeedEntry[] | null): void {
    this.show(list);
    if (!this.rooms.currentItem.peek()) this.select(this.pages.index.peek());
  }

  private show(list: readonly FeedEntry[] | null): void {
    const front = list && this.rooms.currentItem.peek();
    const refreshed = !front && wasRefreshed(this.itemsHolder.peek() ?? [], list ?? []);
    batch(() => {
      if (refreshed) this.pages.shift(-this.pages.index.peek());
      const items = this.pages.keep(list ?? [], front);
      this.itemsHolder.value = list && items;
    });
  }

  /** Turns to the room that the person has moved on to, on another page. */
  private goTo(roomId: RoomId | undefined): void {
    const at = this.itemsHolder.peek()?.findIndex(({ id }) => id === roomId) ?? -1;
    if (at >= 0 && at !== this.pages.index.peek()) this.pages.goTo(at, { animated: false });
  }

  private select(index: number): void {
    if (!this.chosen.peek()) return;
    const items = this.itemsHolder.peek() ?? [];
    const item = items[index];
    if (item?.id !== this.leftRoomIdHolder.peek()) this.leftRoomIdHolder.value = null;
    if (!item || item === this.rooms.currentItem.peek()) return;
    this.rooms.currentItem.value = item;
    const next = items[index + 1];
    if (next) void this.dropIfClosed(next.id);
    if (items.length - index < AHEAD) void this.rooms.loadMore();
  }

  /** Requests the room's playback data in advance. Removes a room that has closed from the lists. */
  private async dropIfClosed(id: RoomId): Promise<void> {
    const open = await this.rooms.fetchCachedRecord(id).then(
      ({ available }) => available,
      (error) => !isRefusal(error),
    );
    if (!open && !this.scope.released && this.rooms.currentItem.peek()?.id !== id) {
      this.rooms.removeItemById(id);
    }
  }
}
