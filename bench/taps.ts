import type { Page } from 'playwright-core';
import { texts as room } from '#live_room/texts.ts';
import { texts as home } from '#screens/home/texts.ts';
import { texts as settings } from '#screens/settings/texts.ts';
import { texts as kit } from '#ui_kit/texts.ts';
import { median, middleMean, report } from './limits.ts';
import { launchBrowser, type Phone, Workbench } from './workbench.ts';

/*
 * Measures how soon the screen responds to a tap anywhere in the application, compared with a button on an
 * empty page, and how soon the opened content appears. The two take turns, each in its own browser, on a slow
 * processor. The argument is the number of rounds.
 */

const ROUNDS = Number(process.argv[2] ?? 3);
/** The time for which people look at new content before they tap again. */
const LOOK_MS = 800;

const tab = (name: string) => `[role=tab]:has-text("${name}")`;
const named = (name: string) => `[aria-label="${name}"]`;
const labelled = (text: string) => `button:has-text("${text}")`;
const back = named(kit.back);
/** The phone's own way back, which is not a tap. */
const BACK = '';

/** Each step: the element to tap, and the element that must appear. */
const way: readonly (readonly [tapped: string, seen: string])[] = [
  [tab(home.voices), '.voice-clip'],
  [tab(home.items), '.item-category'],
  ['.item-card', '.item-viewer'],
  [BACK, '.item-category'],
  [tab(home.following), '.suggestion-feed'],
  [tab(home.feed), '.room-cover-card'],
  [named(home.search), '.search-landing'],
  [BACK, '.room-cover-card'],
  [tab(home.collections), '.series-card'],
  ['.series-card', '.series-viewer'],
  [BACK, '.series-card'],
  [tab(home.messages), '.inbox-row'],
  ['.inbox-row.conversation', '.conversation-input'],
  ['.conversation-input .more', '.panel.open'],
  [BACK, '.conversation-input'],
  [back, '.inbox-row'],
  ['.inbox-row:not(.conversation)', '.page-bar'],
  [back, '.inbox-row'],
  [tab(home.me), '.profile-settings'],
  ['.profile-settings', '.page-bar'],
  [labelled(settings.playback), '[role=switch]'],
  [back, '.page-bar'],
  [back, '.profile-settings'],
  [labelled(home.followers), '.follower-id'],
  ['button.open', '.profile-page'],
  [back, '.follower-id'],
  [back, '.profile-settings'],
  [labelled(home.wallet), '.page-bar'],
  [back, '.profile-settings'],
  [tab(home.discover), '.room-cover-card'],
  [tab(home.voices), '.voice-clip'],
  [tab(home.feed), '.room-cover-card'],
  ['.room-cover-card', '.room-bar'],
  ['.room-bar .say', '.room-input'],
  [BACK, '.room-bar'],
  [`.room-bar ${named(room.gifts)}`, '.gift-panel'],
  ['.gift-tile', '.gift-tile.selected'],
  ['.gift-panel [role=tab] >> nth=1', '.gift-panel'],
  [BACK, '.room-bar'],
  ['.room-pill', '.ranking'],
  [BACK, '.room-bar'],
  ['.room-host .who', '.profile-card'],
  [BACK, '.room-bar'],
];

const bench = await Workbench.open();
const address = await bench.serveSignedIn();

const empty = await openPhone(`data:text/html,<button onclick="this.textContent += '.'">.</button>`);
const answers = { empty: [] as number[], application: [] as number[] };
const arrivals: number[] = [];
for (let round = 0; round < ROUNDS; round++) {
  const phone = await openPhone(address);
  await placeOf(phone.page, '.room-cover-card');
  await phone.page.waitForTimeout(4000);
  for (const [tapped, seen] of way) {
    const { answer, arrival } = await tap(phone.page, tapped, seen);
    if (!tapped) continue;
    const reference = await tap(empty.page, 'button', 'button');
    answers.application.push(answer);
    answers.empty.push(reference.answer);
    arrivals.push(arrival);
  }
  await phone.page.context().browser()!.close();
}
await empty.page.context().browser()!.close();
await bench.close();

