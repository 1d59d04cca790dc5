/*
 * Plays through challenges and contests between hosts in a running application and checks what a
 * guest sees in the room. The tests change the sandbox world directly, by beginning a challenge or
 * giving a gift, and then look at the page. The page catches up in its own time, so most checks
 * poll or wait for a text first, and a plain read follows only once such a wait has settled the
 * state. Sizes are in pixels and depend on the viewport, which several tests set themselves.
 */
import { expect, test } from 'vitest';
import { texts } from '#live_room/challenge/texts.ts';
import { texts as contestTexts } from '#live_room/contest/texts.ts';
import { texts as roomTexts } from '#live_room/texts.ts';
import type { Room } from '#sandbox/world/rooms.ts';
import type { World } from '#sandbox/world/world.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { startApplication } from './application.ts';

/** A guest gives the first gift that costs at least so many coins. */
function give({ rooms }: World, room: Room, coins: number): void {
  // The audience must hold somebody with another name than this one, otherwise the next line
  // throws.
  const giver = [...room.audience].find(({ name }) => name !== '林晚晴')!;
  // Coins are set afresh for every gift, so what earlier gifts cost never makes a later one fail.
  giver.coins = 1000;
  // This takes the first match in the order of the list, not the cheapest, so the gift may cost
  // more than asked.
  rooms.give(room, giver, rooms.gifts.find(({ price }) => price >= coins)!);
}

/** A guest gives a gift large enough to win the challenge. */
const driveAway = (world: World, room: Room) => give(world, room, 120);

test('a gift wins the challenge of a room', async () => {
  const application = await startApplication();
  const { rooms, world } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  const [, room] = world.rooms.all;
  await person.taps(new RegExp(room!.host.name));
  await person.page.getByRole('log').waitFor();

  rooms.challenges.begin(room!);
  await person.sees(texts.title);
  const hit = person.page.locator('.challenge .hit');
  // Computed opacity is a string, and a half-faded number such as '0.5' counts as not shown.
  const hitShows = () => hit.evaluate((number) => getComputedStyle(number).opacity === '1');
  // The number must vanish before the next gift, or the second round could pass on the number left
  // from the first.
  for (const nth of ['first', 'second']) {
    give(world, room!, 1);
    await expect.poll(hitShows, { message: nth }).toBe(true);
    await expect.poll(hitShows).toBe(false);
  }
  await person.taps(new RegExp(`^${roomTexts.tools}`));
  await person.taps(roomTexts.clearStage);
  await person.taps(roomTexts.showStage);
  await person.sees(texts.title);
  // Counting does not wait, so the title has to be back on the stage before this check means
  // anything.
  expect(await hit.count(), 'old hits shown again').toBe(0);
  const { mouse } = person.page;
  // The chat log marks the page of the room being watched, in case other room pages exist beside
  // it.
  const picture = person.page.locator('.room-page:has([role=log]) .room-picture');
  const pictureWidth = async () => (await picture.boundingBox())?.width;
  // Half of 428: the host has one half of the width while a challenge runs.
  await expect.poll(pictureWidth).toBe(214);
  await mouse.move(60, 300);
  await mouse.down();
  // The drag covers 240 pixels to the right, in steps so that the page receives moves in between
  // and not one jump.
  await mouse.move(300, 300, { steps: 5 });
  await mouse.up();
  // The picture is at full width here although the challenge has not been won yet.
  await expect.poll(pictureWidth).toBe(428);
  await person.goesBack();
  driveAway(world, room!);
  await person.page.getByAltText(texts.won).waitFor();
  await person.doesNotSee(texts.title);
});

/** Somebody with a small phone, in a room whose host another one can challenge. */
async function entersOnSmallPhone() {
  const application = await startApplication();
  const { rooms, world } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  const [other, room] = world.rooms.all; // a film shows both
  await page.setViewportSize({ width: 320, height: 568 });
  await person.taps(new RegExp(room!.host.name));
  await page.getByRole('log').waitFor();
  return { rooms, world, person, page, room: room!, other: other! };
}

