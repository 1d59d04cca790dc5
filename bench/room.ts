import type { CDPSession, Page } from 'playwright-core';
import { texts } from '#live_room/texts.ts';
import { recordFrames } from './frame_reports.ts';
import { report } from './limits.ts';
import { type Phone, Workbench } from './workbench.ts';

/*
 * Runs a live room with fifty events per second on a slow processor. The list must keep its length, memory
 * must stay constant, the page must draw as many frames as one without events, and what moves must move smoothly.
 * The argument is the duration in seconds; for a whole evening, use `npm run bench:room 600`.
 */

const SECONDS = Number(process.argv[2] ?? 20);
const UPDATE_MS = 20;
const MAX_LINES = 520;
/** The room to which the fair page leads. */
const ROOM = '9005';

const bench = await Workbench.open();
const { sandbox } = bench;
const address = await bench.serveSignedIn();
const busy = await openPage();
await enterRoom(busy.page);
const idle = await openPage();
await idle.page.goto('about:blank'); // the first page plays videos

const stop = simulateActivity();
await busy.page.waitForTimeout(MAX_LINES * UPDATE_MS + 2000);
const before = await usedMemory(busy.session);
const [idleFrames = 0, busyFrames = 0] = await Promise.all(
  [idle, busy].map(({ page }) => framesPerSecond(page, SECONDS)),
);
const after = await usedMemory(busy.session);
// Not measured together with the count above, which forces the page to draw each frame.
const seen = await recordFrames(busy.session, () => busy.page.waitForTimeout(SECONDS * 1000));
const smooth = seen.filter(({ jerky }) => !jerky).length;
stop();
const lines = await countLines(busy.page);

await bench.close();

console.log(`frames a second: ${busyFrames.toFixed(1)}, on an idle page ${idleFrames.toFixed(1)}`);
console.log(`memory: ${before.toFixed(1)} MB, ${SECONDS} s later ${after.toFixed(1)} MB`);
report(
  { name: 'lines', value: lines, atMost: MAX_LINES, atLeast: MAX_LINES },
  { name: 'memory grown by', value: after - before, unit: ' MB', atMost: 1 },
  { name: 'frames where an idle page draws 60', value: (60 * busyFrames) / idleFrames, atLeast: 58 },
  { name: 'smooth frames of 60', value: (60 * smooth) / seen.length, atLeast: 58 },
);

/** Opens the application on a slow phone. */
async function openPage(): Promise<Phone> {
  const phone = await bench.takePhone();
  await phone.page.goto(address);
  await phone.slowDown();
  return phone;
}

/** Enters the room through the fair page, to which everyone is invited at the second start. */
async function enterRoom(page: Page): Promise<void> {
  const { world } = sandbox;
  world.invitation = { title: 'fair', pictureUrl: world.media.noticeUrl('lantern_fair'), page: 'activity' };
  await page.getByRole('tablist').first().waitFor();
  await page.goto(address);
  await page.getByRole('button', { name: 'fair' }).tap();
  await page.frameLocator('iframe').locator('a[href^="live:"]').tap();
  await page.getByRole('log').waitFor();
  await page.getByRole('button', { name: texts.follow, exact: true }).tap(); // otherwise a sheet asks for it later
}

/** Lets people chat, send gifts, enter and leave. Returns a function that stops them. */
function simulateActivity(): () => void {
  const { rooms, people, accounts } = sandbox.world;
  /** Without the person who watches: their own lines do not wait for their turn. */
  const others = people.all.filter((person) => person !== accounts.all[0]!.person);
  const room = rooms.find(ROOM)!;
  const gift = rooms.gifts[0]!;
  let count = 0;
  const timer = setInterval(() => {
    const person = others[++count % others.length]!;
    person.coins = gift.price;
    if (count % 10 === 0) rooms.give(room, person, gift);
    else if (count % 10 === 5) rooms.leave(room, person);
    else rooms.say(room, person, `${count}`.repeat(1 + (count % 7)));
    rooms.arrive(room, person);
  }, UPDATE_MS);
  return () => clearInterval(timer);
}

/** Scrolls to the oldest line, because only then all lines are in the page. */
function countLines(page: Page): Promise<number> {
  return page.getByRole('log').evaluate(async (log) => {
    const scroller = log.parentElement!;
    for (let count = 0; count < log.childElementCount; ) {
      count = log.childElementCount;
      scroller.scrollTop = -scroller.scrollHeight;
      await new Promise((resolve) => setTimeout(resolve, 500));
    }
    return log.childElementCount;
  });
}

/** Frames per second in the best quarter of the seconds, because other programs disturb the rest. */
async function framesPerSecond(page: Page, seconds: number): Promise<number> {
  const counts = await page.evaluate(async (seconds) => {
    const counts: number[] = [];
    for (let second = 0; second < seconds; second++) {
      const start = performance.now();
      let frames = 0;
      while (performance.now() - start < 1000) {
        await new Promise(requestAnimationFrame);
        frames++;
      }
      counts.push((frames * 1000) / (performance.now() - start));
    }
    return counts;
  }, seconds);
  const best = counts.sort((one, other) => other - one).slice(0, Math.ceil(seconds / 4));
  return best.reduce((sum, count) => sum + count, 0) / best.length;
}

/** The memory used after garbage collection, in megabytes. */
async function usedMemory(session: CDPSession): Promise<number> {
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  return usedSize / 1024 ** 2;
}
