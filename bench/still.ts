import type { CDPSession } from 'playwright-core';
import { texts } from '#screens/home/texts.ts';
import { median, report } from './limits.ts';
import { Workbench } from './workbench.ts';

/*
 * What the application goes on costing when the phone is put down: the share of the main thread's time on each
 * main page after it has come to rest. It counts the processor's time, which others on the machine do not take.
 */

const COMING_TO_REST_MS = 6000;
const LOOKS = 5;
const LOOK_MS = 1000;

/** With limits in percent: a page on which pictures move may do more. */
const STILL = 1;
const MOVING = 5;
const pages: readonly (readonly [tab: string, atMost: number])[] = [
  [texts.feed, MOVING],
  [texts.voices, STILL],
  [texts.items, STILL],
  [texts.following, STILL],
  [texts.collections, STILL],
  [texts.messages, STILL],
  [texts.me, STILL],
];

const bench = await Workbench.open();
const { page, session } = await bench.takePhone();
await page.goto(await bench.serveSignedIn());
await session.send('Performance.enable', { timeDomain: 'threadTicks' });

const figures = [];
for (const [tab, atMost] of pages) {
  await page.locator('[role=tab]', { hasText: tab }).tap();
  await page.waitForTimeout(COMING_TO_REST_MS);
  const shares: number[] = [];
  for (let look = 0; look < LOOKS; look++) {
    const before = await busyTime(session);
    await page.waitForTimeout(LOOK_MS);
    const after = await busyTime(session);
    shares.push((100 * (after.busy - before.busy)) / (after.time - before.time));
  }
  figures.push({ name: tab, value: median(shares), unit: ' %', atMost });
}
await bench.close();
report(...figures);

/** Seconds that the main thread has worked, and seconds that have passed. */
async function busyTime(session: CDPSession): Promise<{ busy: number; time: number }> {
  const { metrics } = await session.send('Performance.getMetrics');
  return { busy: metrics.find(({ name }) => name === 'TaskDuration')!.value, time: performance.now() / 1000 };
}