test('on a small phone the chat does not cover the scores of two hosts, and the leader has the wider part', async () => {
  const { rooms, world, person, page, room, other } = await entersOnSmallPhone();
  rooms.contests.begin(room, other);

  // The side is handed over as an argument because the function runs in the page and cannot see
  // variables of the test.
  const edge = async (part: string, side: 'top' | 'right' | 'bottom' | 'left') =>
    page.locator(part).evaluate((element, side) => element.getBoundingClientRect()[side], side);
  const spaceAboveChat = async (part: string) =>
    (await edge('.room-chat', 'top')) - (await edge(part, 'bottom'));
  await page.locator('.contest-teams').waitFor();
  expect(await spaceAboveChat('.contest-teams')).toBeGreaterThanOrEqual(0);
  const chatTop = await edge('.room-chat', 'top');
  // Each name describes the chat after the tap in that round; only the 'full' round goes on to the
  // checks of width.
  for (const height of ['high', 'full', 'below the picture']) {
    await person.taps(roomTexts.chatHeight);
    await page.waitForTimeout(300); // the chat grows
    expect(await spaceAboveChat('.contest-teams'), height).toBeGreaterThanOrEqual(0);
    if (height !== 'full') continue;
    // Proves that the chat really grew, so the check of the space above it was a real one.
    expect(await edge('.room-chat', 'top')).toBeLessThan(chatTop - 50);
    expect(await edge('.contest-scores', 'right')).toBe(320);
    rooms.dropBox(room);
    const links = await edge('.side-column.links', 'left');
    await expect.poll(() => edge('.contest-scores', 'right'), { message: 'beside a box' }).toBe(links);
    await page.setViewportSize({ width: 360, height: 568 });
    await expect.poll(() => edge('.contest-scores', 'right')).toBe(308);
    const firstGiver = await edge('.contest-givers:not(.of-peer) > :first-child', 'right');
    expect(firstGiver, 'beside the button to help').toBeLessThanOrEqual(await edge('.help-button', 'left'));
    // Back to the small size, so that the last round is measured on it too.
    await page.setViewportSize({ width: 320, height: 568 });
  }
  await person.sees(contestTexts.first);
  give(world, room, 100);
  give(world, other, 1);
  const width = async (part: string) => (await page.locator(`.contest-score > ${part}`).boundingBox())!.width;
  // The bars may still be moving to their new widths after the gifts, hence the poll.
  await expect.poll(async () => (await width('.own')) / (await width('.peer'))).toBeGreaterThan(5);

  await person.taps(roomTexts.sayHint);
  await page.evaluate(() => {
    const keyboard = 230;
    // No real keyboard opens here, so the visible height is overridden: 568 - 230 leaves 338.
    // Defining the property notifies nobody, which is why the resize event is sent by hand.
    Object.defineProperty(visualViewport, 'height', { value: innerHeight - keyboard });
    visualViewport!.dispatchEvent(new Event('resize'));
  });
  await expect.poll(() => spaceAboveChat('.contest-score')).toBeGreaterThan(30); // the hosts are seen between them
  expect(await edge('.contest-score', 'top')).toBeGreaterThan(await edge('.room-view .second', 'bottom'));
});

test('on a small phone a game leaves space for the scores of a challenge and a contest', async () => {
  const { rooms, world, person, page, room, other } = await entersOnSmallPhone();
  await person.taps(roomTexts.games);
  await person.taps('猜灯谜');
  /** The space between parts that stand one below the other, in pixels. */
  const spaces = (...parts: string[]) =>
    page.evaluate((parts) => {
      // All boxes are read in one call, so they belong to the same layout even while parts move.
      const boxes = parts.map((part) => document.querySelector(part)!.getBoundingClientRect());
      // Dropping the first box makes `at` point to the part above: a bottom of 100 and a next top
      // of 110 give 10. Negative means overlap, and rounding forgives fractions of a pixel.
      return boxes.slice(1).map(({ top }, at) => Math.round(top - boxes[at]!.bottom));
    }, parts);

  rooms.challenges.begin(room);
  await person.sees(texts.title);
  // The smallest gap decides, so a single overlap anywhere in the column fails the check.
  const least = async (...parts: string[]) => Math.min(...(await spaces('.room-view .second', ...parts)));
  await expect
    .poll(() => least('.challenge .side', '.challenge .title', '.room-chat'))
    .toBeGreaterThanOrEqual(0);

  driveAway(world, room);
  await person.doesNotSee(texts.title);
  rooms.contests.begin(room, other);
  await page.locator('.peer-host').waitFor();
  await expect
    .poll(() => least('.peer-host', '.contest-score', '.contest-teams', '.room-chat'))
    .toBeGreaterThanOrEqual(0);

  const belowBar = () =>
    page
      .locator('.room-view footer')
      .evaluate((bar) => Number.parseFloat(getComputedStyle(bar).paddingBottom));
  // Read while the game is open; the same padding must shrink below 20 once it is closed.
  expect(await belowBar()).toBeGreaterThan(100);
  await person.taps(roomTexts.closeGames);
  await person.taps(kitTexts.accept);
  await expect.poll(belowBar).toBeLessThan(20);
});

