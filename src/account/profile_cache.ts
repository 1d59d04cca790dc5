import { batch } from '@preact/signals-core';
import { joinPending } from '#core/async_cache.ts';
import { Emitter, type Events } from '#core/emitter.ts';
import { LruMap } from '#core/lru_map.ts';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { type ProfileViewData, readProfileViewData } from '#data/profile_details.ts';
import { copyUserProfile, readUserProfileList, type UserProfile } from '#data/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import { followSession, type Session, type SessionFollower } from './follow_session.ts';
import type { Relations } from './relations.ts';
import { accountRequests as wire } from './wire.ts';

const KEPT_PROFILES = 100;

/** The profiles seen last, by id and by alias id. Whoever asks for the same people at once shares one request. */
export class ProfileCache {
  private readonly scope = new Scope();
  private readonly profiles = new LruMap<string, UserProfile>(KEPT_PROFILES);
  private readonly idsByAlias = new Map<string, string>();
  private readonly revision = new ValueHolder(0);
  private readonly changed = new Emitter<UserProfile>();
  private readonly pendingProfiles = new Map<string, Promise<ProfileViewData>>();
  private readonly pendingLookups = new Map<string, Promise<ReadonlyMap<string, UserProfile>>>();
  private readonly follower: SessionFollower;

  /** Each profile that arrives or changes, whoever is signed in. */
  readonly changes: Events<UserProfile> = this.changed;

  constructor(
    session: Session,
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly relations: Pick<Relations, 'current' | 'relationChanges'>,
  ) {
    this.scope.own(this.changed);
    // What a profile tells (followed or not, masked or not) is told to one viewer.
    this.follower = this.scope.own(followSession(session, { onOut: () => this.clear() }));
    this.scope.own(
      relations.relationChanges.listen(({ userId, followed }) => {
        const profile = this.profiles.get(userId);
        if (!profile || profile.followed === followed) return;
        this.cacheUserProfile(copyUserProfile(profile, { followed }));
      }),
    );
  }

  /** The person's profile if it is here. A view that reads it stays up to date. */
  find(userId: string): UserProfile | undefined {
    void this.revision.value;
    const profile = this.profiles.get(userId);
    return profile && this.relations.current(profile);
  }

  findByAlias(aliasId: string): UserProfile | undefined {
    return this.find(this.idsByAlias.get(aliasId) ?? '');
  }

  cacheUserProfile(profile: UserProfile): void {
    this.profiles.set(profile.id, profile);
    if (profile.aliasId) this.idsByAlias.set(profile.aliasId, profile.id);
    this.revision.update((count) => count + 1);
    this.changed.emit(profile);
  }

  /** The profile that is here, or else the gateway's. */
  async lookupCachedOrLoad(userId: string): Promise<UserProfile> {
    return this.find(userId) ?? (await this.loadUserProfileIntoCache(userId)).profile;
  }

  /** The gateway's present answer, with what a profile page shows beside the profile. */
  loadUserProfileIntoCache(userId: string): Promise<ProfileViewData> {
    return joinPending(this.pendingProfiles, userId, () => this.requestProfileData(userId));
  }

  /** The people whom the alias ids name. Those whom nobody knows are missing from the answer. */
  fetchUserProfilesByIds(aliasIds: Iterable<string>): Promise<ReadonlyMap<string, UserProfile>> {
    const distinct = [...new Set(aliasIds)].filter(Boolean).sort();
    return joinPending(this.pendingLookups, distinct.join(), () => this.resolveUserProfiles(distinct));
  }

  release(): void {
    this.clear();
    this.scope.release();
  }

  private async requestProfileData(userId: string): Promise<ProfileViewData> {
    const { signedIn } = this.follower;
    const params = { [wire.userId]: userId, [wire.parts]: wire.allParts };
    const call = { kind: 'signed', path: wire.profilePath, params, repeatable: true } as const;
    const viewData = await this.gateway.request({ ...call, signal: signedIn?.signal }, readProfileViewData);
    if (signedIn?.current) this.cacheUserProfile(viewData.profile);
    return viewData;
  }

  private async resolveUserProfiles(aliasIds: readonly string[]): Promise<ReadonlyMap<string, UserProfile>> {
    const found = new Map<string, UserProfile>();
    const missing: string[] = [];
    for (const aliasId of aliasIds) {
      const profile = this.findByAlias(aliasId);
      if (profile) found.set(aliasId, profile);
      else missing.push(aliasId);
    }
    if (missing.length === 0) return found;

    const { signedIn } = this.follower;
    const params = { [wire.aliasIds]: missing.join() };
    const call = { kind: 'signed', path: wire.profilesPath, params, repeatable: true } as const;
    const received = await this.gateway.request({ ...call, signal: signedIn?.signal }, readUserProfileList);
    batch(() => {
      for (const profile of received) {
        if (signedIn?.current) this.cacheUserProfile(profile);
        if (profile.aliasId) found.set(profile.aliasId, profile);
      }
    });
    return found;
  }

  private clear(): void {
    this.profiles.clear();
    this.idsByAlias.clear();
    this.pendingProfiles.clear();
    this.pendingLookups.clear();
    this.revision.update((count) => count + 1);
  }
}
