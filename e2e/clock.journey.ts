import { expect, test } from 'vitest';
import { texts as boxTexts } from '#live_room/boxes/texts.ts';
import { texts as contestTexts } from '#live_room/contest/texts.ts';
import { texts as callTexts } from '#screens/calls/texts.ts';
import { texts as chatTexts } from '#screens/chat/texts.ts';
import { type Person, startApplication } from './application.ts';

/** Sets the clock of a person's phone wrong by this time, then opens the application. */
async function opensWithClock(person: Person, aheadMs: number): Promise<void> {
  await person.page.addInitScript((ms) => {
    const now = Date.now;
    Date.now = () => now() + ms;
  }, aheadMs);
  await person.reopens();
}

test('two people whose clocks are wrong can write, call and be in a live room, though no time server answers', async () => {
  const application = await startApplication();
  const { calls, deployment, rooms, world } = application.sandbox;
  deployment.timeServers = ['127.0.0.1:9'];
  const phones = ['13800000001', '13800000002'];
  const [one, other] = phones.map((phone) => world.accounts.find(phone)!.person);
  world.chats.send(other!, one!, '在吗');
  const people = await Promise.all(phones.map((account) => application.person({ account })));
  const [mine, theirs] = people as [Person, Person];
  await Promise.all([opensWithClock(mine, 120_000), opensWithClock(theirs, -120_000)]);

  const says = async (from: Person, text: string) => {
    await from.writes(chatTexts.message, text);
    await from.taps(chatTexts.send);
    for (const person of people) await person.sees(text);
  };
  await mine.opensChat(other!.name);
  await theirs.opensChat(one!.name);
  for (const text of ['问一', '答一', '问二', '答二']) await says(text[0] === '问' ? mine : theirs, text);
  for (const { page } of people) {
    const bubbles = await page.locator('.chat-bubble').allTextContents();
    expect(bubbles).toEqual(['在吗', '问一', '答一', '问二', '答二']);
  }

  await mine.page.context().grantPermissions(['microphone']);
  calls.invite(other!, one!);
  await mine.taps(mine.page.getByText(chatTexts.callLabel).last());
  await mine.taps(mine.page.getByText(callTexts.startCall));
  await mine.sees(callTexts.asked);

  const [, , opponent, room] = world.rooms.all;
  for (const person of people) {
    await person.reopens();
    await person.taps(new RegExp(room!.host.name));
    await person.page.getByRole('log').waitFor();
  }
  rooms.contests.begin(room!, opponent!);
  rooms.dropBox(room!);
  for (const person of people) {
    await person.sees(new RegExp(contestTexts.first));
    await person.page.getByRole('button', { name: boxTexts.title }).waitFor();
  }
});
