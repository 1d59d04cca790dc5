import { computed, untracked } from '@preact/signals-core';
import { type Age, ageOfAnswer, neverYet } from '#core/age.ts';
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { UserId } from '#data/ids.ts';
import { type ProfileViewData, viewDataOf } from '#data/people/profile_details.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import type { ProfileCache } from './profile_cache.ts';
import type { Relations } from './relations.ts';

/** After this time the person may have changed their profile. */
const FRESH_MS = 30_000;

export const ProfileSectionKind = enumeration('ProfileSectionKind', { information: {}, items: {} });
export type ProfileSectionKind = MemberOf<typeof ProfileSectionKind>;

/** The state of a profile page. */
export interface DetailViewState {
  readonly own: boolean;
  /** Empty when signed out. */
  readonly userId: UserId;
  /** Null until a profile is known. */
  readonly viewData: ProfileViewData | null;
  readonly sections: readonly ProfileSectionKind[];
  /** A change of the person's own profile is under review. */
  readonly underReview: boolean;
}

/** The state of the person's own page, which follows the account. */
export function ownProfilePage(
  account: Pick<AccountStateStore, 'accountRecord' | 'userId'>,
): ReadonlySignal<DetailViewState> {
  return computed(() => {
    const record = account.accountRecord.value;
    return {
      own: true,
      userId: account.userId ?? '',
      viewData: record && { profile: record, ...record.details },
      sections: record ? ProfileSectionKind.members : [],
      underReview: record?.underReview ?? false,
    };
  });
}

/** Another person's profile page: first the known profile, then the gateway's. */
export class UserProfilePageHolder {
  private readonly viewData: ValueHolder<ProfileViewData | null>;
  private readonly sections = new ValueHolder<readonly ProfileSectionKind[]>([]);
  private readonly failureHolder = new ValueHolder<unknown>(null);
  private age: Age = neverYet;

  /** Why the last load has failed, else null. The page then shows the previously known data. */
  readonly failure: ReadonlySignal<unknown> = this.failureHolder;

  readonly state: ReadonlySignal<DetailViewState> = computed(() => {
    const viewData = this.viewData.value;
    const profile = viewData && this.relations.current(viewData.profile);
    return {
      own: false,
      userId: this.userId,
      viewData: viewData && profile && { ...viewData, profile },
      sections: this.sections.value,
      underReview: false,
    };
  });

  constructor(
    private readonly userId: UserId,
    given: UserProfile | undefined,
    private readonly profiles: Pick<ProfileCache, 'find' | 'loadUserProfileIntoCache'>,
    private readonly relations: Pick<Relations, 'current'>,
  ) {
    const profile = given ?? profiles.find(userId);
    this.viewData = new ValueHolder(profile ? viewDataOf(profile) : null);
  }

  refreshIfStale(): void {
    if (this.age() >= FRESH_MS) untracked(() => void this.loadOtherUserProfile());
  }

  async loadOtherUserProfile(): Promise<void> {
    const age = ageOfAnswer();
    try {
      const viewData = await this.profiles.loadUserProfileIntoCache(this.userId);
      const { information, items } = ProfileSectionKind;
      this.age = age;
      this.failureHolder.value = null;
      this.viewData.value = viewData;
      this.sections.value = (viewData.profile.hostLevel ?? 0) > 0 ? [information, items] : [information];
    } catch (error) {
      this.age = neverYet;
      this.failureHolder.value = error;
    }
  }

  release(): void {
    for (const holder of [this.viewData, this.sections, this.failureHolder]) holder.release();
  }
}
