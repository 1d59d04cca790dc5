/*
 * Follows the inbox from a new message to a deleted conversation and from the list of notices to
 * their content. The sandbox world plays the other side: it sends and removes messages while the
 * page is open. The number on the tab is checked along the way, so each step depends on the unread
 * messages left by those before it.
 */
import { expect, test } from 'vitest';
import { ANY_PATH } from '#sandbox/switches.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts } from '#screens/inbox/texts.ts';
import { messagesTab, type Person, startApplication } from './application.ts';

const account = '13800000001';

/** The names of the top conversations. */
const topNames = async ({ page }: Person, count: number) =>
  (await page.locator('.inbox-row.conversation .who').allTextContents()).slice(0, count);
const unread = ({ page }: Person) => page.locator('.main-tab-badge').textContent();

test('a new message moves its conversation to the top, and conversations can be deleted and read offline', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const { people, chats } = world;
  const person = await application.person({ account });
  await person.taps(messagesTab);
  await person.sees('今天有新豆子，埃塞的，花香很明显');
  await expect.poll(() => unread(person)).toBe('6');

  const me = world.accounts.find(account)!.person;
  const [first, second, third] = await topNames(person, 3);
  const writer = people.all.find(({ name }) => name === third)!;
  // The line break is there on purpose: the preview in the list has to show it as a space.
  chats.send(writer, me, '在吗？\n有件事想问你');
  await person.sees('在吗？ 有件事想问你');
  await expect.poll(() => topNames(person, 3)).toEqual([third, first, second]);
  await expect.poll(() => unread(person)).toBe('7');

  const forbidden = chats.send(writer, me, '加我看照片');
  await person.sees('加我看照片');
  // Taking the message back restores the former preview and lowers the count again, so 7 remains
  // from the 6 at the start and the first message.
  chats.remove(forbidden);
  await person.taps(homeTexts.me);
  await person.taps(messagesTab);
  await person.sees('在吗？ 有件事想问你');
  await expect.poll(() => unread(person)).toBe('7');

  await person.taps(new RegExp(`^${third}`));
  await person.page.getByRole('heading', { name: third! }).waitFor();
  await expect.poll(() => unread(person)).toBe('6');
  await person.goesBack();

  const remove = person.page.getByRole('button', { name: texts.deleteNamed.replace('{name}', third!) });
  await remove.focus();
  await person.taps(remove);
  await person.taps(texts.delete);
  await expect.poll(() => topNames(person, 2)).toEqual([first, second]);
  // The conversation must be gone from the world too, not just from the screen.
  expect(chats.conversationsOf(me).some(({ peer }) => peer === writer)).toBe(false);

  // From here on no request gets an answer, so the list after reopening has to come from what the
  // phone has kept, without the deleted conversation.
  switches.drop(ANY_PATH, Number.POSITIVE_INFINITY);
  await person.reopens();
  await person.taps(messagesTab);
  await person.sees('今天有新豆子，埃塞的，花香很明显');
  await expect.poll(() => topNames(person, 2)).toEqual([first, second]);
});

test('notices load page by page, open their content, and are marked as read', async () => {
  const application = await startApplication();
  const person = await application.person({ account });
  await person.page.setViewportSize({ width: 360, height: 640 });
  await person.taps(messagesTab);
  await person.taps(/^活动中心/);
  await person.taps(/^桂月灯会/);
  await person.page.frameLocator('iframe').getByText('挂一盏灯').waitFor();
  await person.goesBack();
  await person.taps(texts.viewPicture);
  await person.page.getByRole('img', { name: texts.viewPicture }).waitFor();
  // The first step back closes the picture, the second leaves the notices.
  await person.goesBack();
  await person.goesBack();
  await expect.poll(() => unread(person)).toBe('3');

  await person.taps(/^廊下小报/);
  const scroller = person.page.locator('[data-virtuoso-scroller]').last();
  await person.sees(/第46期/);
  // Each attempt scrolls to the present end, which makes the list load more and grow. This repeats
  // until the oldest issue is there; the pattern does not fit 第11期 or 第21期, as the 1 must follow 第
  // directly.
  await expect
    .poll(async () => {
      await scroller.evaluate((element) => element.scrollTo(0, element.scrollHeight));
      return person.page.getByText(/第1期/).count();
    })
    .toBe(1);
});
