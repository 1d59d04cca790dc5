import type { Relations } from '#account/relations.ts';
import { accountRequests as wire } from '#account/wire.ts';
import { END_OF_LIST, PagedList } from '#core/paged_list.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { readUserProfileFromMap, type UserProfile } from '#data/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';

/** The service shows no more than the latest ones. */
export const MOST_FOLLOWERS = 66;

/** The latest of those who follow the signed-in person. */
export class Followers {
  private readonly cut = new ValueHolder(false);
  private readonly opened = new ValueHolder<string | null>(null);

  readonly list: PagedList<UserProfile>;
  /** There may be more than the list shows. */
  readonly capReached: ReadonlySignal<boolean> = this.cut;
  /** The id of the one whose button for blocking is open. */
  readonly expanded: ReadonlySignal<string | null> = this.opened;

  constructor(
    gateway: Pick<Gateway, 'request'>,
    private readonly relations: Pick<Relations, 'beginRequest' | 'setUserRelation'>,
  ) {
    const page = { path: wire.followersPath, size: MOST_FOLLOWERS, readItem: readUserProfileFromMap };
    this.list = new PagedList({
      load: async (position, signal) => {
        const learn = relations.beginRequest();
        const { items } = await requestPageWithSize(gateway, { ...page, position, signal });
        learn(items);
        if (!signal.aborted) this.cut.value = items.length >= MOST_FOLLOWERS;
        return { items, next: END_OF_LIST };
      },
    });
  }

  collapse(): void {
    this.opened.value = null;
  }

  /** The first tap only says what the second one will do. True when the person is blocked. */
  async block({ id }: UserProfile): Promise<boolean> {
    if (this.opened.peek() !== id) {
      this.opened.value = id;
      return false;
    }
    this.collapse();
    await this.relations.setUserRelation(id, true);
    this.list.change((people) => people.filter((one) => one.id !== id));
    return true;
  }

  release(): void {
    this.list.release();
    this.cut.release();
    this.opened.release();
  }
}
