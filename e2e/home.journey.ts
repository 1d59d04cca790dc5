/*
 * Walks through the main tabs of the application as a person with a phone would: hints, layouts,
 * scrolling, swipes, an offline start and notices. Each test starts its own application and steers
 * it from outside, through the switches that delay, refuse or drop requests and through the
 * world's data. Gestures that depend on the browser's own touch handling go through the DevTools
 * protocol instead of the person's helper methods.
 */
import { expect, test } from 'vitest';
import { accountRequests } from '#account/wire.ts';
import { ANY_PATH } from '#sandbox/switches.ts';
import { texts as feedTexts } from '#screens/feed/texts.ts';
import { texts } from '#screens/home/texts.ts';
import { texts as itemTexts } from '#screens/items/texts.ts';
import { texts as profile } from '#screens/profile/texts.ts';
import { texts as settingsTexts } from '#screens/settings/texts.ts';
import { texts as rooms } from '#shared/rooms/texts.ts';
import { fieldKeys } from '#telemetry/wire.ts';
import { texts as common } from '#ui_kit/texts.ts';
import { messagesTab, type Person, startApplication } from './application.ts';

/**
 * The exact match counts for names given as strings; Playwright ignores it for regular
 * expressions.
 */
const tab = ({ page }: Person, name: string | RegExp) => page.getByRole('tab', { name, exact: true });

test('a new user sees the hints and chooses the layout of the feed', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001', seesHints: true });
  await person.taps(/再点一次/);
  await person.taps(texts.collectionsGuide);
  await person.doesNotSee(texts.collectionsGuide);
  await person.taps(new RegExp(feedTexts.tileGuide));

  await person.taps(texts.discover);
  await person.sees(texts.refreshFeed);
  await person.goesBack(); // closes only the menu
  await person.doesNotSee(texts.refreshFeed);
  await person.taps(texts.discover);
  application.sandbox.switches.refuse(accountRequests.roomsPath, 503, '直播正在维护', 1);
  await person.taps(texts.refreshFeed);
  await person.sees('直播正在维护');
  await person.taps(texts.pagerLayout);
  await person.sees(texts.following);
  await person.doesNotSee(texts.refreshFeed);

  await person.reopens();
  await person.taps(texts.discover);
  const current = person.page.getByRole('button', { name: texts.pagerLayout });
  // The choice has to survive the restart: the card of the chosen layout comes to start to the
  // right of x = 214. Polling allows for the time until it is there.
  await expect.poll(() => current.evaluate((card) => card.getBoundingClientRect().left > 214)).toBe(true);
});

test('tabs keep their state, and each visit is reported', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001' });
  await person.taps(new RegExp(`^${texts.following}`)); // the name may include the live mark
  await person.sees(feedTexts.suggested);
  await person.taps(texts.me);
  await person.sees('林晚晴');
  await person.taps(texts.discover);
  // The suggestions belong to the list of followed rooms, so seeing them again shows that this
  // inner tab is still the chosen one.
  await person.sees(feedTexts.suggested);
  const followed = person.page.locator('.room-row-card').first();
  await person.taps(followed.getByText(rooms.enter));
  await person.page.getByRole('log').waitFor();
  await person.goesBack();
  await person.taps(followed.getByRole('button').first());
  await person.sees(profile.followedPerson);

  const { logs } = application.sandbox;
  // Polls because reports may arrive after the visit, and compares without regard to order or to
  // further records.
  await expect
    .poll(() => logs.records.map((record) => record[fieldKeys.page]))
    .toEqual(expect.arrayContaining(['home/discover', 'discover/feed', 'discover/following', 'home/me']));
});

test('another tap on the tab of a page scrolls it to its top', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001' });
  await person.sees(application.sandbox.world.rooms.all[0]!.host.name);
  await person.page.setViewportSize({ width: 360, height: 500 }); // too low for the whole page
  await person.taps(texts.items);
  const last = person.page.getByRole('button', { name: itemTexts.pickOne });
  const top = () => last.evaluate((element) => element.getBoundingClientRect().top);
  await last.waitFor();
  const before = await top();
  await last.scrollIntoViewIfNeeded();
  // Proves that the page has really scrolled. Otherwise the last check, which expects the old
  // position again, would pass without any effect of the tap.
  expect(await top()).toBeLessThan(before);
  await person.taps(texts.items);
  await expect.poll(top).toBe(before);
});

