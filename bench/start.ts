import { join } from 'node:path';
import { build } from 'vite';
import { ANY_PATH } from '#sandbox/switches.ts';
import { median, report } from './limits.ts';
import { launchBrowser, Workbench } from './workbench.ts';

/*
 * Measures how soon a newcomer can use the first screen, and how soon someone who has signed in before can use
 * the tabs and sees the first room. Compares both with the first paint of a React page that contains one line
 * of text. All pages come from the same kind of host to a browser without a cache, on a slow processor. They
 * take turns, so that other programs slow all of them equally. The argument is the number of rounds.
 */

const ROUNDS = Number(process.argv[2] ?? 21);
/** How long the service takes to answer over a mobile network. */
const NETWORK_MS = 80;

const bench = await Workbench.open();
bench.sandbox.switches.delay(ANY_PATH, NETWORK_MS);
const reactPage = join(bench.folder, 'react');
await build({
  configFile: false,
  logLevel: 'warn',
  root: 'bench/react_page',
  base: './',
  build: { outDir: reactPage, emptyOutDir: true, modulePreload: { polyfill: false } },
});

/** What must be visible on each page. A picture counts once it is loaded and no longer hidden. */
const starts = {
  react: { address: await bench.serve(undefined, reactPage), seen: ['p'] },
  newcomer: { address: await bench.serve(), seen: ['button, input'] },
  signedIn: { address: await bench.serveSignedIn(), seen: ['.main-tab', '.room-cover-card img'] },
};

const rounds: Record<keyof typeof starts, number[]>[] = [];
for (let round = 0; round < ROUNDS; round++) {
  rounds.push({
    react: await timesUntilSeen(starts.react),
    newcomer: await timesUntilSeen(starts.newcomer),
    signedIn: await timesUntilSeen(starts.signedIn),
  });
}
await bench.close();

const timeOf = (start: keyof typeof starts, at = 0) => median(rounds.map((times) => times[start][at]!));
const paint = timeOf('react');
const [first, tabs, room] = [timeOf('newcomer'), timeOf('signedIn'), timeOf('signedIn', 1)];
console.log(
  `React ${paint.toFixed(0)} ms, first screen ${first.toFixed(0)} ms; ` +
    `signed in: tabs ${tabs.toFixed(0)} ms, first room ${room.toFixed(0)} ms`,
);
console.log('Times the React page:');
report(
  { name: 'first screen', value: first / paint, atMost: 1.1 },
  { name: 'signed in, tabs', value: tabs / paint, atMost: 2 },
  { name: "signed in, first room's picture", value: room / paint, atMost: 2.75 },
);

/** The milliseconds until each element has been drawn. */
async function timesUntilSeen({ address, seen }: { address: string; seen: string[] }): Promise<number[]> {
  const browser = await launchBrowser();
  const { page, slowDown } = await bench.takePhone(1, browser);
  await slowDown();
  await page.addInitScript(watchFor, seen);
  await page.goto(address, { waitUntil: 'commit' });
  const times = await page.evaluate(() => drawn);
  await browser.close();
  return times;
}

/** The result of `watchFor`. */
declare const drawn: Promise<number[]>;

/** Runs in the page. Records when each element has been drawn. */
function watchFor(selectors: readonly string[]): void {
  const isThere = (element: Element | null) =>
    element?.checkVisibility({ opacityProperty: true }) &&
    (!(element instanceof HTMLImageElement) || element.naturalWidth > 0);
  const timeOf = async (selector: string) => {
    while (!isThere(document.querySelector(selector))) await new Promise(requestAnimationFrame);
    await new Promise((next) => setTimeout(next)); // this frame is drawn before the timer runs
    return performance.now();
  };
  Object.assign(globalThis, { drawn: Promise.all(selectors.map(timeOf)) });
}
