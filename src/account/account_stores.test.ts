/*
 * Checks how the account stores load after sign-in, how parts of their data are reloaded, and what
 * is forgotten at sign-out. `open` builds two stores on a fake session and a fake gateway and
 * hands them to a scope that `afterEach` releases. Timers are fake, so the tests advance them,
 * even by 0 ms, to let the first answers arrive.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '#core/scope.ts';
import { accountWire, currentUserWire, profileWire } from '#data/people/wire.ts';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import type { SettingValue } from '#platform/platform.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { AccountStateStore } from './account_state_store.ts';
import { CurrentUserStore } from './current_user_store.ts';
import { BannerEntryStore } from './lists/banner_entry_store.ts';
import { readStoredAccountEntry, writeStoredAccountEntry } from './session/remembered_accounts.ts';
import { accountRequests as wire } from './wire.ts';

const { decorations, id, text, colors, vipUrl } = currentUserWire;
const scope = { current: new Scope() };

beforeEach(() => {
  vi.useFakeTimers();
  scope.current = new Scope();
});
afterEach(() => {
  scope.current.release();
  vi.useRealTimers();
});

const person = (userId: string, more: object = {}) => ({ [profileWire.userId]: userId, ...more });

function settingsOf(entries: Record<string, SettingValue> = {}) {
  return new SettingsStore({ load: async () => new Map(Object.entries(entries)), write: async () => {} });
}

function open(session: FakeSession, gateway: FakeGateway, settings = settingsOf()) {
  const own = <T extends { release(): void }>(store: T) => scope.current.own(store);
  return {
    account: own(new AccountStateStore(session, gateway, settings)),
    user: own(new CurrentUserStore(session, gateway)),
  };
}

test('decorations come with the record, and reload after a visit to the shop', async () => {
  const own = person('1', {
    [profileWire.badgeId]: 3,
    [accountWire.realtime]: { [accountWire.channel]: '$1' },
  });
  // The separate request for equipment fails at first. `arrived` ignores that, so badge 3 can only
  // come from the account record itself.
  const gateway = new FakeGateway({ [wire.accountPath]: own, [wire.equippedPath]: unreachable() });
  const { account } = open(new FakeSession('1'), gateway);
  await vi.advanceTimersByTimeAsync(0);
  expect(account.accountRecord.value).toMatchObject({ channel: '$1', equipped: { badgeId: 3 } });
  // Called directly, the same failure reaches the caller, because only `arrived` swallows it.
  await expect(account.reloadUserExtras()).rejects.toThrow();
  gateway.answer(wire.equippedPath, { [profileWire.badgeId]: 4 });
  await account.reloadUserExtras();
  expect(account.accountRecord.value?.equipped.badgeId).toBe(4);
});

// Each account begins as a member. An answer without the number of days counts as 0 and ends the
// membership, while a failed request becomes null and leaves `true` in place.
test.each([
  ['a member', { [wire.daysLeft]: 1 }, true],
  ['no longer', { [wire.daysLeft]: 0 }, false],
  ['never one', {}, false],
  ['no answer: as before', unreachable(), true],
])('after a visit to the membership page: %s', async (_, answer, vip) => {
  const gateway = new FakeGateway({
    [wire.accountPath]: person('1', { [profileWire.vip]: true }),
    [wire.membershipPath]: answer,
    [wire.equippedPath]: {},
  });
  const { account } = open(new FakeSession('1'), gateway);
  await vi.advanceTimersByTimeAsync(0);
  await account.refreshAccountFlag();
  expect(account.accountRecord.value?.vip).toBe(vip);
});

test('a remembered account shows the current name and picture', async () => {
  const entry = (userId: string, displayName: string) => ({
    userId,
    account: '1380',
    avatarUrl: null,
    displayName,
  });
  // Two entries have the id 1. Only the first of them takes the new name and picture; the order
  // and the older duplicate stay as they were.
  const remembered = [entry('2', '二'), entry('1', '一'), entry('1', '旧')].map(writeStoredAccountEntry);
  const settings = settingsOf({ [SettingKey.rememberedAccounts.key]: remembered });
  const own = person('1', { [profileWire.displayName]: '林晚晴', [profileWire.avatarUrl]: 'a.webp' });
  open(new FakeSession('1'), new FakeGateway({ [wire.accountPath]: own }), settings);
  await vi.advanceTimersByTimeAsync(0);
  expect((await settings.readTexts(SettingKey.rememberedAccounts))?.map(readStoredAccountEntry)).toEqual([
    entry('2', '二'),
    { ...entry('1', '林晚晴'), avatarUrl: 'a.webp' },
    entry('1', '旧'),
  ]);
});

test('name decorations emit only real changes', async () => {
  // The id 4.5 is not a whole number, so its decoration is left out and one entry remains, under
  // the key 4.
  const answer = {
    [decorations]: [
      { [id]: 4.5, [colors]: ['#fff'] },
      { [id]: 4, [colors]: ['#000'] },
    ],
  };
  const gateway = new FakeGateway({ [wire.settingsPath]: answer });
  const session = new FakeSession('1');
  const { user } = open(session, gateway);
  await vi.advanceTimersByTimeAsync(0);
  const before = user.decorationsById.value;
  expect([...before].map(([key, style]) => [key, style.colors])).toEqual([[4, ['#000']]]);
  gateway.answer(wire.settingsPath, { ...answer, [vipUrl]: 'https://a.example/vip', [text]: 'x' });
  // Signing in again makes the store ask again. The new answer changes `vipUrl`, while the
  // decorations have to stay equal to those from before.
  session.signIn('1');
  await vi.advanceTimersByTimeAsync(0);
  expect([user.profile.value?.vipUrl, user.decorationsById.value]).toEqual(['https://a.example/vip', before]);
  session.signOut();
  expect(user.decorationsById.value.size).toBe(0);
});

test('the last shown banner is forgotten at sign-out', () => {
  const session = new FakeSession('1');
  const gateway = new FakeGateway({ [wire.bannersPath]: [] });
  const banners = scope.current.own(new BannerEntryStore(session, gateway));
  // Set by hand, since nothing is shown in this test; the sign-out must reset it to null.
  banners.lastShown = { id: '7', imageUrl: '', linkUrl: '', kind: 5 };
  session.signOut();
  expect(banners.lastShown).toBeNull();
});
