/*
 * Drives the search screen as a signed-in person and compares what the page shows with the
 * sandbox's world and its count of search requests. The first journey is one long sequence: it
 * follows someone from the results, repeats the search, visits a room, returns through the history
 * and signs out, so each step relies on the screens left open by the one before. The second only
 * measures the field in a narrow window.
 */
import { expect, test } from 'vitest';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as profile } from '#screens/profile/texts.ts';
import { texts } from '#screens/search/texts.ts';
import { searchRequests } from '#screens/search/wire.ts';
import { texts as settings } from '#screens/settings/texts.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { startApplication } from './application.ts';

test('the search finds people and rooms, and keeps its history until the person signs out', async () => {
  const application = await startApplication();
  const { people, rooms } = application.sandbox.world;
  const account = '13800000001';
  const lin = application.sandbox.world.accounts.find(account)!.person;
  // The follow step needs a person whom lin does not follow yet. Hosts are passed over as well.
  const other = people.all.find((one) => one !== lin && !people.follows(lin, one) && !rooms.hostedBy(one))!;
  const { title } = rooms.all[0]!;
  const person = await application.person({ account });
  await person.taps(homeTexts.search);
  const field = person.page.getByRole('textbox', { name: texts.search });
  await expect.poll(() => field.evaluate((input) => input === document.activeElement)).toBe(true);

  await field.fill(other.name);
  await field.press('Enter');
  await person.taps(profile.followNamed.replace('{name}', other.name));
  await person.sees(texts.followed);
  await expect.poll(() => people.follows(lin, other)).toBe(true);

  // Only a cleared field begins the same search anew, not one that was emptied by hand.
  const searches = () => application.sandbox.switches.count(searchRequests.path);
  // Counted once the first search has shown its result, so only later requests can change the
  // number.
  const before = searches();
  await field.fill('');
  await field.fill(other.name);
  await field.press('Enter');
  await person.sees(texts.followed);
  expect(searches()).toBe(before);
  await person.taps(kitTexts.clear);
  await field.fill(other.name);
  await field.press('Enter');
  await expect.poll(searches).toBeGreaterThan(before);

  await person.goesBack();
  await field.fill(title);
  await person.taps(texts.search);
  await person.taps(texts.rooms);
  await person.taps(texts.search); // keeps the results and their tab
  await person.taps(new RegExp(title));
  await person.page.getByRole('log').waitFor();
  // The first Back leaves the room and the second the results, which brings the history into view.
  await person.goesBack();
  await person.goesBack();
  await person.taps(person.page.getByRole('button', { name: other.name, exact: true }).first()); // in the history
  await expect.poll(() => field.inputValue()).toBe(other.name);
  await person.sees(texts.followed);

  await person.goesBack();
  await person.goesBack();
  await person.opensSettings();
  await person.taps(settings.signOut);
  await person.taps(settings.signOut);
  // The title was searched for above, so it would still be found here if signing out kept the
  // history.
  await expect.poll(() => person.stored()).not.toContain(title);
});

test('on a screen enlarged to 200 % the field shows what is typed', async () => {
  const person = await (await startApplication()).person({ account: '13800000001' });
  await person.taps(homeTexts.search);
  // At 200 % a screen of 428 by 926 has half as many CSS pixels each way, thus 214 by 463.
  await person.page.setViewportSize({ width: 214, height: 463 });
  const field = person.page.getByRole('textbox', { name: texts.search });
  await field.fill('桂月灯会');
  expect(await field.evaluate((input) => input.scrollWidth - input.clientWidth)).toBe(0);
});
