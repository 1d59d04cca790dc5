/*
 * Tests the two sign-in forms without any view, driving their fields and methods directly. The
 * code form runs on a real SettingsStore over a map in memory and on a fake clock, so pauses pass
 * at once and stored times are exact. The password form gets a small stub for the remembered
 * accounts. The request counter of the code form belongs to its module and runs on from test to
 * test, so the tests depend on the order of requests and not on their numbers.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import { unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { CodeForm } from './code_form.ts';
import { PasswordForm } from './password_form.ts';
import { texts } from './texts.ts';

// Times in the tests are milliseconds on this clock: 1_030_500 is 30.5 seconds after the start.
beforeEach(() => vi.useFakeTimers({ now: 1_000_000 }));
afterEach(() => vi.useRealTimers());

async function openCodeForm(until?: number, request: (phone: string) => Promise<number> = async () => 7) {
  // Without a time the map is empty, as on a first launch.
  const stored = new Map(until === undefined ? [] : [[SettingKey.codeResendTime.key, until]]);
  const settings = new SettingsStore({ load: async () => stored, write: async () => {} });
  const form = releaseAfterTest(new CodeForm(settings, request));
  expect(form.secondsLeft.value, 'not known yet').toBeUndefined();
  form.start();
  // Advancing by nothing still lets pending promises settle, so the stored time has been read when
  // the form is returned.
  await vi.advanceTimersByTimeAsync(0);
  return { form, settings };
}

const entry = { userId: '1', account: '13800000001', avatarUrl: null, displayName: '一' };

/**
 * passwordOf answers with the given password, null meaning that none is remembered. forget answers
 * with an empty list, as if the only account had been removed.
 */
const openPasswordForm = (password: string | null = null) =>
  releaseAfterTest(
    new PasswordForm({
      all: async () => [entry],
      passwordOf: async () => password,
      forget: async () => [],
    }),
  );

// The seconds are truncated, so 30.5 becomes 30. Exactly 60 is still a valid pause, while 61
// exceeds it and counts as none.
test.each([
  ['nothing stored', undefined, null],
  ['a part of the pause', 1_030_500, 30],
  ['the whole pause', 1_060_000, 60],
  ['its end', 1_000_000, null],
  ['more than the pause: the clock was set back', 1_061_000, null],
])('a form that opens later continues the pause before the next code: %s', async (_, until, left) => {
  const { form } = await openCodeForm(until);
  expect(form.secondsLeft.value).toBe(left);
});

test('after a code was sent, the seconds count down and are not kept afterwards', async () => {
  const request = vi.fn(async () => 7);
  const { form, settings } = await openCodeForm(undefined, request);
  // Spaces and the hyphen are removed first, then +86, because 1 and ten more digits follow it.
  form.phone.text.value = '+86 138-0000 0001';
  expect(await form.proof()).toBeNull();
  await form.requestCode();
  expect(request).toHaveBeenCalledWith('13800000001');
  // Subscribing reports the current value at once, so 60 is in the list twice and slice(1) drops
  // this first one. What remains is 60 down to 1, then null.
  const seen = [form.secondsLeft.value];
  form.secondsLeft.subscribe((left) => void seen.push(left!));
  await vi.advanceTimersByTimeAsync(61_000);
  expect(seen.slice(1)).toEqual([...Array.from({ length: 60 }, (_, passed) => 60 - passed), null]);
  expect(await settings.readInt(SettingKey.codeResendTime)).toBeNull();
  // Wide digits and outer spaces, which the proof has to turn into 2468.
  form.code.text.value = ' 24６８ ';
  expect(await form.proof()).toEqual({ phone: '13800000001', code: '2468', ticket: 7 });
  form.phone.text.value = '13800000002';
  expect(await form.proof(), 'the code went to another phone').toBeNull();
  // The form cannot know which phone a foreign ticket belongs to, so it accepts the number typed
  // now.
  await settings.write(SettingKey.signInTicket, 8); // by the form on the other sign-in page
  expect(await form.proof()).toEqual({ phone: '13800000002', code: '2468', ticket: 8 });
});

