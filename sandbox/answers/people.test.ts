/*
 * Loads the client's account, people, catalogue, room and item stores through a gateway to a
 * running sandbox, and compares the results with the sandbox's world. Each test gets its own
 * sandbox, scope and session for the first person of that world. Anything the JSON readers report
 * as unreadable is collected during a test and fails it at the end, so the answers must match what
 * the client parses even where no expectation looks.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { AccountStateStore } from '#account/account_state_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { labeledItemList, requestCategories } from '#account/lists/labeled_item_lists.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { ProfileMenuStore } from '#account/people/profile_menu_store.ts';
import { type RelationChange, Relations } from '#account/people/relations.ts';
import { Emitter } from '#core/emitter.ts';
import { reportUnreadableTo } from '#core/json.ts';
import { LoadOutcome } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { waitForValue } from '#core/wait_for_value.ts';
import type { ServiceGateway } from '#net/service_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { openSandboxGateway } from '#testing/sandbox_gateway.ts';
import type { Sandbox } from '../sandbox.ts';
import { startSandbox } from '../start_sandbox.ts';

let scope: Scope;
let sandbox: Sandbox;
let gateway: ServiceGateway;
let session: FakeSession;
let unreadable: unknown[];

beforeEach(async () => {
  scope = new Scope();
  sandbox = await startSandbox();
  const me = sandbox.world.people.all[0]!;
  gateway = openSandboxGateway(scope, sandbox, me);
  session = new FakeSession(me.id);
  unreadable = [];
  // The reporter is shared by the whole module, so it is set anew for each test and silenced
  // afterwards.
  reportUnreadableTo((error) => unreadable.push(error));
});
afterEach(async () => {
  // The stores and gateway go first, while the sandbox they talk to is still running.
  scope.release();
  await sandbox.release();
  reportUnreadableTo(() => {});
  // Comes last, so that a failure here does not skip the cleanup.
  expect(unreadable).toEqual([]);
});

test('the account, profiles and followed people can be loaded', async () => {
  const settings = { changeTexts: async () => {} };
  // The stores build on each other: relations needs the account, and the profiles need relations.
  const account = scope.own(new AccountStateStore(session, gateway, settings));
  const relations = scope.own(new Relations(session, gateway, account, new RecordedTelemetry()));
  const profiles = scope.own(new ProfileCache(session, gateway, relations));
  const { people } = sandbox.world;
  const [me, ...others] = people.all;
  const before = people.followedBy(me!).length;
  // Must be somebody not yet followed, or the count below would not rise.
  const stranger = others.find((other) => !people.follows(me!, other))!;

  const record = await waitForValue(account.accountRecord, scope.signal);
  expect(record).toMatchObject({ id: me!.id, displayName: me!.name, followingCount: before });
  const found = await profiles.fetchUserProfilesByIds([stranger.aliasId, 'nobody']);
  // An unknown id is left out of the result and does not fail the request for the others.
  expect([...found.keys()]).toEqual([stranger.aliasId]);
  await relations.followUser(stranger.id);
  // Following twice on purpose: the count must rise by one, not two.
  await relations.followUser(stranger.id);
  // Checks both sides, the sandbox's world and the client's cached profile.
  expect([people.follows(me!, stranger), profiles.find(stranger.id)?.followed]).toEqual([true, true]);
  expect(account.accountRecord.value?.followingCount).toBe(before + 1);
  await relations.listedProfiles.refresh();
  expect(relations.listedProfiles.state.value.items[0]?.profile.id).toBe(stranger.id);
});

test('settings, catalogue, rooms and items can be loaded', async () => {
  const user = scope.own(new CurrentUserStore(session, gateway));
  const catalogue = scope.own(new MaterialCatalogStore(session, gateway));
  // The room lists only need the stream of relation changes, so an emitter stands in for the full
  // Relations.
  const relations = { relationChanges: new Emitter<RelationChange>() };
  const rooms = scope.own(new RemovableListState(session, gateway, relations, Date.now));
  const { gifts, giftTabs } = await catalogue.ready();
  expect([gifts.length, giftTabs.length]).toEqual([sandbox.world.rooms.gifts.length, 3]);
  const { offeredGiftId } = await user.ready();
  // The gift offered to the user must exist in the catalogue and cost nothing.
  expect(gifts.find(({ id }) => id === offeredGiftId)?.price).toBe(0);

  const { menu } = scope.own(new ProfileMenuStore(session, gateway));
  const { entries } = scope.own(new BannerEntryStore(session, gateway));
  expect((await waitForValue(menu, scope.signal)).services[0]?.label).toBe('会员');
  expect((await waitForValue(entries, scope.signal))[0]?.kind).toBe(5);

  const [room] = sandbox.world.rooms.all;
  // The lookup goes by the host's id and yields the room's id, which the next request then uses.
  expect(await rooms.findOrFetchById(room!.host.id)).toBe(room!.id);
  expect((await rooms.fetchCachedRecord(room!.id)).owner.id).toBe(room!.host.id);

  // Follows directly in the world, behind the client's back, so the lists must be refreshed to
  // show it.
  sandbox.world.people.follow(sandbox.world.people.all[0]!, room!.host);
  await rooms.refresh();
  // The first list holds every room, the second must include the room of the host just followed.
  expect(rooms.firstList.value).toHaveLength(sandbox.world.rooms.all.length);
  expect(rooms.secondList.value).toContainEqual(
    expect.objectContaining({ id: room!.id, title: room!.title }),
  );

  const { items: categories } = await requestCategories(gateway);
  const all = scope.own(labeledItemList(gateway, { of: 'all' }));
  const place = scope.own(labeledItemList(gateway, { of: 'category', categoryId: categories[0]!.id }));
  // Accepts any outcome but failure, because whether more pages remain does not matter here.
  expect(await all.refresh()).not.toBe(LoadOutcome.failure);
  await place.refresh();
  // Ties two answers together: the count announced for a category must equal the items listed
  // under its id. This holds only while the first category fits on one page.
  expect(place.state.value.items).toHaveLength(categories[0]!.count!);
});
