/*
 * Renders the followers page with one ordinary and one masked person, and follows a tap on each.
 * Navigation is replaced by a recorder of user ids, so the test can tell a page that opened from a
 * tap that only brought up a message.
 */
import { expect, test } from 'vitest';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Relations } from '#account/people/relations.ts';
import { accountRequests as wire } from '#account/wire.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { END_OF_LIST } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { profileWire } from '#data/people/wire.ts';
import { Gateway } from '#net/gateway.ts';
import { pageWire } from '#net/request_page.ts';
import { Navigation } from '#shared/navigation/navigation.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { FollowersPage } from './followers_page.tsx';
import { texts } from './texts.ts';

test('a tap opens a follower’s page, but not that of somebody who hides who they are', async () => {
  // Neither person is followed, so masking alone accounts for the missing follow button in the
  // second row.
  const people = [
    { [profileWire.userId]: '7', [profileWire.displayName]: '小雨' },
    { [profileWire.userId]: '8', [profileWire.displayName]: '林间', [profileWire.masked]: true },
  ].map((person) => ({ ...person, [profileWire.followed]: false }));
  const opened: unknown[] = [];
  // The answer holds everybody in one page; two people are far below the cap, so no footer about
  // it appears either.
  const followers = { [pageWire.next]: END_OF_LIST, [pageWire.items]: people };
  const holders = releaseAfterTest(new HolderScope())
    .lend(Gateway, new FakeGateway({ [wire.followersPath]: followers }))
    .lend(Navigation, {
      // Keeps only the user id of each push and ignores the route.
      push: (_: unknown, values: { userId: string }) => opened.push(values.userId),
    } as never)
    .lend(AccountStateStore, {
      accountRecord: new ValueHolder(null),
      markStale: () => {},
      refreshIfStale: async () => {},
    } as never)
    .lend(CurrentUserStore, { profile: new ValueHolder(null) } as never)
    .lend(MaterialCatalogStore, { catalogue: new ValueHolder(null) } as never)
    .lend(Relations, { current: (profile: unknown) => profile, beginRequest: () => () => {} } as never);
  const layers = new LayerStack();
  void layers.push(() => <FollowersPage />);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );

  await expect.element(view.getByText(texts.followPerson, { exact: true })).toBeVisible(); // only one
  // The masked row is found by the shared placeholder name, not by the name the service sent.
  await view.getByRole('button', { name: sharedTexts.maskedName, exact: true }).click();
  // The tap is answered with a message, which shows that the press was handled and not just lost.
  await expect.element(view.getByText(texts.maskedPerson)).toBeVisible();
  await view.getByRole('button', { name: '小雨', exact: true }).click();
  // An exact match with one id also proves that the earlier tap on the masked person opened
  // nothing.
  await expect.poll(() => opened).toEqual(['7']);
  // Looks through the text of the whole view, so neither the real name nor the id line of the
  // masked person may appear anywhere in it.
  expect(view.element().textContent).not.toMatch(/林间|ID：8/);
});
