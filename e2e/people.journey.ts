import { expect, test } from 'vitest';
import { accountRequests } from '#account/wire.ts';
import { fillText } from '#core/text_table.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts } from '#screens/profile/texts.ts';
import { texts as signInTexts } from '#screens/sign_in/texts.ts';
import { startApplication } from './application.ts';

test('a newcomer chooses whom to follow, and is home then', async () => {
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
  await newcomer.taps('周屿');
  await newcomer.taps(texts.otherPeople);
  await newcomer.doesNotSee('周屿');
  const [first, second] = await newcomer.page.getByRole('checkbox').all();
  await first!.tap();
  await second!.tap();
  switches.refuse(accountRequests.followPath, 500, '稍后再试');
  await newcomer.taps(fillText(texts.follow, { count: 2 }));
  await newcomer.sees('稍后再试');
  switches.reset();
  await newcomer.taps(fillText(texts.follow, { count: 2 }));
  await newcomer.taps(homeTexts.me);
  await newcomer.sees('新朋友0007');
  const { person } = world.accounts.find('13900000007')!;
  expect(world.people.followedBy(person)).toHaveLength(2);

  await newcomer.reopens();
  await newcomer.sees(homeTexts.feedToCome);
});
