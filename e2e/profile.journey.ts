/*
 * Two journeys start from the person's own page: one unfollows and follows somebody, the other
 * changes a name. The objects taken from the sandbox's world are live, so each step on the page
 * can be compared with them directly. In the second journey the order matters, because the free
 * change has to be used up before a card can be asked for.
 */
import { expect, test } from 'vitest';
import { texts as accountTexts } from '#account/texts.ts';
import { NAME_CARD } from '#data/gifts/owned_item.ts';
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
  // Any number fits, since the count of followed people depends on the world's data.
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
  const { accounts, bags } = application.sandbox.world;
  const { person: me } = accounts.find(account)!;
  // A bag without such a card has no entry for it, which counts as 0.
  const cards = () => bags.ofKind(me, NAME_CARD)?.count ?? 0;
  const cardsBefore = cards();
  const person = await application.person({ account });
  await person.taps(homeTexts.me);
  await person.taps(me.name);
  // Starts from the profile page, where the row with the name opens the field. While the field is
  // already open, the steps are written out instead.
  const writes = async (name: string) => {
    await person.taps(new RegExp(`^${texts.name}`));
    await person.writes(texts.newName, name);
    await person.taps(texts.save);
  };
  const isNamed = async (name: string) => {
    // The field closes only when the name has been accepted, so this has to come before the look
    // at the new name.
    await person.doesNotSee(texts.newName);
    await person.sees(name);
    expect(me.name).toBe(name);
  };
  await writes('小灯笼');
  await isNamed('小灯笼');
  await writes('大灯笼');
  await person.taps(kitTexts.cancel);
  // Declining the card closes the question but leaves the field open, which is why the next text
  // is written without opening it again.
  await person.doesNotSee(kitTexts.cancel);
  expect([me.name, cards()], 'nothing was paid or changed').toEqual(['小灯笼', cardsBefore]);
  await person.writes(texts.newName, '');
  await person.taps(texts.save);
  await person.sees(accountTexts.nameEmpty); // no card is offered for it
  await person.writes(texts.newName, '大灯笼');
  await person.taps(texts.save);
  await person.taps(kitTexts.accept);
  await isNamed('大灯笼');
  // One card for three attempts after the free change: neither the declined one nor the empty name
  // may cost anything.
  expect(cards()).toBe(cardsBefore - 1);
});
