/*
 * Checks what another person's profile page shows before, during and after a load. `open` builds
 * the holder over a stubbed cache, notes its first state and starts the load, so each test can
 * compare the two states.
 */
import { expect, test } from 'vitest';
import { type ProfileViewData, viewDataOf } from '#data/people/profile_details.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { ProfileSectionKind, UserProfilePageHolder } from './profile_page_holder.ts';

const { information, items } = ProfileSectionKind;
const relations = { current: <T>(profile: T) => profile };
const cached = newUserProfile({ id: '7', displayName: '旧' });

function open(answer: UserProfile | Error, given?: UserProfile) {
  const loadUserProfileIntoCache = async (): Promise<ProfileViewData> => {
    if (answer instanceof Error) throw answer;
    return { ...viewDataOf(answer), hosting: true };
  };
  const holder = new UserProfilePageHolder(
    '7',
    given,
    { find: () => cached, loadUserProfileIntoCache },
    relations,
  );
  const before = holder.state.value;
  // No load has succeeded yet, so the age is `neverYet` and this starts one.
  holder.refreshIfStale();
  return { holder, before };
}

test.each([
  { hostLevel: null, sections: [information] },
  { hostLevel: 0, sections: [information] },
  { hostLevel: 1, sections: [information, items] },
])('a host level of $hostLevel gives $sections.length sections', async ({ hostLevel, sections }) => {
  // The sections depend on the loaded profile alone: null counts as 0, and the items section needs
  // a level above 0.
  const loaded = newUserProfile({ id: '7', displayName: '新', hostLevel });
  const { holder, before } = open(loaded);
  expect(before).toMatchObject({ own: false, viewData: { profile: cached }, sections: [] });
  await expect.poll(() => holder.state.value.sections).toEqual(sections);
  expect(holder.state.value.viewData).toMatchObject({ profile: loaded, hosting: true });
  holder.release();
});

test('a failed load changes nothing, nor does one that ends after the page is closed', async () => {
  const given = newUserProfile({ id: '7', displayName: '给' });
  const error = new Error('no answer');
  const failed = open(error, given);
  const left = open(newUserProfile({ id: '7' }));
  left.holder.release();
  // A timer runs after the pending promise callbacks, so both loads have ended by the time the
  // states are compared.
  await new Promise((resolve) => setTimeout(resolve));
  expect([failed.holder.state.value, failed.holder.failure.value]).toEqual([failed.before, error]);
  expect(failed.before.viewData?.profile).toBe(given);
  expect(left.holder.state.value).toEqual(left.before);
  failed.holder.release();
});
