/*
 * Drives the whole card in a layer, with its data sources replaced by small objects. Tests set
 * `loaded`, which the default load answers with, and `known`, the cached profile that the card
 * watches; while `known` is undefined, the card shows the profile it was given. The default load
 * does not fill `known`, so tests that need the card to change set it themselves. Taps are then
 * checked through the calls that the mocks recorded.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { Relations } from '#account/people/relations.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readCurrentUserProfile } from '#data/people/current_user_profile.ts';
import { viewDataOf } from '#data/people/profile_details.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { currentUserWire } from '#data/people/wire.ts';
import { Platform } from '#platform/platform.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { LinkOpener } from '../links/open_link.ts';
import { texts } from '../texts.ts';
import { ProfileCard } from './profile_card.tsx';

const actions = { onChat: vi.fn(), onProfile: vi.fn(), onMention: vi.fn() };
const open = vi.fn();
const followUser = vi.fn(async () => {});
const removeRelation = vi.fn(async () => {});
const loadUserProfileIntoCache = vi.fn(async () => viewDataOf(loaded));
let known: ValueHolder<UserProfile | undefined>;
let loaded: UserProfile;

/**
 * Has no chat id, unlike `loaded`, so opening a chat needs a load first.
 */
const person = newUserProfile({ id: '7', displayName: '小雨', followed: false, level: 3 });

beforeEach(() => {
  vi.clearAllMocks();
  // Clearing the mocks drops their calls but keeps an implementation that a test put in, so the
  // default load is set again.
  loadUserProfileIntoCache.mockImplementation(async () => viewDataOf(loaded));
  known = new ValueHolder<UserProfile | undefined>(undefined);
  loaded = { ...person, aliasId: '807' };
});

function place(masked = false, given = person) {
  const settings = readCurrentUserProfile({ [currentUserWire.levelUrl]: 'https://a.example/level' });
  // `Relations.current` hands the profile back unchanged, so a follow in these tests does not
  // alter what the card shows.
  const holders = releaseAfterTest(new HolderScope())
    .lend(Platform, { clipboard: {} } as never)
    .lend(AccountStateStore, { userId: '1' } as never)
    .lend(CurrentUserStore, { profile: new ValueHolder(settings) } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never)
    .lend(Relations, { current: (profile: unknown) => profile, followUser, removeRelation } as never)
    .lend(LinkOpener, { open } as never)
    .lend(ProfileCache, {
      watchUserProfile: () => known,
      loadUserProfileIntoCache,
    } as never);
  const layers = new LayerStack();
  void layers.push(() => <ProfileCard profile={given} masked={masked} {...actions} />);
  return render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
}

test('shows the loaded profile, and follows the person, also with a double tap', async () => {
  const view = place();
  await expect.element(view.getByText('小雨')).toBeVisible();
  known.value = newUserProfile({ ...loaded, displayName: '小雨点', location: '三亚' });
  await expect.element(view.getByText('小雨点')).toBeVisible();
  await expect.element(view.getByText('三亚')).toBeVisible();
  // Nothing here marks the person as followed between the two taps, so the single call shows that
  // the second one was dropped.
  await view.getByRole('button', { name: texts.follow, exact: true }).dblClick();
  expect(followUser.mock.calls).toEqual([['7', undefined]]);
  await view.getByRole('button', { name: 'Lv.3' }).click();
  expect(open).toHaveBeenCalledWith('https://a.example/level', { asPage: false });
});

test('the counts fade in for new data only, not for the answer to a follow', async () => {
  known.value = { ...loaded, followingCount: 3 };
  const view = place();
  const counts = () => view.element().querySelector('.counts');
  await expect.poll(counts).not.toBeNull();
  const shown = counts();
  // The first step repeats the same data in a new object, the second changes only `followed`, and
  // the third repeats that. The pause lets each value render before the next replaces it.
  for (const followed of [false, true, true]) {
    known.value = { ...known.value, followed };
    await delay(50);
  }
  // A new arrival changes the key of the section, which replaces its element. Finding the same
  // element therefore means that the section was not built again.
  expect(counts()).toBe(shown);
  known.value = { ...known.value, followingCount: 4 };
  await expect.poll(counts).not.toBe(shown);
});

test('a person can be followed once the service answers, also after a failure', async () => {
  // The first load fails, and the retry delivers a profile with `followed` false, which ends the
  // wait and enables the button.
  loadUserProfileIntoCache
    .mockRejectedValueOnce(new Error('unreachable'))
    .mockImplementationOnce(async () => {
      known.value = loaded;
      return viewDataOf(loaded);
    });
  const view = place(false, { ...person, followed: null });
  await expect.element(view.getByRole('progressbar')).toBeVisible();
  await view.getByRole('button', { name: texts.follow, exact: true }).click();
  expect(followUser).toHaveBeenCalledOnce();
});

test('a tap that was meant for the waiting button does not unfollow a person', async () => {
  const answer = Promise.withResolvers<void>();
  loadUserProfileIntoCache.mockImplementation(async () => {
    await answer.promise;
    known.value = { ...loaded, followed: true };
    return viewDataOf(known.value);
  });
  const view = place(false, { ...person, followed: null });
  // The waiting button is disabled, so the click must be forced to land on it.
  await view.getByRole('progressbar').click({ force: true });
  answer.resolve();
  const button = view.getByRole('button', { name: texts.followed });
  await button.click();
  // The button now unfollows, and a tap so soon after the change is ignored. Once `SEEN_MS` has
  // passed, the same tap counts.
  expect(removeRelation).not.toHaveBeenCalled();
  await delay(SEEN_MS);
  await button.click();
  expect(removeRelation).toHaveBeenCalledOnce();
});

// Both answers leave `followed` null. Once the load has ended, the button still offers to follow,
// since `!null` is true.
test.each([
  ['refuses', () => Promise.reject(refusal(500))],
  ['does not tell', async () => viewDataOf({ ...person, followed: null })],
])('a person can be followed although it is unknown whether they are: the service %s', async (_, load) => {
  loadUserProfileIntoCache.mockImplementation(load);
  const view = place(false, { ...person, followed: null });
  await view.getByRole('button', { name: texts.follow, exact: true }).click();
  expect(followUser).toHaveBeenCalledOnce();
});

test('loads the chat id before it opens a chat', async () => {
  const view = place();
  await view.getByRole('button', { name: texts.write }).click();
  await expect.poll(() => actions.onChat.mock.calls).toEqual([[loaded]]);
});

test('shows little of a person who hides who they are', async () => {
  const view = place(true);
  await expect.element(view.getByText(texts.maskedName)).toBeVisible();
  // By now the masked name is on the page, so a button or name that is not found is really absent
  // and not just late.
  expect([view.getByRole('button').elements(), view.getByText('小雨').elements()]).toEqual([[], []]);
});