const share = (values: readonly number[], part: number) =>
  [...values].sort((one, other) => one - other)[Math.ceil(values.length * part) - 1]!;
// The browser rounds these times to 8 ms.
const [answer, button] = [middleMean(answers.application), middleMean(answers.empty)];
console.log(
  `${arrivals.length} taps: answered after ${answer.toFixed(0)} ms, 98 % within ${share(answers.application, 0.98)} ms; ` +
    `a button on an empty page after ${button.toFixed(0)} ms; the new page is there after ${median(arrivals).toFixed(0)} ms`,
);
report({ name: 'answer to a tap, times the button on an empty page', value: answer / button, atMost: 2 });

async function openPhone(address: string): Promise<Phone> {
  const phone = await bench.takePhone(1, await launchBrowser());
  await phone.page.addInitScript(watchTaps);
  await phone.page.goto(address);
  await phone.slowDown();
  return phone;
}

/** The milliseconds from the touch until the screen responds, and until the expected element appears. */
async function tap(page: Page, tapped: string, seen: string): Promise<{ answer: number; arrival: number }> {
  if (tapped === BACK) {
    await page.evaluate(() => history.back());
    await placeOf(page, seen);
    await page.waitForTimeout(LOOK_MS);
    return { answer: 0, arrival: 0 };
  }
  const [x, y] = await placeOf(page, tapped);
  await page.evaluate((seen) => taps.expect(seen), seen);
  await page.touchscreen.tap(x, y);
  const times = await page.evaluate(() => taps.times());
  await page.waitForTimeout(LOOK_MS);
  return times;
}

/** The middle of the first matching element that can be tapped, once there is one. */
async function placeOf(page: Page, selector: string): Promise<readonly [x: number, y: number]> {
  for (let look = 0; look < 100; look++) {
    const place = await page.locator(selector).evaluateAll((elements) => {
      const middles = elements.map((element) => {
        const { left, top, width, height } = element.getBoundingClientRect();
        return [left + width / 2, top + height / 2] as const;
      });
      return middles.find((middle, at) => elements[at]!.contains(document.elementFromPoint(...middle)));
    });
    if (place) return place;
    await page.waitForTimeout(100);
  }
  throw new Error(`${selector} cannot be tapped`);
}

/** The functions that `watchTaps` adds to the page. */
declare const taps: {
  expect(seen: string): void;
  times(): Promise<{ answer: number; arrival: number }>;
};

/**
 * Runs in the page. Records when the screen has responded to a tap, and when the expected element is visible.
 * Starts looking only after the response, because looking takes time too.
 */
function watchTaps(): void {
  const TIMEOUT_MS = 20_000;
  const frame = () => new Promise(requestAnimationFrame);
  let touched = 0;
  let answer: Promise<number>;
  let arrival: Promise<number>;
  const inSight = (selector: string) =>
    [...document.querySelectorAll(selector)].some((element) => {
      const { left, right, top, bottom } = element.getBoundingClientRect();
      const within = left < innerWidth && right > 0 && top < innerHeight && bottom > 0;
      return within && element.checkVisibility({ visibilityProperty: true }) && !element.closest('[inert]');
    });
  const nextClick = () =>
    new Promise<number>((tell) => {
      const observer = new PerformanceObserver((list) => {
        const click = list.getEntriesByName('click')[0];
        if (!click) return;
        observer.disconnect();
        tell(click.duration);
      });
      observer.observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit);
      setTimeout(() => tell(16), 3000); // the observer does not report quicker responses
    });
  const appearance = async (selector: string) => {
    await new Promise((clicked) => addEventListener('click', clicked, { capture: true, once: true }));
    await frame(); // the response
    do {
      if (performance.now() - touched > TIMEOUT_MS) throw new Error(`${selector} does not appear`);
      await frame();
    } while (!inSight(selector));
    await new Promise((drawn) => setTimeout(drawn));
    return performance.now() - touched;
  };
  addEventListener('pointerdown', ({ timeStamp }) => (touched = timeStamp), { capture: true });
  Object.assign(window, {
    taps: {
      expect(selector: string) {
        answer = nextClick();
        arrival = appearance(selector);
      },
      times: async () => ({ answer: await answer, arrival: await arrival }),
    },
  });
}
