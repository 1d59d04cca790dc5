import { expect, test } from 'vitest';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts } from '#screens/profile/texts.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { startApplication } from './application.ts';

const account = '13800000001';

test('a person can be unfollowed in the list and followed again on their page', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const me = world.accounts.find(account)!.person;
  const friend = world.people.followedBy(me)[0]!;
  const person = await application.person({ account });
  await person.taps(homeTexts.me);
  await person.taps(new RegExp(`^\\d+\\s*${homeTexts.followed}$`));
  await person.taps(texts.followedNamed.replace('{name}', friend.name));
  await expect.poll(() => world.people.follows(me, friend)).toBe(false);

  await person.taps(friend.name);
  await person.sees(friend.signature);
  await person.taps(texts.followPerson);
  await person.sees(texts.followedPerson);
  await expect.poll(() => world.people.follows(me, friend)).toBe(true);
});

test('the first change of name is free, the next one uses a card', async () => {
  const application = await startApplication();
  const { person: me } = application.sandbox.world.accounts.find(account)!;
  const person = await application.person({ account });
  await person.taps(homeTexts.me);
  await person.taps(me.name);
  for (const name of ['小灯笼', '大灯笼']) {
    await person.taps(new RegExp(`^${texts.name}`));
    await person.writes(texts.newName, name);
    await person.taps(texts.save);
    if (name === '大灯笼') await person.taps(kitTexts.accept);
    await person.doesNotSee(texts.newName);
    await person.sees(name);
    expect(me.name).toBe(name);
  }
});
