import type { CDPSession } from 'playwright-core';
import { texts } from '#screens/home/texts.ts';
import { median, report } from './limits.ts';
import { Workbench } from './workbench.ts';

/*
 * Measures what the application costs while nobody touches it: the share of time for which the main thread
 * works on each main page. Counts processor time, which other programs do not affect.
 */

const SETTLE_MS = 6000;
const LOOKS = 5;
const LOOK_MS = 1000;

/** Limits in percent. Pages with moving pictures have a higher one. */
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
  await page.waitForTimeout(SETTLE_MS);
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

/** The seconds of work of the main thread, and the seconds that have passed. */
async function busyTime(session: CDPSession): Promise<{ busy: number; time: number }> {
  const { metrics } = await session.send('Performance.getMetrics');
  return { busy: metrics.find(({ name }) => name === 'TaskDuration')!.value, time: performance.now() / 1000 };
}
