/*
 * Two journeys cover following: as the last step of registration, and from the header of a live
 * room. Both make the service refuse the follow request first and accept it afterwards, and
 * compare what the page shows with who follows whom in the world. Refusals stay until the switches
 * are reset, so each reset has to come before the second attempt.
 */
import { expect, test } from 'vitest';
import { accountRequests } from '#account/wire.ts';
import { fillText } from '#core/text_table.ts';
import { texts as roomTexts } from '#live_room/texts.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts } from '#screens/profile/texts.ts';
import { texts as signInTexts } from '#screens/sign_in/texts.ts';
import { startApplication } from './application.ts';

test('a new user chooses people to follow and gets to the home page', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const newcomer = await application.person();
  await newcomer.taps(signInTexts.agreement);
  await newcomer.writes(signInTexts.phoneHint, '13900000007');
  await newcomer.taps(signInTexts.sendCode);
  await newcomer.sees(/秒后重发/);
  await newcomer.writes(signInTexts.codeHint, '246810');
  await newcomer.taps(signInTexts.signIn);

  await newcomer.sees(texts.followStart);
  await newcomer.sees(texts.skip);
  // This choice is made only to be dropped. After two more are ticked from the next group the
  // button must say 2, not 3.
  await newcomer.taps('周屿');
  await newcomer.taps(texts.otherPeople);
  await newcomer.doesNotSee('周屿');
  for (const at of [0, 1]) await newcomer.taps(newcomer.page.getByRole('checkbox').nth(at));
  switches.refuse(accountRequests.followPath, 500, '稍后再试');
  await newcomer.taps(fillText(texts.follow, { count: 2 }));
  await newcomer.sees('稍后再试');
  switches.reset();
  // The button still counts two, so the refusal has not cleared the selection and nothing has to
  // be ticked again.
  await newcomer.taps(fillText(texts.follow, { count: 2 }));
  await newcomer.taps(homeTexts.me);
  const { person } = world.accounts.find('13900000007')!;
  await newcomer.sees(person.name);
  expect(world.people.followedBy(person)).toHaveLength(2);

  // Someone who has finished the choice comes straight to the rooms at the next start.
  await newcomer.reopens();
  await newcomer.sees(world.rooms.all[0]!.host.name);
});

test('following shows at once, and is undone if the service refuses', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const { host } = world.rooms.find('9005')!;
  const account = '13800000001';
  const me = world.accounts.find(account)!.person;
  // The header offers the button only for a host who is not followed yet. The count is taken after
  // this, so that it is a true starting value.
  world.people.unfollow(me, host);
  const before = world.people.followedBy(me).length;
  const person = await application.person({ account });
  await person.taps(homeTexts.me);
  await person.taps('活动');
  await person.taps(person.page.frameLocator('iframe').getByRole('link', { name: '去直播间逛灯会' }));

  // The button in the room's header. The chat later shows one too.
  const header = person.page.getByRole('banner');
  const follow = header.getByRole('button', { name: roomTexts.follow, exact: true });
  await follow.waitFor();
  switches.refuse(accountRequests.followPath, 500, '稍后再试');
  // The refusal arrives 1.5 seconds late, which leaves the optimistic state on the page long
  // enough to be seen.
  switches.delay(accountRequests.followPath, 1500);
  // Both states are short, so they are awaited together. Only the optimistic change removes the button.
  const seen = [follow.waitFor({ state: 'detached' }), person.sees('稍后再试')];
  await Promise.all([person.taps(follow), ...seen]);
  // The button comes back once the refusal is known: the change has been undone.
  await follow.waitFor();

  switches.reset();
  await person.taps(follow);
  await follow.waitFor({ state: 'detached' });
  await expect.poll(() => world.people.follows(me, host)).toBe(true);
  await person.goesBack();
  await person.goesBack();
  // Two steps back lead through the activity to the person's own page. The count must have grown
  // by one, and the anchor keeps an expected 5 from matching 15.
  await person.taps(new RegExp(`^${before + 1}\\s*${homeTexts.followed}$`));
});
