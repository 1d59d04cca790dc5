import { Emitter, type Events } from '#core/emitter.ts';
import { END_OF_LIST, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { type ListedProfile, readListedProfile } from '#data/people/listed_profile.ts';
import { copyUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { ask, type Gateway, GatewayError, isRefusal } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import { followSession, type Session, type SessionFollower } from '../session/follow_session.ts';
import { accountRequests as wire } from '../wire.ts';

export interface RelationChange {
  readonly userId: UserId;
  readonly followed: boolean;
}

/** A follow or unfollow that was requested. Compared by identity: there may be several for one person. */
type Mark = Pick<RelationChange, 'followed'>;
type Marks = ReadonlyMap<UserId, Mark>;
type Known = Pick<UserProfile, 'id' | 'followed'>;

/** The code for a person who is already followed, or already unfollowed. */
const ALREADY_SO = 13021;

const PAGE_SIZE = 20;
const FRESH_MS = 30_000;

/**
 * The follows of the signed-in person. A change shows at once in all views that pass their profile through
 * `current`, and is reverted when the gateway refuses.
 */
export class Relations {
  private readonly scope = new Scope();
  private readonly asked = new ValueHolder<Marks>(new Map());
  private readonly agreed = new ValueHolder<Marks>(new Map());
  private readonly relationChangesEmitter = new Emitter<RelationChange>();
  private readonly follower: SessionFollower;

  /** Emits after the gateway has accepted a change. */
  readonly relationChanges: Events<RelationChange> = this.relationChangesEmitter;

  /** The people whom the signed-in person follows, latest first. */
  readonly listedProfiles: PagedList<ListedProfile>;

  constructor(
    session: Session,
    private readonly gateway: Gateway,
    private readonly account: Pick<
      AccountStateStore,
      'asked' | 'countFollowing' | 'markStale' | 'refreshCurrentUser'
    >,
    private readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>,
  ) {
    const list = { path: wire.followedPath, size: PAGE_SIZE, readItem: readListedProfile };
    this.listedProfiles = this.scope.own(
      new PagedList<ListedProfile>({
        load: async (position, signal) => {
          const learn = this.beginRequest();
          const page = await requestPageWithSize(gateway, { ...list, position, signal });
          const listed = page.items.map(({ profile }) => profile);
          const complete = position === 0 && page.next === END_OF_LIST;
          learn(complete ? [...listed, ...this.missingFrom(listed)] : listed);
          return page;
        },
        keyOf: ({ profile }) => profile.id,
        freshMs: FRESH_MS, // the person may have changed it on another device
        onRefreshed: () => account.markStale(), // it has their number, which must match
      }),
    );
    this.scope.own(this.relationChangesEmitter);
    this.follower = this.scope.own(
      followSession(session, {
        onOut: () => {
          this.asked.value = new Map();
          this.agreed.value = new Map();
          this.listedProfiles.reset();
        },
      }),
    );
  }

  /** Applies recent follows to a profile. Views that read it stay up to date. */
  current<T extends UserProfile>(profile: T): T {
    const mark = this.asked.value.get(profile.id) ?? this.agreed.value.get(profile.id);
    return !mark || mark.followed === profile.followed ? profile : copyUserProfile(profile, mark);
  }

  /**
   * Call this before requesting people from the gateway, and pass the answer to the returned function. The
   * answer wins over earlier follows here: the person may have changed them on another device.
   */
  beginRequest(): (answered: Iterable<Known>) => void {
    const before = this.agreed.peek();
    return (answered) => {
      for (const { id, followed } of answered) {
        const mark = before.get(id);
        if (!mark || mark !== this.agreed.peek().get(id)) continue;
        if (followed === null || followed === mark.followed) continue;
        this.agreed.update((marks) => withMark(marks, [id], { followed }));
        this.relationChangesEmitter.emit({ userId: id, followed });
      }
    };
  }

  /** Follows a person. `source` tells the service what led there, for example a post's id. */
  followUser(userId: UserId, source?: string): Promise<void> {
    return this.setFollowed([userId], true, source);
  }

  /** Follows several people with one request. */
  async followUsers(userIds: readonly UserId[]): Promise<void> {
    if (userIds.length > 0) await this.setFollowed(userIds, true, wire.selection);
  }

  /** Unfollows a person. */
  removeRelation(userId: UserId, source?: string): Promise<void> {
    return this.setFollowed([userId], false, source);
  }

  /**
   * Blocks or unblocks a person. Blocked people cannot write to the signed-in person, and no longer follow
   * them.
   */
  setUserRelation(userId: UserId, blocked: boolean): Promise<void> {
    const path = blocked ? wire.blockPath : wire.unblockPath;
    const params = { [wire.userId]: userId, [wire.reason]: 0 };
    const changes = [`block ${userId}`];
    return ask(this.gateway, { path, params, changes, signal: this.follower.signedIn?.signal });
  }

  release(): void {
    this.scope.release();
  }

  /** Returns the people marked as followed who are missing from the complete list. */
  private missingFrom(all: readonly Known[]): Known[] {
    const ids = new Set(all.map(({ id }) => id));
    return [...this.agreed.peek().keys()].filter((id) => !ids.has(id)).map((id) => ({ id, followed: false }));
  }

  /** Whether the person is in the loaded list. Whoever was unfollowed stays there, in their place. */
  private lists(userId: UserId): boolean {
    return this.listedProfiles.state.peek().items.some(({ profile }) => profile.id === userId);
  }

  private async setFollowed(userIds: readonly UserId[], followed: boolean, source?: string): Promise<void> {
    const { signedIn } = this.follower;
    const mark: Mark = { followed };
    const report = (outcome: string, failure?: number) => {
      for (const contentId of userIds) {
        const direction = followed ? 'follow' : 'unfollow';
        this.telemetry.reportEventIfEnabled('follow', { contentId, outcome, failure, source: direction });
      }
    };

    this.asked.update((marks) => withMark(marks, userIds, mark));
    const { asked } = this.account;
    try {
      const request = this.sendFollowRequest(userIds, followed, signedIn?.signal, source);
      const answer = request.then(() => false, acceptAlreadySo);
      if (!followed) this.listedProfiles.leftService(userIds.length, answer);
      const already = await answer;
      if (!signedIn?.current) return;
      this.agreed.update((marks) => withMark(marks, userIds, mark));
      for (const userId of userIds) this.relationChangesEmitter.emit({ userId, followed });
      if (followed && !userIds.every((id) => this.lists(id))) this.listedProfiles.markStale();
      // The number may include the change by now: after an earlier try whose answer was lost, or a load in the meantime.
      if (already || this.account.asked !== asked) this.account.refreshCurrentUser().catch(() => {});
      else this.account.countFollowing(followed ? userIds.length : -userIds.length);
      report(already ? 'already' : 'success');
    } catch (error) {
      const replaced = error instanceof GatewayError && error.cancelled;
      if (signedIn?.current && !replaced) report('fail', isRefusal(error) ? error.code : undefined);
      throw error;
    } finally {
      this.asked.update((marks) => new Map([...marks].filter(([, one]) => one !== mark)));
    }
  }

  private sendFollowRequest(
    userIds: readonly UserId[],
    followed: boolean,
    signal: AbortSignal | undefined,
    source: string | undefined,
  ): Promise<void> {
    const path = followed ? wire.followPath : wire.unfollowPath;
    const params = { [wire.userId]: userIds.join(','), [wire.source]: source };
    const changes = userIds.map((userId) => `follow ${userId}`);
    return ask(this.gateway, { path, params, changes, replaces: true, signal });
  }
}

function acceptAlreadySo(error: unknown): true {
  if (isRefusal(error) && error.code === ALREADY_SO) return true;
  throw error;
}

function withMark(marks: Marks, userIds: readonly UserId[], mark: Mark): Marks {
  return new Map([...marks, ...userIds.map((userId) => [userId, mark] as const)]);
}
