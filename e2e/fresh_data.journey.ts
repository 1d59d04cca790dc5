/*
 * Checks that open pages catch up with data that changed elsewhere. The tests change the sandbox
 * world directly, as another device would, or act in a second window of the same person. They then
 * let the page sleep and wake, or go back to an earlier page, and look for the new state. One test
 * cuts the network instead and expects the page to load once it returns. Changes to the world must
 * come after the old state is on screen, or the test would prove nothing.
 */
import { expect, test } from 'vitest';
import { fillText } from '#core/text_table.ts';
import { texts as net } from '#net/texts.ts';
import { ANY_PATH } from '#sandbox/switches.ts';
import { texts as creation } from '#screens/creation/texts.ts';
import { texts as home } from '#screens/home/texts.ts';
import { texts as profile } from '#screens/profile/texts.ts';
import { texts as series } from '#screens/series/texts.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { type Person, startApplication } from './application.ts';

const account = '13800000001';

test('the own series show an edited title, and 我的 a membership that began on its page', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const me = world.accounts.find(account)!.person;
  // The level is set before the page opens, so the badges first show 12. The later change to 31
  // happens while the membership page is open, and going back must bring the new badge.
  me.level = 12;
  const [own] = world.series.by(me);
  const person = await application.person({ account });
  await person.taps(home.collections);
  await person.taps(series.mySeries);
  await person.taps(
    person.page.locator('.series-row', { hasText: own!.title }).getByText(creation.editSeries),
  );
  await person.writes(creation.seriesTitle, '换了名字的合集');
  await person.taps(creation.nextStep);
  await person.taps(creation.saveSeries);
  await person.sees('换了名字的合集');

  await person.goesBack();
  await person.taps(home.me);
  const badges = person.page.locator('.profile-person .user-badges');
  await expect.poll(() => badges.innerText()).toContain('12');
  await person.taps('会员');
  me.level = 31;
  await person.goesBack();
  await badges.getByRole('img', { name: sharedTexts.vip }).waitFor();
});

test('after the phone has slept, followed people and profiles are those of today', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const me = world.accounts.find(account)!.person;
  // The stranger must be neither the person nor already followed, or the name could be in the list
  // before the follow below.
  const stranger = world.people.all.find((other) => other !== me && !world.people.follows(me, other))!;
  const person = await application.person({ account });
  await person.taps(home.me);
  await person.taps(new RegExp(`^\\d+\\s*${home.followed}$`));
  await person.sees(world.people.followedBy(me)[0]!.name);
  world.people.follow(me, stranger); // on another device
  await person.sleeps(60);
  await person.taps(stranger.name);
  const head = person.page.locator('.profile-page .head');
  await head.getByText(stranger.name).waitFor();
  // The profile is already open under the old name, so the new one can only come from loading it
  // again.
  stranger.name = '今天换的名字';
  await person.sleeps(60);
  await head.getByText(stranger.name).waitFor();
  await person.goesBack();
  await person.goesBack();
  await person.page.getByRole('button', { name: home.ownProfile }).tap({ position: { x: 30, y: 30 } });
  await head.getByText(me.name).waitFor();
  // The same check for the person's own profile, which is reached by another way than a
  // stranger's.
  me.name = '昨天换的名字';
  await person.sleeps(60);
  await head.getByText(me.name).waitFor();
});

test('what was changed in one window is shown by another at the next look', async () => {
  const application = await startApplication();
  const { people, accounts } = application.sandbox.world;
  const me = accounts.find(account)!.person;
  const person = await application.person({ account });
  const other = await person.opensWindow();
  // Both windows open the list before anything changes, so the second one holds old data when the
  // first blocks somebody.
  for (const window of [person, other]) {
    await window.taps(home.me);
    await window.taps(new RegExp(`^\\d+\\s*${home.followers}$`));
  }
  await other.taps(profile.blocked);
  await other.sees(profile.nobodyBlocked);
  // With the placeholder emptied, the fixed part of the label remains, and a role's name matches
  // by substring, so this finds the button of whoever comes first. Taking the same part out of the
  // full label leaves the name. Both need the placeholder to stand at one end of the text.
  const block = person.page.getByRole('button', { name: profile.blockNamed.replace('{name}', '') }).first();
  const name = (await block.getAttribute('aria-label'))!.replace(
    profile.blockNamed.replace('{name}', ''),
    '',
  );
  await person.taps(block);
  await person.taps(new RegExp(`^${profile.blockPerson.replace('{person}', '')}`));
  await person.doesNotSee(name);
  // This window was showing an empty list of blocked people. Only after this look can it offer to
  // unblock the person.
  await other.sleeps(0);
  await other.taps(profile.unblockNamed.replace('{name}', name));
  const follower = people.all.find((one) => one.name === name)!;
  // The tap returns before the request has reached the sandbox, hence the polling.
  await expect.poll(() => people.blocks(me, follower)).toBe(false);
});

