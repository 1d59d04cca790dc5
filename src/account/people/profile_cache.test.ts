/*
 * Runs a real profile cache against a fake session and gateway, with relations reduced to an
 * emitter and two stubs that do nothing. Each test gets a new cache, whose emitted changes are
 * collected as ids in `told`. The tests count requests and changes to cover batching, failures,
 * ageing, follows and eviction.
 */
import { effect } from '@preact/signals-core';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { Emitter } from '#core/emitter.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { profileWire } from '#data/people/wire.ts';
import { FakeGateway, unreachable } from '#testing/fake_gateway.ts';
import { FakeSession } from '#testing/fake_session.ts';
import { accountRequests as wire } from '../wire.ts';
import { ProfileCache } from './profile_cache.ts';
import type { RelationChange } from './relations.ts';

let session: FakeSession;
let gateway: FakeGateway;
let cache: ProfileCache;
let told: string[];
/**
 * Shared by the tests, so each cache must be released afterwards or it would go on reacting to
 * later follows.
 */
const relationChanges = new Emitter<RelationChange>();
const current = <T>(profile: T) => profile;

/**
 * The alias is "chat" plus the id, which lets the list answer below recover the id with
 * `slice(4)`.
 */
const json = (id: string) => ({ [profileWire.userId]: id, [profileWire.aliasId]: `chat${id}` });

beforeEach(() => {
  session = new FakeSession('1');
  gateway = new FakeGateway();
  gateway.answer(wire.profilesPath, ({ params }: { params: Record<string, string> }) =>
    params[wire.aliasIds]!.split(',')
      .filter((id) => id !== 'chat404')
      .map((id) => json(id.slice(4))),
  );
  gateway.answer(wire.profilePath, ({ params }: { params: Record<string, string> }) =>
    json(params[wire.userId]!),
  );
  cache = new ProfileCache(session, gateway, { beginRequest: () => () => {}, current, relationChanges });
  told = [];
  cache.changes.listen(({ id }) => told.push(id));
});
afterEach(() => cache.release());

test('simultaneous look-ups share one request, and later ones need none', async () => {
  const first = cache.fetchUserProfilesByIds(['chat9', 'chat7']);
  const second = cache.fetchUserProfilesByIds(['chat7', '', 'chat8', 'chat7', 'chat404']);
  // Lets the queued microtask send the first batch. Ids asked for after this need a new request,
  // though chat9 still joins its pending look-up.
  await Promise.resolve();
  const third = cache.fetchUserProfilesByIds(['chat9', 'chat6']);
  const found = (await Promise.all([first, second, third])).map((people) => [...people.keys()].sort());
  expect(found).toEqual([
    ['chat7', 'chat9'],
    ['chat7', 'chat8'],
    ['chat6', 'chat9'],
  ]);
  // Both are cached by now, and an empty list asks for nothing, so the count stays at two
  // requests.
  await cache.fetchUserProfilesByIds(['chat9', 'chat6']);
  await cache.fetchUserProfilesByIds([]);
  expect(gateway.paramsOf(wire.profilesPath)).toEqual([
    { [wire.aliasIds]: 'chat9,chat7,chat8,chat404' },
    { [wire.aliasIds]: 'chat6' },
  ]);
  expect(told).toEqual(['9', '7', '8', '6']);
});

test('a failed look-up is forgotten', async () => {
  gateway.answer(wire.profilesPath, unreachable());
  await expect(cache.fetchUserProfilesByIds(['chat7'])).rejects.toThrow();
  gateway.answer(wire.profilesPath, [json('7')]);
  expect((await cache.fetchUserProfilesByIds(['chat7'])).size).toBe(1);
});

test('a view of a profile updates when it loads', async () => {
  const shown: (string | undefined)[] = [];
  // The alias is still unknown here, yet the effect must subscribe to the cache's revision to run
  // again after the load.
  const stop = effect(() => void shown.push(cache.findByAlias('chat7')?.id));
  const [one, other] = await Promise.all([cache.lookupCachedOrLoad('7'), cache.lookupCachedOrLoad('7')]);
  expect([one, gateway.calls.length, shown]).toEqual([other, 1, [undefined, '7']]);
  stop();
});

test('an outdated profile is loaded again; if that fails, it is returned all the same', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const loaded = await cache.lookupCachedOrLoad('7');
  // This makes the later unfollow a real change, as an equal `followed` value is ignored.
  relationChanges.emit({ userId: '7', followed: true });
  vi.advanceTimersByTime(20_000);
  relationChanges.emit({ userId: '7', followed: false });
  expect(await cache.lookupCachedOrLoad('7')).toMatchObject({ followed: false });
  // The profile is now 40 s old, past the 30 s limit. Follow changes keep the age of the load; had
  // the unfollow reset it, the new name below would not be fetched.
  vi.advanceTimersByTime(20_000);
  gateway.answer(wire.profilePath, unreachable());
  expect(await cache.lookupCachedOrLoad('7')).toMatchObject({ id: '7', displayName: loaded.displayName });
  gateway.answer(wire.profilePath, { ...json('7'), [profileWire.displayName]: '新名字' });
  expect(await cache.lookupCachedOrLoad('7')).toMatchObject({ displayName: '新名字' });
});

test('a follow changes the cached profile, once', () => {
  cache.cacheUserProfile(newUserProfile({ id: '7', followed: false, followerCount: 3 }));
  for (const userId of ['7', '7', '8']) relationChanges.emit({ userId, followed: true });
  expect(cache.find('7')).toMatchObject({ followed: true, followerCount: 4 });
  // One entry is from caching and one from the first follow. The repeated follow and the uncached
  // person 8 add none.
  expect(told).toEqual(['7', '7']);
});

test('keeps the last hundred used profiles', () => {
  const people: UserProfile[] = Array.from({ length: 101 }, (_, id) => newUserProfile({ id: String(id) }));
  for (const person of people.slice(0, 100)) cache.cacheUserProfile(person);
  // Reading 0 makes it recently used, so the 101st profile pushes out 1 instead.
  cache.find('0');
  cache.cacheUserProfile(people[100]!);
  expect([cache.find('0'), cache.find('1')]).toEqual([people[0], undefined]);
});
