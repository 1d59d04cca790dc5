/*
 * Runs the sign-in, sign-out and remembered-account code against in-memory settings, secrets,
 * gateway and telemetry. `device` builds the storage side, and `open` adds a `SignIn` whose
 * gateway answers come from a table keyed by wire path. Tests then look at both ends: the
 * parameters that reached the gateway, and what was left in the session, the plain settings and
 * the secrets. Each test builds its own device, so no stored state passes between them.
 */
import { expect, test, vi } from 'vitest';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import { GatewayError } from '#net/gateway.ts';
import type { SettingValue } from '#platform/platform.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { AppSessionNotifier } from './app_session.ts';
import { endSession } from './end_session.ts';
import { RememberedAccounts, updateStoredAccountEntry } from './remembered_accounts.ts';
import { readSessionNotice, SignIn } from './sign_in.ts';
import { sessionRequests as wire } from './sign_in_wire.ts';

/** A device with stored settings and secrets. */
function device(settings: Record<string, SettingValue> = {}, secrets: Record<string, string> = {}) {
  // Works directly on the `secrets` object, so a test can inspect afterwards what was written.
  // Writing null deletes the key, which lets tests count the secrets that remain.
  const secretStorage = {
    has: (name: string) => name in secrets,
    read: async (name: string) => secrets[name] ?? null,
    async write(name: string, secret: string | null) {
      if (secret === null) delete secrets[name];
      else secrets[name] = secret;
    },
  };
  // `load` hands out a new Map built from `settings`, while `write` changes the object itself;
  // assertions on `settings` therefore see what was persisted.
  const store = new SettingsStore({
    load: async () => new Map(Object.entries(settings)),
    async write(name, value) {
      if (value === null) delete settings[name];
      else settings[name] = value;
    },
  });
  // Shares its storage with the remembered accounts below, so `secrets` collects what either of
  // them writes.
  const session = new AppSessionNotifier(secretStorage);
  return {
    settings,
    secrets,
    store,
    session,
    accounts: new RememberedAccounts(store, secretStorage),
  };
}

function open(answers: Record<string, unknown>) {
  const own = device();
  const gateway = new FakeGateway(answers);
  const telemetry = new RecordedTelemetry();
  const signIn = new SignIn(own.session, gateway, telemetry, own.accounts);
  // `run_key` is taken out so that whole events can be compared with `toEqual`.
  return { ...own, gateway, signIn, told: () => telemetry.take().map(({ run_key: _, ...told }) => told) };
}

/** The person stays on the page. */
const here = new AbortController().signal;

/**
 * Leaves out the new-account field on purpose: `SignIn` then reads null and reports `new_account:
 * false`.
 */
const answer = { [wire.userId]: '7', [wire.token]: 't7' };
const digest = '9f735e0df9a1ddc702bf0a1a7b83033f9f7153a00c29de82cedadc9957289b05'; // SHA-256 of testpassword

// The account's form decides the request. 13800000001 is a 1 followed by ten digits, so it is sent
// as a phone with the 86- prefix and a proof kind; 10001 does not match and goes out unchanged as
// an id, without a proof kind.
test.each([
  [
    'a phone',
    '13800000001',
    { accountKind: 'phone', proofKind: 'password', account: '86-13800000001', digest },
  ],
  ['an id', '10001', { accountKind: 'id', account: '10001', digest }],
])('signs in with %s and the digest of the password, and remembers both', async (_, account, params) => {
  const { signIn, gateway, session, accounts, secrets, settings, told } = open({
    [wire.passwordPath]: { ...answer, [wire.newAccount]: true },
  });
  await signIn.signInWithPassword(account, 'testpassword', here);
  // The list holds exactly one entry, so this also proves that the password was sent only once.
  expect(gateway.paramsOf(wire.passwordPath)).toEqual([params]);
  expect(session.session.value).toEqual({ userId: '7', token: 't7' });
  expect(told()).toEqual([
    { event: 'sign_in', stage: 'start', sign_in_method: 'password' },
    { event: 'sign_in', stage: 'end', result: 'success', sign_in_method: 'password', new_account: true },
  ]);
  // The account is remembered as it was typed, without the country prefix that the gateway
  // received.
  const [entry] = await accounts.all();
  expect([entry?.account, await accounts.passwordOf(entry!)]).toEqual([account, 'testpassword']);
  // The password may rest only in the secrets; the settings are searched as a whole, whatever the
  // key.
  expect(JSON.stringify(settings)).not.toContain('testpassword');
  expect(Object.values(secrets)).toContain('testpassword');
});

test('a code is checked with its ticket before it signs in', async () => {
  const { signIn, gateway, session, told } = open({
    [wire.sendCodePath]: { [wire.ticket]: 5 },
    [wire.checkCodePath]: refusal(20101, '验证码不对'),
    [wire.codePath]: answer,
  });
  const ticket = await signIn.requestCode('13800000001');
  await expect(signIn.signInWithCode('13800000001', '1111', ticket, here)).rejects.toThrow('验证码不对');
  // The refused check must stop the flow before the request that would open a session.
  expect(gateway.callsOf(wire.codePath)).toEqual([]);
  expect(session.userId).toBeNull();
  expect(told().at(-1)).toMatchObject({ result: 'failure', failure: 'GatewayError' });

  // The check's reply is not read, so null is enough to let it pass. The ticket from the first
  // attempt is used again with the new code.
  gateway.answer(wire.checkCodePath, null);
  await signIn.signInWithCode('13800000001', '2468', ticket, here);
  expect(gateway.paramsOf(wire.checkCodePath).at(-1)).toEqual({ code: '2468', ticket: 5 });
  expect(session.userId).toBe('7');
  expect(told().at(-1)).toMatchObject({ result: 'success', new_account: false });
});

