import { batch, computed } from '@preact/signals-core';
import { type Age, ageOfAnswer } from '#core/age.ts';
import { joinPending } from '#core/async_cache.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { LruMap } from '#core/lru_map.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ChatId, UserId } from '#data/ids.ts';
import { type ProfileViewData, readProfileViewData } from '#data/people/profile_details.ts';
import { copyUserProfile, readUserProfileList, type UserProfile } from '#data/people/user_profile.ts';
import { ask, type Gateway } from '#net/gateway.ts';
import {
  followSession,
  type Session,
  type SessionFollower,
  type SignedIn,
} from '../session/follow_session.ts';
import { accountRequests as wire } from '../wire.ts';
import type { Relations } from './relations.ts';

const MAX_PROFILES = 100;
const FRESH_MS = 30_000;

type Found = ReadonlyMap<ChatId, UserProfile>;

/** A cache of recently used profiles, by id and by alias id. Simultaneous look-ups share one request. */
export class ProfileCache {
  private readonly scope = new Scope();
  private readonly idsByAlias = new Map<ChatId, UserId>();
  private readonly profiles = new LruMap<UserId, UserProfile>(MAX_PROFILES, (_, { aliasId }) => {
    if (aliasId) this.idsByAlias.delete(aliasId);
  });
  /** The ages of the cached profiles. */
  private readonly ages = new WeakMap<UserProfile, Age>();
  private readonly revision = new ValueHolder(0);
  private readonly changesEmitter = new Emitter<UserProfile>();
  private readonly pendingProfiles = new Map<UserId, Promise<ProfileViewData>>();
  private readonly pendingLookups = new Map<ChatId, Promise<UserProfile | undefined>>();
  /** The alias ids for the next request. */
  private nextLookup: { readonly aliasIds: ChatId[]; readonly found: Promise<Found> } | undefined;
  private readonly follower: SessionFollower;

  /** Emits every profile that is loaded or changed, in every session. */
  readonly changes: Events<UserProfile> = this.changesEmitter;

  constructor(
    session: Session,
    private readonly gateway: Gateway,
    private readonly relations: Pick<Relations, 'beginRequest' | 'current' | 'relationChanges'>,
  ) {
    this.scope.own(this.changesEmitter);
    // Profiles depend on the viewer (followed, masked), so a sign-out clears them.
    this.follower = this.scope.own(followSession(session, { onOut: () => this.clear() }));
    this.scope.own(
      relations.relationChanges.listen(({ userId, followed }) => {
        const profile = this.profiles.get(userId);
        if (!profile || profile.followed === followed) return;
        this.cacheUserProfile(copyUserProfile(profile, { followed }), this.ages.get(profile));
      }),
    );
  }

  /** The cached profile, if any. Views that read it stay up to date. */
  find(userId: UserId): UserProfile | undefined {
    void this.revision.value;
    const profile = this.profiles.get(userId);
    return profile && this.relations.current(profile);
  }

  findByAlias(aliasId: ChatId): UserProfile | undefined {
    return this.find(this.idsByAlias.get(aliasId) ?? '');
  }

  cacheUserProfile(profile: UserProfile, age: Age = ageOfAnswer()): void {
    this.profiles.set(profile.id, profile);
    this.ages.set(profile, age);
    if (profile.aliasId) this.idsByAlias.set(profile.aliasId, profile.id);
    this.revision.update((count) => count + 1);
    this.changesEmitter.emit(profile);
  }

  /** Returns the cached profile, or loads it. An outdated one is returned only if loading fails. */
  async lookupCachedOrLoad(userId: UserId): Promise<UserProfile> {
    const cached = this.profiles.get(userId);
    if (cached && this.ages.get(cached)!() < FRESH_MS) return this.relations.current(cached);
    try {
      return (await this.loadUserProfileIntoCache(userId)).profile;
    } catch (error) {
      if (!cached) throw error;
      return this.relations.current(cached);
    }
  }

  /** A signal of the person's profile: first the cached one, then the gateway's, then every change. */
  watchUserProfile(userId: UserId): ReadonlySignal<UserProfile | undefined> {
    this.loadUserProfileIntoCache(userId).catch(() => {}); // the cached profile stays
    return computed(() => this.find(userId));
  }

  /** Loads the profile from the gateway, with the other data of a profile page. */
  loadUserProfileIntoCache(userId: UserId): Promise<ProfileViewData> {
    return joinPending(this.pendingProfiles, userId, () => this.requestProfileData(userId));
  }

  /** Loads profiles by alias ids; with `anew` also those in the cache. Unknown ids are missing from the result. */
  async fetchUserProfilesByIds(aliasIds: Iterable<ChatId>, { anew = false } = {}): Promise<Found> {
    const found = new Map<ChatId, UserProfile>();
    const distinct = [...new Set(aliasIds)].filter(Boolean);
    await Promise.all(
      distinct.map(async (aliasId) => {
        const known = anew ? undefined : this.findByAlias(aliasId);
        const profile = known ?? (await this.lookUp(aliasId));
        if (profile) found.set(aliasId, profile);
      }),
    );
    return found;
  }

  release(): void {
    this.clear();
    this.scope.release();
  }

  private async requestProfileData(userId: UserId): Promise<ProfileViewData> {
    const { signedIn } = this.follower;
    const params = { [wire.userId]: userId, [wire.parts]: wire.allParts };
    const call = { path: wire.profilePath, params, signal: signedIn?.signal };
    const learn = this.relations.beginRequest();
    const viewData = await ask(this.gateway, call, readProfileViewData);
    if (signedIn?.current) {
      this.cacheUserProfile(viewData.profile);
      learn([viewData.profile]);
    }
    return viewData;
  }

  private lookUp(aliasId: ChatId): Promise<UserProfile | undefined> {
    return joinPending(this.pendingLookups, aliasId, async () => {
      this.nextLookup ??= this.beginLookup();
      this.nextLookup.aliasIds.push(aliasId);
      return (await this.nextLookup.found).get(aliasId);
    });
  }

  private beginLookup() {
    const aliasIds: ChatId[] = [];
    const { signedIn } = this.follower;
    const requestAll = () => {
      this.nextLookup = undefined;
      return this.requestUserProfiles(aliasIds, signedIn);
    };
    return { aliasIds, found: Promise.resolve().then(requestAll) };
  }

  private async requestUserProfiles(aliasIds: readonly ChatId[], signedIn: SignedIn | null): Promise<Found> {
    const params = { [wire.aliasIds]: aliasIds.join() };
    const call = { path: wire.profilesPath, params, signal: signedIn?.signal };
    const learn = this.relations.beginRequest();
    const received = await ask(this.gateway, call, readUserProfileList);
    if (signedIn?.current) {
      batch(() => {
        for (const profile of received) this.cacheUserProfile(profile);
        learn(received);
      });
    }
    return new Map(received.flatMap((profile) => (profile.aliasId ? [[profile.aliasId, profile]] : [])));
  }

  private clear(): void {
    this.profiles.clear();
    this.idsByAlias.clear();
    this.pendingProfiles.clear();
    this.pendingLookups.clear();
    this.nextLookup = undefined;
    this.revision.update((count) => count + 1);
  }
}
