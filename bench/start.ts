import { join } from 'node:path';
import { build } from 'vite';
import { median, report } from './limits.ts';
import { Workbench } from './workbench.ts';

/*
 * How soon the first screen can be used, against the first paint of a page that holds one line of text
 * made by React. Both come from the same host to a browser that knows neither, on a slow processor.
 */

const ROUNDS = 21;

const bench = await Workbench.open();
const reactPage = join(bench.folder, 'react');
await build({
  configFile: false,
  logLevel: 'warn',
  root: 'bench/react_page',
  build: { outDir: reactPage, emptyOutDir: true, modulePreload: { polyfill: false } },
});
const react = await bench.serve(undefined, reactPage);
const application = await bench.serve();

const times = { react: [] as number[], application: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.react.push(await timeToFirst('p', react));
  times.application.push(await timeToFirst('button, input', application));
}
await bench.close();

const [paint, usable] = [median(times.react), median(times.application)];
console.log(`React ${paint.toFixed(0)} ms, application ${usable.toFixed(0)} ms`);
report({ name: 'React page to first screen', value: paint / usable, atLeast: 1 });

/** Milliseconds from the beginning until something of this kind has been drawn. */
async function timeToFirst(selector: string, address: string): Promise<number> {
  const { page, slowDown } = await bench.takePhone();
  await slowDown();
  await page.goto(address, { waitUntil: 'commit' });
  const time = await page.evaluate(async (selector) => {
    const frame = () => new Promise(requestAnimationFrame);
    while (!document.querySelector(selector)?.checkVisibility()) await frame();
    await new Promise((drawn) => setTimeout(drawn)); // this frame is drawn before any timer runs
    return performance.now();
  }, selector);
  await page.context().close();
  return time;
}