test('whoever has given up is not signed in by a late answer', async () => {
  const { signIn, gateway, session, accounts } = open({ [wire.passwordPath]: answer });
  const late = gateway.hold(wire.passwordPath);
  const leaving = new AbortController();
  const givenUp = signIn.signInWithPassword('13800000001', 'testpassword', leaving.signal);
  // The digest is computed after two dynamic imports, so the request leaves a little later than
  // the call. Waiting for it makes sure that the abort hits a request already under way.
  await vi.waitFor(() => expect(gateway.callsOf(wire.passwordPath)).toHaveLength(1));
  leaving.abort();
  late.release();
  await expect(givenUp).rejects.toThrow();
  // The account is remembered only after a session was installed, so giving up must leave both
  // empty.
  expect([session.userId, await accounts.all()]).toEqual([null, []]);
});

test('a notice offers a session, which begins after the service has confirmed it', async () => {
  const { signIn, gateway, session } = open({
    [wire.passwordPath]: refusal(19377, '正在注销', answer),
    [wire.restorePath]: unreachable(),
  });
  // The refusal carries a user id and token as its data; the caught error is kept because the
  // notice is read from it.
  const failure = await signIn.signInWithPassword('10001', 'secret', here).catch((error) => error);
  const noticed = readSessionNotice(failure)!;
  await expect(signIn.restoreNoticedSession(noticed, here)).rejects.toThrow();
  // Holding a notice is not enough: while the restore request fails, nothing is installed.
  expect(session.userId).toBeNull();
  gateway.answer(wire.restorePath, null);
  await signIn.restoreNoticedSession(noticed, here);
  // The restore reply was null, so these values can only come from the notice.
  expect(session.session.value).toEqual({ userId: '7', token: 't7' });
});

// A notice needs both the code 19377 and a complete session: the first row has the wrong code, the
// second lacks the token.
test.each([
  ['another refusal', refusal(20101, 'no', answer)],
  ['one without a session', refusal(19377, 'no', { [wire.userId]: '7' })],
  ['no answer', unreachable()],
])('no notice: %s', (_, failure) => {
  expect(readSessionNotice(failure)).toBeNull();
});

test.each([
  ['the service was told', null],
  ['the service had ended it before', new GatewayError('signedOut', '')],
  ['the service is unreachable', unreachable()],
  ['the service does not answer', 'nothing'],
])('signs out: %s', async (_, reply) => {
  const { session, gateway } = open({ [wire.endPath]: reply });
  // Here 'nothing' is only a marker: the held path never replies, so `endSession` has to finish
  // without an answer.
  if (reply === 'nothing') gateway.hold(wire.endPath);
  await session.installSession({ userId: '7', token: 't7' });
  await endSession(session, gateway);
  expect(session.userId).toBeNull();
});

test('each account is listed once, latest first, and is removed with its password', async () => {
  const { accounts, secrets, store } = device();
  await accounts.remember('1', 'a', 'first');
  await accounts.remember('2', 'b', 'second');
  const profile = { id: '1', displayName: '一', avatarUrl: 'one.png' } as never;
  await updateStoredAccountEntry(store, profile);
  // Signing in again as user 1 replaces account and password and moves the entry to the front, but
  // keeps the name and picture from the profile update.
  await accounts.remember('1', 'a2', 'third');
  const one = { userId: '1', account: 'a2', displayName: '一', avatarUrl: 'one.png' };
  const two = { userId: '2', account: 'b', displayName: null, avatarUrl: null };
  expect(await accounts.all()).toEqual([one, two]);
  expect(await accounts.forget(one)).toEqual([two]);
  // 'first' was overwritten by 'third', which went with the forgotten entry.
  expect(Object.values(secrets)).toEqual(['second']);
});

test('passwords that an older installation kept in the settings move to the secrets', async () => {
  // The third entry has no user id: it is dropped from the list, and its password must vanish from
  // the settings without becoming a secret.
  const old = [
    { userId: '1', account: 'a', password: 'first' },
    { userId: '2', account: 'b', password: 'second' },
    { account: 'broken', password: 'third' },
  ].map((entry) => JSON.stringify(entry));
  const { accounts, secrets, settings, store } = device({ [SettingKey.rememberedAccounts.key]: old });
  // The profile update comes before the first listing, so it meets entries still in the old form
  // and must not lose their passwords.
  await updateStoredAccountEntry(store, { id: '2', displayName: '二', avatarUrl: null } as never);
  const entries = await accounts.all();
  expect(entries.map(({ account, displayName }) => [account, displayName])).toEqual([
    ['a', null],
    ['b', '二'],
  ]);
  expect(await Promise.all(entries.map((entry) => accounts.passwordOf(entry)))).toEqual(['first', 'second']);
  expect(JSON.stringify(settings)).not.toMatch(/first|second|third/);
  expect(Object.keys(secrets)).toHaveLength(2);
});
