/*
 * Walks through the feed as one signed-in person, against rooms prepared in the sandbox world. It
 * first checks that a room plays in the grid and stops for a contest, then that the pager's video
 * runs, that a room opens and closes again, and that hidden hosts stay away. The later steps rely
 * on the order of the first four rooms.
 */
import { expect, test } from 'vitest';
import { texts } from '#screens/feed/texts.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { startApplication } from './application.ts';

test('the feed plays rooms, opens them, and hides unwanted hosts', async () => {
  const application = await startApplication();
  const { accounts, people, rooms } = application.sandbox.world;
  const [first, second, third, fourth] = rooms.all;
  const lin = accounts.find('13800000001')!.person;
  // One followed and one unfollowed host are needed below: `hide` expects the offer to follow for
  // the third room's host but not for the first's.
  people.follow(lin, first!.host);
  people.unfollow(lin, third!.host);
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  await page.emulateMedia({ reducedMotion: 'no-preference' }); // with reduced motion nothing plays by itself
  const playsInGrid = page.locator('.live-tile > .sign');
  await playsInGrid.waitFor();
  application.sandbox.rooms.contests.begin(first!, second!, 1);
  await playsInGrid.waitFor({ state: 'detached' }); // two hosts side by side do not fill the tile
  await person.taps(homeTexts.discover);
  await person.taps(homeTexts.pagerLayout);
  await person.sees(first!.title);
  const playedFor = () =>
    page
      .locator('video')
      .last()
      .evaluate((video: HTMLVideoElement) => video.currentTime);
  // A later position proves that the video is running, not merely present: from 2.0 it must pass
  // 2.5.
  const before = await playedFor();
  await expect.poll(playedFor).toBeGreaterThan(before + 0.5);

  await person.taps(texts.openRoom);
  await page.getByRole('log').waitFor();
  await person.goesBack();
  await person.sees(first!.title);

  const hide = async ({ host }: typeof first & {}) => {
    await page.getByRole('button', { name: host.name }).last().hover(); // waits until the pages rest
    // The button stays pressed until the menu has appeared and been checked, since this is a long
    // press.
    await page.mouse.down();
    await person.sees(texts.hide);
    expect(await page.getByText(texts.followAndOpen).isVisible()).toBe(host !== first!.host);
    await page.mouse.up();
    await person.taps(texts.hide);
    await person.taps(texts.hideWarning);
  };
  await hide(first!);
  await person.sees(second!.title);
  await person.doesNotSee(first!.title);
  await page.mouse.wheel(0, 300);
  await person.sees(third!.title);
  await hide(third!);
  await person.sees(fourth!.title);
  await person.doesNotSee(third!.title);
  // After reopening, the feed must still begin without the first host, so hiding has to outlast
  // the open page.
  await person.reopens();
  await person.sees(second!.title);
});