test('of codes requested by both forms, the ticket of the latest one that was sent stays', async () => {
  const { settings } = await openCodeForm();
  const answers: ((ticket: number) => void)[] = [];
  // Each call makes a new form over the same settings, as two sign-in pages would. The promise
  // stays open until the test calls the matching entry of answers.
  const request = () =>
    releaseAfterTest(
      new CodeForm(settings, () => new Promise((resolve) => answers.push(resolve))),
    ).requestCode();
  const requests = [request(), request(), request()];
  const stored = [];
  // The second request is answered first. The answer to the first one then comes too late and must
  // not replace ticket 1001, while the third is newer and does.
  for (const at of [1, 0, 2]) {
    answers[at]!(1000 + at);
    await requests[at];
    stored.push(await settings.readInt(SettingKey.signInTicket));
  }
  expect(stored).toEqual([1001, 1001, 1002]);
});

test('a code that could not be sent can be requested again at once', async () => {
  const { form } = await openCodeForm(undefined, async () => {
    throw unreachable();
  });
  await expect(form.requestCode()).rejects.toThrow();
  // The failure comes before anything is stored or a pause begins, so the value is still the null
  // that start had set.
  expect(form.secondsLeft.value).toBeNull();
});

// The third phone number has wide digits between two invisible direction marks. The codes test
// both sides of the limits, 4 and 8 characters.
test.each([
  ['phone', '1380000000', texts.phoneError],
  ['phone', '138 0000 0001', null],
  ['phone', '\u202d１３８ 0000 0001\u202c', null],
  ['code', '123', texts.codeError],
  ['code', '1234', null],
  ['code', '12345678', null],
  ['code', '123456789', texts.codeError],
] as const)('checks the %s %s', async (name, text, error) => {
  const { form } = await openCodeForm();
  // Leaving an empty field must not show an error, so this runs before any text is set.
  form[name].left();
  expect(form[name].error.value, 'nothing typed, nothing wrong').toBeNull();
  form[name].text.value = text;
  form[name].left();
  expect(form[name].error.value).toBe(error);
});

// The second account is a short number, which is valid as well as a phone number. Passwords of
// five and six characters lie on both sides of the limit.
test.each([
  ['1380000000x', 'secret', [texts.accountError, null]],
  ['10001', '12345', [null, texts.passwordError]],
  ['13800000001', '123456', [null, null]],
])('checks the account %s and the password %s', (account, password, errors) => {
  const form = openPasswordForm();
  form.account.text.value = account;
  form.password.text.value = password;
  expect(form.validate()).toBe(errors.every((error) => error === null));
  expect([form.account.error.value, form.password.error.value]).toEqual(errors);
});

test('a remembered account fills both fields and clears errors; removing the last one closes the list', async () => {
  const form = openPasswordForm('secret');
  form.start();
  // Too short to be valid, so validate sets an error that the filling then has to clear.
  form.account.text.value = '1';
  form.validate();
  form.toggleRememberedList();
  expect(await form.fillFromRememberedAccount(entry)).toBe(true);
  expect([form.proof(), form.account.error.value, form.listOpen.value]).toEqual([
    { account: entry.account, password: 'secret' },
    null,
    false,
  ]);
  // The three texts are set in turn on the same form. Shortening the remembered password keeps it
  // hidden; only emptying the field ends that, and what is typed afterwards may be shown.
  const readable = ['secre', '', 'typed'].map((text) => {
    form.password.text.value = text;
    return !form.holdsRememberedPassword.value;
  });
  expect(readable, 'a remembered password cannot be revealed, not even after a change').toEqual([
    false,
    true,
    true,
  ]);
  expect(form.remembered.value).toEqual([entry]);
  // Filling has closed the list, so it is opened again to see that removing the last account
  // closes it.
  form.toggleRememberedList();
  await form.removeRememberedAccount(entry);
  expect([form.remembered.value, form.listOpen.value]).toEqual([[], false]);
  expect(await openPasswordForm(null).fillFromRememberedAccount(entry), 'the password is to be typed').toBe(
    false,
  );
});
