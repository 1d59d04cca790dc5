/*
 * Three journeys change the deployment and watch how the sign-in page copes with it. Two change it
 * before the person opens the page, so that the page starts with it, and the third hands it to a
 * restarted host under an open page. All of them use the request for a code as their sample call.
 */
import { expect, test } from 'vitest';
import { sessionRequests } from '#account/session/sign_in_wire.ts';
import { texts } from '#screens/sign_in/texts.ts';
import { type Person, startApplication } from './application.ts';

async function asksForCode(person: Person): Promise<void> {
  await person.writes(texts.phone, '13800000001');
  await person.taps(texts.sendCode);
}

test('uses the other addresses of a service when one does not answer', async () => {
  const application = await startApplication();
  const { deployment, switches } = application.sandbox;
  // The dead address is put in front, so the page has to fail there before it reaches the working
  // one.
  for (const { domain } of Object.values(deployment.services)) domain.unshift('::1'); // no server listens there
  const person = await application.person();
  await asksForCode(person);
  await person.sees(/秒后重发/);
  // The detour must not lead to a second message: the service has received the request once.
  expect(switches.count(sessionRequests.sendCodePath)).toBe(1);
});

test('the service refuses a request with a wrong signature', async () => {
  const application = await startApplication();
  const { deployment } = application.sandbox;
  deployment.signing = { ...deployment.signing, signText: '0123456789abcdef' };
  const person = await application.person();
  await asksForCode(person);
  await person.sees('签名不正确');
  // Taking the entries out both checks that the service noted the bad call and empties its list.
  expect(application.sandbox.wrongCalls.splice(0)).not.toEqual([]);
});

test('the page continues after a restart of its host, and reloads if the deployment has changed', async () => {
  const application = await startApplication();
  const { deployment } = application.sandbox;
  const person = await application.person();
  await asksForCode(person);
  await person.sees(/秒后重发/);

  await person.restartsHost(deployment);
  // A wrong code is enough. The service's own answer to it shows that requests work again after
  // the restart.
  await person.writes(texts.code, '97531864');
  await person.taps(texts.signIn);
  await person.taps(texts.accept);
  await person.sees('验证码不对，再看一眼短信');

  const { terms, privacy } = deployment.agreements;
  // Exchanging the two values makes the deployment differ while both remain usable.
  await person.restartsHost({ ...deployment, agreements: { terms: privacy, privacy: terms } });
  // The page that merely continued still held the number typed at the beginning, so an empty field
  // shows that it was loaded anew.
  await expect.poll(() => person.page.getByPlaceholder(texts.phoneHint).inputValue()).toBe('');
});
