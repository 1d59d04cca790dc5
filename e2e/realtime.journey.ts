/*
 * A single journey counts the connections that the sandbox holds open: none before sign-in, one
 * after it, after a new start and after a cut, and none once the session has ended.
 */
import { expect, test } from 'vitest';
import { texts } from '#screens/sign_in/texts.ts';
import { startApplication } from './application.ts';

test('there is exactly one connection while a person is signed in', async () => {
  const application = await startApplication();
  const { realtime, sessions, world } = application.sandbox;
  let last: unknown;
  const connects = async () => {
    // The connection seen last time is left out. Otherwise it could satisfy the check before a cut
    // or a new start has taken effect.
    const fresh = () => realtime.connected.filter((one) => one !== last);
    const followed = () => fresh().flatMap(({ following }) => [...following]);
    await expect.poll(followed, { timeout: 10_000 }).toEqual(['$user:10001']);
    // The new connection may stand beside the old one for a moment, so the count is polled until
    // the old one has gone.
    await expect.poll(() => realtime.connected.length).toBe(1);
    [last] = realtime.connected;
  };
  const person = await application.person();
  await person.sees(texts.hint);
  expect(realtime.connected).toEqual([]);

  await person.signsIn();
  await connects();
  await person.reopens();
  await connects();
  realtime.cut();
  await connects();

  // The session ended on another device. The request for a new token reports it.
  sessions.closeAll(world.people.find('10001')!);
  // Tokens made with the old key no longer serve, so the cut below forces the page to ask for a
  // new one. Session and key have to change before the cut.
  realtime.tokens.changeKey();
  realtime.cut();
  await person.sees('登录已失效，请重新登录');
  await expect.poll(() => realtime.connected).toEqual([]);
});