test('a challenge that ends while the person is in the next room leaves the host in full size', async () => {
  const application = await startApplication();
  const { rooms, world } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  const [, room, next] = world.rooms.all;
  await person.taps(new RegExp(room!.host.name));
  await page.getByRole('log').waitFor();
  // The page is looked up on every call, so the measure follows the person from room to room.
  const width = async () => {
    const here = page.locator('.room-page', { has: page.getByRole('log') });
    return (await here.locator('.room-picture').boundingBox())?.width;
  };
  await expect.poll(width).toBe(428);
  rooms.challenges.begin(room!);
  await expect.poll(width).toBe(214);

  // Wheel events go to whatever lies under the pointer, so it has to be over the page first.
  await page.mouse.move(380, 300);
  await person.turnsWheel(200);
  // The last chat line of the next room shows that the person has arrived; the challenge must end
  // only after that.
  await person.sees(next!.lines.at(-1)!.text);
  driveAway(world, room!);
  expect(rooms.challenges.isRunning(room!)).toBe(false);
  await person.turnsWheel(-200);
  await person.sees(room!.lines.at(-1)!.text);
  await expect.poll(width).toBe(428);
});

test('with a game open, banners of gifts cover neither the bars of a challenge nor the clock of a contest', async () => {
  const application = await startApplication();
  const { rooms, world } = application.sandbox;
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  const [, , room, other] = world.rooms.all;
  await person.taps(new RegExp(room!.host.name));
  await person.taps(roomTexts.games);
  await person.taps('猜灯谜');
  const box = async (part: string) => (await page.locator(part).first().boundingBox())!;

  rooms.challenges.begin(room!);
  await person.sees(texts.title);
  // Here the banners belong below the bars, while in the contest further down they belong above
  // the scores.
  const spaceBelowBars = async () => {
    const bars = await box('.challenge .side');
    return (await box('.gift-lanes')).y - bars.y - bars.height;
  };
  await expect.poll(spaceBelowBars).toBeGreaterThan(0);

  driveAway(world, room!);
  await person.doesNotSee(texts.title);
  rooms.contests.begin(room!, other!);
  await person.sees(contestTexts.first);
  const spaceAboveScores = async () => {
    const lanes = await box('.gift-lanes');
    return (await box('.contest-score')).y - lanes.y - lanes.height;
  };
  for (const height of [926, 740]) {
    await page.setViewportSize({ width: 360, height });
    await expect.poll(spaceAboveScores).toBeGreaterThan(20); // the clock stands there
  }
});

test('a sign that has ended does not appear again when a keyboard or a game closes', async () => {
  const { rooms, world, person, page, room } = await entersOnSmallPhone();
  rooms.challenges.begin(room);
  await person.sees(texts.title);
  driveAway(world, room);
  await page.getByAltText(texts.won).waitFor();
  const sign = page.locator('.signs > .outcome');
  // Jumps to the end of the animation instead of waiting for it.
  await sign.evaluate((element) => element.getAnimations()[0]!.finish());
  // A finished animation that holds no end state is no longer listed, so a non-empty list means
  // that the sign plays again.
  const appears = () => sign.evaluate((element) => element.getAnimations().length > 0);

  // One wide and low screen, one narrow and higher.
  for (const [width, height] of [[740, 360] as const, [214, 463] as const]) {
    await page.setViewportSize({ width, height });
    await person.taps(roomTexts.sayHint);
    await page.keyboard.press('Escape');
    // The check must wait until writing has ended, since the sign could reappear only when the
    // room returns to its usual state.
    await page.locator('.room-view:not(.speaking)').waitFor();
    expect(await appears(), `after writing, ${width} pixels wide`).toBe(false);
    await person.taps(roomTexts.games);
    await person.taps('猜灯谜');
    await person.taps(roomTexts.closeGames);
    await person.taps(kitTexts.accept);
    await page.locator('.room-view:not(.playing)').waitFor();
    expect(await appears(), `after a game, ${width} pixels wide`).toBe(false);
  }
});
