/*
 * Combines three lists into one source for a list view: suggested people, live rooms of followed
 * people, and a pool of other rooms of which the first four show. Only the people are paged; the
 * other two are refreshed along with them. The shared relations tell at once who has been
 * followed, which keeps those people out of pages that the service answers from older data.
 */
import { computed } from '@preact/signals-core';
import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { Relations } from '#account/people/relations.ts';
import { accountRequests as wire } from '#account/wire.ts';
import { END_OF_LIST, LoadOutcome, type PagedItems, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import { type ListedProfile, readListedProfile } from '#data/people/listed_profile.ts';
import { type FeedEntry, readFeedEntry } from '#data/rooms/feed_entry.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import type { ListSource } from '#ui_kit/lists/list_ends.ts';

const PEOPLE_PAGE = 18;
const ROOMS_TO_PICK_FROM = 28;
const PICKED = 4;
/**
 * The people stay fresh for about five minutes and the rooms for about half a minute, so most
 * returns to the page reload only the rooms.
 */
const PEOPLE_FRESH_MS = 301_000;
const ROOMS_FRESH_MS = 31_000;

/** Suggested people, live rooms of followed people, and a random choice of other rooms. */
export class SuggestionFeed implements ListSource<ListedProfile> {
  /**
   * The scope owns the people and the pool. The list of followed rooms is handed in from outside
   * and is not released here.
   */
  private readonly scope = new Scope();
  /** The rooms to choose from. The first ones show. */
  private readonly pool: PagedList<FeedEntry>;

  readonly people: PagedList<ListedProfile>;
  readonly picks: ReadonlySignal<readonly FeedEntry[]> = computed(() =>
    this.pool.state.value.items.slice(0, PICKED),
  );
  /** The suggested people, with the error of any part. */
  readonly state: ReadonlySignal<PagedItems<ListedProfile>> = computed(() => {
    // The order matters when several parts have failed: the error of the people wins, then that of
    // the pool.
    const parts = [this.people, this.pool, this.followed];
    const failed = parts.find(({ state }) => state.value.error !== undefined);
    return { ...this.people.state.value, error: failed?.state.value.error };
  });

  constructor(
    gateway: Gateway,
    /** The live rooms of followed people. */
    private readonly followed: RemovableListState['followed'],
    private readonly relations: Pick<Relations, 'current' | 'followUser'>,
    private readonly failed: (error: unknown) => void,
  ) {
    const page = { path: wire.suggestedPath, size: PEOPLE_PAGE, readItem: readListedProfile };
    this.people = this.scope.own(
      new PagedList<ListedProfile>({
        // The filter runs when the answer arrives, not when the request is sent. A page may
        // therefore hold fewer than 18 people, while `next` still comes from the service.
        load: async (position, signal) => {
          const { items, next } = await requestPageWithSize(gateway, { ...page, position, signal });
          // Hide people who were followed after the request was sent.
          return { items: items.filter(({ profile }) => !relations.current(profile).followed), next };
        },
        keyOf: ({ profile }) => profile.id,
        freshMs: PEOPLE_FRESH_MS,
      }),
    );
    const room = { path: wire.roomsPath, size: ROOMS_TO_PICK_FROM, readItem: readFeedEntry };
    this.pool = this.scope.own(
      new PagedList<FeedEntry>({
        // The service's `next` is dropped, so the pool is a single page of up to 28 rooms and does
        // not grow.
        load: async (position, signal) => {
          const { items } = await requestPageWithSize(gateway, { ...room, position, signal });
          return { items, next: END_OF_LIST };
        },
        freshMs: ROOMS_FRESH_MS,
      }),
    );
  }

  get canShuffle(): boolean {
    return this.pool.state.value.items.length >= PICKED;
  }

  /**
   * Each list judges its own age, so one call may reload all, some or none of them.
   */
  refreshIfStale(): void {
    void this.followed.refreshIfStale();
    void this.people.refreshIfStale();
    void this.pool.refreshIfStale();
  }

  /** Fails when any of its parts fails. */
  async refresh(): Promise<LoadOutcome> {
    // All three start together, and the outcome is known only when the slowest has finished. One
    // failure does not stop the others from updating their lists.
    const parts = [this.people.refresh(), this.followed.refresh(), this.pool.refresh()];
    const outcomes = await Promise.all(parts);
    return outcomes.includes(LoadOutcome.failure) ? LoadOutcome.failure : LoadOutcome.success;
  }

  loadMore(): Promise<LoadOutcome> {
    return this.people.loadMore();
  }

  /** Picks four other rooms at random. */
  shuffleFourPosts(): void {
    if (!this.canShuffle) return;
    this.pool.change((rooms) => {
      // Each round takes one random room out of a copy, so none comes twice. From 1 to 6, a first
      // draw at index 2 gives 3 and leaves 1, 2, 4, 5 and 6. There are as many rounds as rooms, so
      // the copy never runs out early.
      const left = [...rooms];
      return rooms.map(() => left.splice(Math.floor(Math.random() * left.length), 1)[0]!);
    });
  }

  /** Follows a person and removes them from the suggestions. */
  async follow({ profile }: ListedProfile): Promise<void> {
    // The follow starts first, so that the relations can know of it before the list changes or
    // reloads. The list also gets the pending request along with the change.
    const request = this.relations.followUser(profile.id);
    this.people.change((people) => people.filter((one) => one.profile.id !== profile.id), request);
    // The refresh does not wait for the follow to be answered. Should the service still suggest
    // this person, the filter in `load` removes them.
    if (this.people.state.peek().items.length === 0) void this.people.refresh();
    try {
      await request;
    } catch (error) {
      // The error goes to the callback, so a failed request does not make this method reject.
      this.failed(error);
    }
  }

  release(): void {
    this.scope.release();
  }
}
