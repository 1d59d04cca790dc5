import { test } from 'vitest';
import { texts } from '#live_room/challenge/texts.ts';
import { startApplication } from './application.ts';

test('a room drives its opponent away with gifts', async () => {
  const application = await startApplication();
  const { rooms, world } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  const [, room] = world.rooms.all;
  await person.taps(new RegExp(room!.host.name));
  await person.page.getByRole('log').waitFor();

  rooms.challenges.begin(room!);
  await person.sees(texts.title);
  const giver = [...room!.audience].find(({ name }) => name !== '林晚晴')!;
  giver.coins = 1000;
  world.rooms.give(room!, giver, world.rooms.gifts.find(({ price }) => price >= 120)!);
  await person.page.getByAltText(texts.won).waitFor();
  await person.doesNotSee(texts.title);
});
