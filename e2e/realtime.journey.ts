import { expect, test } from 'vitest';
import { texts } from '#screens/sign_in/texts.ts';
import { startApplication } from './application.ts';

test('one connection lasts from the sign-in to the sign-out, whatever happens between', async () => {
  const application = await startApplication();
  const { realtime, sessions, world } = application.sandbox;
  let last: unknown;
  const connects = async () => {
    const fresh = () => realtime.connected.filter((one) => one !== last);
    const followed = () => fresh().flatMap(({ following }) => [...following]);
    await expect.poll(followed, { timeout: 10_000 }).toEqual(['$user:10001']);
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

  // The account was left on another device: whoever asks for a new token hears of it.
  sessions.closeAll(world.people.find('10001')!);
  realtime.tokens.changeKey();
  realtime.cut();
  await person.sees('登录已失效，请重新登录');
  await expect.poll(() => realtime.connected).toEqual([]);
});
