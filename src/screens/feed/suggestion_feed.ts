import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { Relations } from '#account/people/relations.ts';
import { accountRequests as wire } from '#account/wire.ts';
import { type Age, ageFromNow, neverYet } from '#core/age.ts';
import { latestOnly } from '#core/latest_only.ts';
import { LoadOutcome, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type ListedProfile, readListedProfile } from '#data/people/listed_profile.ts';
import { type FeedEntry, readFeedEntry } from '#data/rooms/feed_entry.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';

const PEOPLE_PAGE = 18;
const ROOMS_TO_PICK_FROM = 28;
const PICKED = 4;
const PEOPLE_FRESH_MS = 300_000;
const ROOMS_FRESH_MS = 30_000;

/** Suggested people, live rooms of followed people, and a random choice of other rooms. */
export class SuggestionFeed {
  private readonly scope = new Scope();
  private readonly loads = this.scope.own(latestOnly());
  private readonly picksHolder = this.scope.own(new ValueHolder<readonly FeedEntry[]>([]));
  private pool: readonly FeedEntry[] = [];
  private poolAge: Age = neverYet;
  private peopleAge: Age = neverYet;

  readonly people: PagedList<ListedProfile>;
  readonly picks: ReadonlySignal<readonly FeedEntry[]> = this.picksHolder;

  constructor(
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly rooms: Pick<RemovableListState, 'reloadPostPool'>,
    private readonly relations: Pick<Relations, 'current' | 'followUser'>,
    private readonly failed: (error: unknown) => void,
  ) {
    const page = { path: wire.suggestedPath, size: PEOPLE_PAGE, readItem: readListedProfile };
    this.people = this.scope.own(
      new PagedList<ListedProfile>({
        load: async (position, signal) => {
          const { items, next } = await requestPageWithSize(gateway, { ...page, position, signal });
          // Hide people who were followed after the request was sent.
          return { items: items.filter(({ profile }) => !relations.current(profile).followed), next };
        },
        keyOf: ({ profile }) => profile.id,
        onError: failed,
      }),
    );
  }

  get canShuffle(): boolean {
    return this.pool.length >= PICKED;
  }

  /** Call when the page comes into sight: reloads outdated parts. */
  async seen(): Promise<void> {
    void this.rooms.reloadPostPool();
    if (this.peopleAge() > PEOPLE_FRESH_MS) void this.loadPeople();
    if (this.poolAge() > ROOMS_FRESH_MS) await this.loadRooms();
  }

  /** Fails when any of its parts fails. */
  async refresh(): Promise<LoadOutcome> {
    const parts = [this.loadPeople(), this.rooms.reloadPostPool(), this.loadRooms()];
    const outcomes = await Promise.all(parts);
    return outcomes.includes(LoadOutcome.failure) ? LoadOutcome.failure : LoadOutcome.success;
  }

  /** Picks four other rooms at random. */
  shuffleFourPosts(): void {
    if (!this.canShuffle) return;
    const left = [...this.pool];
    this.picksHolder.value = Array.from(
      { length: PICKED },
      () => left.splice(Math.floor(Math.random() * left.length), 1)[0]!,
    );
  }

  /** Follows a person and removes them from the suggestions. */
  async follow({ profile }: ListedProfile): Promise<void> {
    this.people.change((people) => people.filter((one) => one.profile.id !== profile.id));
    if (this.people.state.peek().items.length === 0) void this.people.refresh();
    try {
      await this.relations.followUser(profile.id);
    } catch (error) {
      this.failed(error);
    }
  }

  release(): void {
    this.scope.release();
  }

  private async loadPeople(): Promise<LoadOutcome> {
    const outcome = await this.people.refresh();
    if (outcome === LoadOutcome.success || outcome === LoadOutcome.noMore) this.peopleAge = ageFromNow();
    return outcome;
  }

  private async loadRooms(): Promise<LoadOutcome> {
    const turn = this.loads.begin();
    const page = { path: wire.roomsPath, position: 0, size: ROOMS_TO_PICK_FROM, readItem: readFeedEntry };
    try {
      const { items } = await requestPageWithSize(this.gateway, { ...page, signal: turn.signal });
      if (!turn.current) return LoadOutcome.nothing;
      this.poolAge = ageFromNow();
      this.pool = items;
      this.picksHolder.value = items.slice(0, PICKED);
      return LoadOutcome.success;
    } catch (error) {
      if (!turn.current) return LoadOutcome.nothing;
      this.failed(error);
      return LoadOutcome.failure;
    }
  }
}