test('a name or picture changed in one window or on another device is shown, and no open form undoes it', async () => {
  const application = await startApplication();
  const me = application.sandbox.world.accounts.find(account)!.person;
  const person = await application.person({ account });
  const other = await person.opensWindow();
  const before = me.name;
  const opensName = (window: Person) => window.taps(new RegExp(`^${profile.name}`));
  for (const window of [person, other]) {
    await window.taps(home.me);
    await window.taps(before);
    await window.sees(profile.basics);
  }
  await opensName(person);
  await person.writes(profile.newName, '小灯笼');
  await person.taps(profile.save);
  await person.doesNotSee(profile.newName);
  await other.sleeps(0);
  await other.sees('小灯笼');

  await opensName(other);
  // The form is open with the previous name when the name changes elsewhere. The field has to take
  // over the new name, because saving the old one would undo the change.
  me.name = '大灯笼';
  await other.sleeps(1);
  await expect.poll(() => other.page.getByLabel(profile.newName).inputValue()).toBe('大灯笼');
  await other.taps(profile.save);
  await other.doesNotSee(profile.newName);
  // Saving the untouched form must leave the name from the other device in place.
  expect(me.name).toBe('大灯笼');

  // Both windows open the picture page first, so the first one has an old picture to replace when
  // the second chooses another.
  for (const window of [person, other]) {
    await window.page.bringToFront();
    await window.taps(new RegExp(`^${profile.avatar}`));
  }
  await other.taps(fillText(creation.choosePicture, { group: creation.presets, number: 3 }));
  await other.taps(creation.use);
  await other.doesNotSee(creation.presets);
  await person.page.bringToFront();
  await person.sleeps(0);
  // The last layer is the topmost one, so this is the picture on the page opened above, not one on
  // a page beneath it.
  const shown = person.page.locator('.layer').last().locator('img').first();
  await expect.poll(() => shown.getAttribute('src')).toBe(me.avatarUrl);
});

test('the next morning the feed shows the rooms of today, and the tab of messages the new notices', async () => {
  const application = await startApplication();
  const { rooms, notices } = application.sandbox.world;
  // The first six rooms stay as those of yesterday, and the rest are set aside for the morning.
  const today = rooms.all.splice(6);
  const person = await application.person({ account });
  await person.sees(rooms.all[1]!.host.name);
  // The array is refilled in place, so whoever holds `rooms.all` sees the new rooms. `splice`
  // returns what it removed, which is yesterday's list.
  const yesterday = rooms.all.splice(0, rooms.all.length, ...today);
  const unread = () => person.page.locator('.main-tab-badge').textContent();
  await expect.poll(unread).toBe('6');
  // The badge stood at 6 and one notice adds one, so 7 after the sleep shows that the count was
  // loaded again.
  notices.send(notices.senders[0]!, { text: '今晚的灯会提前一小时' });
  await person.sleeps(8 * 60);
  await expect.poll(unread).toBe('7');
  await person.sees(today[1]!.host.name);
  await person.doesNotSee(yesterday[1]!.host.name);
});

test('what is opened without a network says so, and loads when the network is back', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const person = await application.person({ account });
  await person.sees(home.live); // waits for this tab's badge, which moves the other tabs
  // The page learns about the network from `navigator.onLine` and from the events, so both are
  // set. The property is set first, as a listener may read it during the event.
  const turnNetwork = (on: boolean) =>
    person.page.evaluate((onLine) => {
      Object.defineProperty(navigator, 'onLine', { value: onLine, configurable: true });
      dispatchEvent(new Event(onLine ? 'online' : 'offline'));
    }, on);
  // Requests fail until the reset. The reset comes before the `online` event, so that a retry
  // started by that event gets through.
  switches.drop(ANY_PATH, Number.POSITIVE_INFINITY);
  await turnNetwork(false);
  await person.taps(home.items);
  await person.sees(net.unreachable);
  switches.reset();
  await turnNetwork(true);
  await person.sees(world.posts.all[0]!.text);
});

test('a membership bought on another device unlocks the clip on screen at the next look', async () => {
  const application = await startApplication();
  const me = application.sandbox.world.accounts.find(account)!.person;
  me.level = 12;
  const person = await application.person({ account });
  await person.taps(home.collections);
  await person.taps(/^雨夜出租车/);
  await person.taps(person.page.locator('.series-bar'));
  await person.taps(/同一个地址/);
  // At level 12 the clip is locked, on the sheet as well as on the page below it. Seeing both
  // first gives the final check its meaning.
  await person.sees(new RegExp(series.unlockSeries));
  await person.goesBack();
  await person.sees(series.unlock);
  me.level = 31;
  // Nothing is tapped after the level changes: waking alone has to remove the offer to unlock.
  await person.sleeps(1);
  await person.doesNotSee(series.unlock);
});