test('a swipe beyond the first page does not leave the application', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001' });
  await person.taps(new RegExp(`^${texts.following}`)); // the name may include the live mark
  await person.sees(feedTexts.suggested);
  // Events sent through the protocol are handled by the browser as real touches, so its own
  // gestures take part, which events dispatched by a script would not achieve.
  const input = await person.page.context().newCDPSession(person.page);
  // Every number becomes one finger at the height 600. Without numbers the list is empty, as the
  // protocol demands for touchEnd.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...xs: number[]) =>
    input.send('Input.dispatchTouchEvent', { type, touchPoints: xs.map((x) => ({ x, y: 600 })) });
  await touch('touchStart', 60);
  // Moves from 100 to 380 in eight steps, which makes a swipe of 320 pixels from the start at 60.
  for (let x = 100; x < 400; x += 40) await touch('touchMove', x);
  await touch('touchEnd');
  await person.taps(texts.me); // the browser's own Back would have left by now
  await person.sees('林晚晴');
});

test('the rooms can be pulled down by a finger as soon as they are there', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  await person.sees(world.rooms.all[1]!.host.name);
  await page.reload();
  await page.waitForTimeout(2000); // looking for an element would lay out the page, which hides the fault
  // Counted after the reload, since loading the page may itself request the rooms.
  const before = switches.count(accountRequests.roomsPath);
  const input = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...ys: number[]) =>
    input.send('Input.dispatchTouchEvent', { type, touchPoints: ys.map((y) => ({ x: 214, y })) });
  await touch('touchStart', 400);
  // Eight moves of 25 pixels pull the finger from 400 down to 600. The pauses of 16 ms spread them
  // over about one frame each, like a finger and not like a jump.
  for (let y = 425; y <= 600; y += 25) {
    await page.waitForTimeout(16);
    await touch('touchMove', y);
  }
  await touch('touchEnd');
  await expect.poll(() => switches.count(accountRequests.roomsPath)).toBe(before + 1);
});

test('after an offline start the own profile can be loaded on request', async () => {
  const application = await startApplication();
  const { switches } = application.sandbox;
  // Set before the person opens the application, so that its very first requests fail already. The
  // infinite count keeps them failing until the reset.
  switches.drop(ANY_PATH, Number.POSITIVE_INFINITY);
  const person = await application.person({ account: '13800000001' });
  await person.taps(texts.me);
  await person.sees(texts.profileMissing);
  const reload = person.page.getByRole('button', { name: common.reload });
  switches.reset();
  // Either way of loading is fine, so a button that has vanished may not fail the test. The two
  // checks below decide.
  await reload.tap({ timeout: 2000 }).catch(() => {}); // the profile may load by itself first
  await person.sees('林晚晴');
  await person.doesNotSee(texts.profileMissing);
});

test('the update notice comes before the invitation, which opens its page', async () => {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  await person.sees(world.rooms.all[0]!.host.name);
  // The release and the invitation are added after a first start without them, so that both are
  // met by the same reopening. The delay then makes the invitation the later one to arrive.
  world.release = { version: '9.0.0', notes: '灯更亮了', forced: false };
  const pictureUrl = world.media.noticeUrl('lantern_fair');
  world.invitation = { title: '桂月灯会', pictureUrl, page: 'activity' };
  switches.delay(accountRequests.settingsPath, 5000); // the settings contain the invitation
  await person.reopens();
  await person.sees('灯更亮了');
  await person.taps(settingsTexts.later);
  await person.taps('桂月灯会');
  await person.page.frameLocator('iframe').getByText('挂一盏灯').waitFor();
  await person.goesBack();
  await person.taps(texts.me);
  await person.sees('林晚晴');
});

test('every tab works on a small phone', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001' });
  await person.page.setViewportSize({ width: 360, height: 640 });
  for (const name of [texts.collections, messagesTab, texts.me, texts.discover]) {
    await person.taps(tab(person, name));
    await expect.poll(() => tab(person, name).getAttribute('aria-selected')).toBe('true');
    const { bottom, height } = await tab(person, name).evaluate((element) => element.getBoundingClientRect());
    // The lower edge lies at 640, the height of the window, so the tab is neither cut off nor
    // lifted from the bottom.
    expect([bottom, height]).toEqual([640, 48]);
  }
  await person.taps(new RegExp(`^${texts.following}`)); // the name may include the live mark
  await person.taps(texts.items);
  await person.sees(itemTexts.featured);

  await person.taps(texts.me);
  const topOf = (name: string) =>
    person.page.getByRole('button', { name }).evaluate((element) => element.getBoundingClientRect().top);
  const [wallet, help] = [await topOf(texts.wallet), await topOf('帮助')];
  // The wheel scrolls what lies under the mouse, so the mouse has to be over the menu first.
  await person.page.getByRole('button', { name: '帮助' }).hover();
  await person.turnsWheel(500);
  await expect.poll(() => topOf('帮助')).toBeLessThan(help);
  expect(await topOf(texts.wallet)).toBe(wallet); // the header stays above the menu
});
