import { expect, test, vi } from 'vitest';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { Relations } from '#account/people/relations.ts';
import { itemRequests } from '#account/wire.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { END_OF_LIST } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { viewDataOf } from '#data/people/profile_details.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { Gateway } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { Platform } from '#platform/platform.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { ProfilePage } from './profile_page.tsx';
import { texts } from './texts.ts';

/**
 * The id differs from the signed-in user's id, which is 1 in place, so ProfilePage takes the
 * branch for another person. Being unfollowed matters to the reload test, which waits for the
 * follow button.
 */
const person = newUserProfile({
  id: '7',
  aliasId: '807',
  displayName: '小雨',
  followed: false,
  hostLevel: 1,
});

/**
 * The cache finds nothing, so what the page shows has to come from load. The stubs hold only a few
 * fields and are cast to never, which turns off type checks: when the page starts to read another
 * field of a holder, it has to be added here by hand.
 */
function place(load: () => Promise<unknown>) {
  const noItems = { [pageWire.next]: END_OF_LIST, [pageWire.items]: [] };
  const holders = releaseAfterTest(new HolderScope())
    .lend(Platform, { clipboard: {} } as never)
    .lend(Gateway, new FakeGateway({ [itemRequests.userPath]: noItems }))
    .lend(Telemetry, {} as never)
    .lend(Navigation, {} as never)
    .lend(RemovableListState, {} as never)
    .lend(AccountStateStore, { userId: '1' } as never)
    .lend(CurrentUserStore, { profile: new ValueHolder(null) } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never)
    .lend(Relations, { current: (profile: unknown) => profile } as never)
    .lend(ProfileCache, { find: () => undefined, loadUserProfileIntoCache: load } as never);
  const layers = new LayerStack();
  // The page is pushed as a layer because it calls useLayer and needs a layer around it.
  void layers.push(() => <ProfilePage userId="7" />);
  return render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
}

test('after scrolling, the header leaves a bar with the name and the tabs', async () => {
  const view = place(async () => viewDataOf(person));
  const information = view.getByRole('tab', { name: texts.information });
  await expect.element(information).toBeVisible();
  // Measured again at each call, since expect.poll repeats it until the header has moved.
  const top = () => Math.round(information.element().closest('.tabs')!.getBoundingClientRect().top);
  const title = view.element().querySelector('.profile-title')!;
  expect([top(), getComputedStyle(title).opacity]).toEqual([360, '0']);

  // Far more than the 304 pixels between the full header of 360 and the bar of 56, so the header
  // ends fully collapsed.
  view.element().querySelector('.profile-information')!.scrollTop = 2000;
  await expect.poll(top).toBe(56);
  expect(getComputedStyle(title).opacity).toBe('1');
});

test('without scroll-driven animations, the header learns how far it has moved', async () => {
  // Answers false to every CSS query, which sends scrollOthersAlong into the branch that writes
  // --moved.
  vi.spyOn(CSS, 'supports').mockReturnValue(false);
  const view = place(async () => viewDataOf(person));
  await expect.element(view.getByRole('tab', { name: texts.information })).toBeVisible();
  const page = view.element().querySelector<HTMLElement>('.profile-page')!;
  // Half of the way: (360 - 56) / 2 is 152, and 152 / 304 gives the expected 0.5.
  page.querySelector('.profile-information')!.scrollTop = (360 - 56) / 2;
  await expect.poll(() => page.style.getPropertyValue('--moved')).toBe('0.5');
  vi.restoreAllMocks();
});

test('a profile that could not be loaded can be requested again', async () => {
  // Read anew at each load, so the first request fails and the one after the reload button
  // succeeds.
  let answers = false;
  const view = place(async () => {
    if (!answers) throw unreachable();
    return viewDataOf(person);
  });
  await expect.element(view.getByText(unreachable().message)).toBeVisible();
  answers = true;
  await view.getByRole('button', { name: kitTexts.reload }).click();
  await expect.element(view.getByRole('button', { name: texts.followPerson })).toBeVisible();
});

test('the page of a person who does not exist says so', async () => {
  const view = place(async () => {
    // The refusal's own message is expected on the page, not a general text for failures.
    throw refusal(404, '找不到这个人');
  });
  await expect.element(view.getByText('找不到这个人')).toBeVisible();
});
