/*
 * Drives the session holder against an in-memory store of secrets, where a test can count, fail or
 * delay the writes. A second holder on the same store plays the next start of the application or
 * another window: it sees what the first one wrote. The fake has no `changedElsewhere`, so a
 * holder learns of the other window's sign-in when it reads the store itself.
 */
import { expect, test, vi } from 'vitest';
import { AppSessionNotifier } from './app_session.ts';

function secrets(stored: Record<string, string> = {}) {
  return {
    stored,
    has: (name: string) => name in stored,
    read: async (name: string) => stored[name] ?? null,
    write: vi.fn(async (name: string, value: string | null) => {
      // Null removes the key, so `has` turns false and a later `read` gives null, as after a
      // sign-out.
      if (value === null) delete stored[name];
      else stored[name] = value;
    }),
  };
}

test('keeps the session, restores it at the next start and forgets it at sign-out', async () => {
  const kept = secrets();
  const told: (string | null)[] = [];
  const session = new AppSessionNotifier(kept, (userId) => told.push(userId));
  const signedIn = { userId: 'u7', token: 't' };
  await session.installSession(signedIn);
  // The same object again is recognised by identity, before the write and before `onIdentity` is
  // called.
  await session.installSession(signedIn);
  expect(kept.write).toHaveBeenCalledOnce();

  const next = new AppSessionNotifier(kept, (userId) => told.push(userId));
  await next.restoreSession();
  expect([next.session.value, next.hasBothTexts, next.userId]).toEqual([signedIn, true, 'u7']);
  await next.installSession(null);
  // One 'u7' comes from the sign-in and one from the restore; null comes from the sign-out. The
  // repeated sign-in added nothing.
  expect([next.session.value, Object.keys(kept.stored), told]).toEqual([null, [], ['u7', 'u7', null]]);
});

test.each([
  ['unreadable', '{"user":'],
  ['without a token', '{"user":"u7"}'],
])('starts signed out when the stored session is %s', async (_, stored) => {
  const session = new AppSessionNotifier(secrets({ session: stored }));
  await session.restoreSession();
  expect(session.session.value).toBeNull();
});

test('a session with an empty token is kept, but nobody is signed in', async () => {
  const session = new AppSessionNotifier(secrets());
  await session.installSession({ userId: 'u7', token: '' });
  expect([session.hasBothTexts, session.userId]).toEqual([false, null]);
});

test('a session that cannot be stored does not begin', async () => {
  const kept = secrets();
  // The write comes before the holder changes, so its failure leaves the old value, here null.
  kept.write.mockRejectedValueOnce(new Error('no disk'));
  const session = new AppSessionNotifier(kept);
  await expect(session.installSession({ userId: 'u7', token: 't' })).rejects.toThrow('no disk');
  expect(session.session.value).toBeNull();
});

test('the service ends the session of one token; the reason stays until the next sign-in', async () => {
  const kept = secrets();
  const session = new AppSessionNotifier(kept);
  const signedIn = { userId: 'u7', token: 'second' };
  const held = () => [session.userId, session.endedBecause.value];
  await session.installSession(signedIn);
  await session.endSessionOf('first', '在别处登录了');
  expect(held(), 'another session by now').toEqual(['u7', null]);
  await session.endSessionOf('second', '在别处登录了');
  expect(held()).toEqual([null, '在别处登录了']);
  await session.installSession(signedIn);
  expect(held()).toEqual(['u7', null]);
  // From here on both writes of `endSessionOf` fail. It ignores that and still drops the session,
  // because the service refuses the token anyway.
  kept.write.mockRejectedValue(new Error('no disk'));
  await session.endSessionOf('second', '账号已注销');
  expect(held(), 'the device cannot store the end').toEqual([null, '账号已注销']);
});

test('signing out shows no message about an ended session', async () => {
  const kept = secrets();
  const session = new AppSessionNotifier(kept);
  await session.installSession({ userId: 'u7', token: 'a' });
  // The sign-out has thus emptied the holder before the slower `endSessionOf` finishes its two
  // writes. Its last look at the held token then stops it from setting the reason.
  kept.write.mockImplementation(() => new Promise((resolve) => setTimeout(resolve))); // reading is quicker
  const ended = session.endSessionOf('a', '登录已失效'); // the answer was lost, and the second try refused
  await session.installSession(null);
  await ended;
  expect([session.userId, session.endedBecause.value]).toEqual([null, null]);
});

test('a sign-in in another window replaces the ended session and stays', async () => {
  const kept = secrets();
  const [first, second] = [new AppSessionNotifier(kept), new AppSessionNotifier(kept)];
  const [lily, ben] = [
    { userId: 'lily', token: 'a' },
    { userId: 'ben', token: 'b' },
  ];
  await first.installSession(lily);
  await second.installSession(ben);
  // `first` still holds token 'a', but the store has 'b' by now. It takes over that session
  // instead of erasing it.
  await first.endSessionOf(lily.token, '登录已失效');
  expect([first.session.value, first.endedBecause.value]).toEqual([ben, null]);
  const next = new AppSessionNotifier(kept);
  await next.restoreSession();
  expect(next.userId).toBe('ben');
});
