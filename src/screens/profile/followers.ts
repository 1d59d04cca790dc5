import type { AccountStateStore } from '#account/account_state_store.ts';
import type { Relations } from '#account/people/relations.ts';
import { accountRequests as wire } from '#account/wire.ts';
import { END_OF_LIST, PagedList } from '#core/paged_list.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/people/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';

/** The service returns only this many, the latest ones. */
export const MAX_FOLLOWERS = 66;

/** The latest followers of the signed-in person. */
export class Followers {
  private readonly capReachedHolder = new ValueHolder(false);
  private readonly expandedHolder = new ValueHolder<UserId | null>(null);

  readonly list: PagedList<UserProfile>;
  /** Whether there may be more followers than the list has. */
  readonly capReached: ReadonlySignal<boolean> = this.capReachedHolder;
  /** Id of the person whose block button is expanded. */
  readonly expanded: ReadonlySignal<UserId | null> = this.expandedHolder;

  constructor(
    gateway: Gateway,
    private readonly relations: Pick<Relations, 'beginRequest' | 'setUserRelation'>,
    private readonly account: Pick<AccountStateStore, 'markStale'>,
  ) {
    const page = { path: wire.followersPath, size: MAX_FOLLOWERS, readItem: readUserProfileFromMap };
    this.list = new PagedList({
      load: async (position, signal) => {
        const learn = relations.beginRequest();
        const { items } = await requestPageWithSize(gateway, { ...page, position, signal });
        learn(items);
        if (!signal.aborted) this.capReachedHolder.value = items.length >= MAX_FOLLOWERS;
        return { items, next: END_OF_LIST };
      },
      onRefreshed: () => account.markStale(), // it has the number of followers, which must match
    });
  }

  collapse(): void {
    this.expandedHolder.value = null;
  }

  /** The first tap expands the button, the second one blocks. Returns true when the person is blocked. */
  async block({ id }: UserProfile): Promise<boolean> {
    if (this.expandedHolder.peek() !== id) {
      this.expandedHolder.value = id;
      return false;
    }
    this.collapse();
    await this.relations.setUserRelation(id, true);
    this.list.change((people) => people.filter((one) => one.id !== id));
    this.account.markStale(); // one follower less, also for somebody who has left the page
    return true;
  }

  release(): void {
    this.list.release();
    this.capReachedHolder.release();
    this.expandedHolder.release();
  }
}
