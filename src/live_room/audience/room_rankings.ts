import { LatestOnly } from '#core/latest_only.ts';
import { PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { CategoryUserEntry } from '#data/rooms/room_lists.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import { type OwnRankSummary, RankingCategory } from './ranking_page.ts';

const rankingTabs = RankingCategory.members.filter((category) => category !== RankingCategory.visit);

/** The top givers of a room in one period, loaded page by page. */
export class RoomRanking {
  private readonly ownHolder = new ValueHolder<OwnRankSummary | null>(null);
  /** The room has reported gifts since the ranking was requested. */
  private stale = false;

  readonly own: ReadonlySignal<OwnRankSummary | null> = this.ownHolder;
  readonly list: PagedList<CategoryUserEntry>;

  constructor(
    readonly category: RankingCategory,
    room: Pick<RoomStateHolder, 'requests'>,
  ) {
    this.list = new PagedList({
      keyOf: ({ user }) => user.id,
      load: async (position, signal) => {
        if (position === 0) this.stale = false; // the answer may not include gifts that come from now on
        const page = await room.requests.ranking(category, position);
        if (!signal.aborted) this.ownHolder.value = page.own;
        return page;
      },
    });
  }

  /** Today's ranking changes by the minute, and the week's does in its first days. */
  needsRefreshOnShow(now = new Date()): boolean {
    if (this.category === RankingCategory.day) return true;
    const weekBegins = now.getDay() >= 1 && now.getDay() <= 3;
    if (this.category === RankingCategory.week && weekBegins) return true;
    return this.stale || this.list.state.peek().items.length === 0;
  }

  markStale(): void {
    this.stale = true;
  }

  release(): void {
    this.list.release();
    this.ownHolder.release();
  }
}

/** All rankings of a room's top givers. Loaded rankings are kept until the person leaves the room. */
export class RoomRankings {
  private readonly scope = new Scope();
  private readonly podiumLoads = this.scope.own(new LatestOnly());
  private readonly podiumHolder = this.scope.own(new ValueHolder<readonly CategoryUserEntry[]>([]));

  readonly podium: ReadonlySignal<readonly CategoryUserEntry[]> = this.podiumHolder;
  readonly tabs: readonly RoomRanking[];

  constructor(private readonly room: Pick<RoomStateHolder, 'requests' | 'worker'>) {
    this.tabs = rankingTabs.map((category) => this.scope.own(new RoomRanking(category, room)));
    this.scope.own(
      room.worker.updates.listen(({ gifts }) => {
        if (gifts) for (const ranking of this.tabs) ranking.markStale();
      }),
    );
  }

  /** Loads the podium. On failure the last one stays. */
  async loadCategoryEntries(): Promise<void> {
    const turn = this.podiumLoads.begin();
    const givers = await this.room.requests.podium().catch(() => null);
    if (givers && turn.current) this.podiumHolder.value = givers;
  }

  release(): void {
    this.scope.release();
  }
}
