import { execFileSync } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type Browser, chromium } from 'playwright-core';
import { build } from 'vite';
import { startHost } from '#host/host.ts';
import { startSandbox } from '#sandbox/sandbox.ts';
import { findChromium } from '../testing/find_chromium.mjs';
import { median, report } from './limits.ts';

/*
 * How soon the first screen can be used, against the first paint of a page that holds one line of text
 * made by React. Both come from the same host to a browser that knows neither, on a slow processor.
 */

const ROUNDS = 21;
const SLOWED = 4;

const folder = mkdtempSync(join(tmpdir(), 'porchlight-'));
const pages = { react: join(folder, 'react'), application: join(folder, 'page') };
execFileSync(process.execPath, ['scripts/build.mjs', folder], { stdio: 'inherit' });
await build({
  configFile: false,
  logLevel: 'warn',
  root: 'bench/react_page',
  build: { outDir: pages.react, emptyOutDir: true, modulePreload: { polyfill: false } },
});

const sandbox = await startSandbox();
const startPage = (page: string) => startHost({ config: sandbox.deployment, dataDir: `${page} data`, page });
const react = await startPage(pages.react);
const application = await startPage(pages.application);
const browser = await chromium.launch({ executablePath: findChromium() });

const times = { react: [] as number[], application: [] as number[] };
for (let round = 0; round < ROUNDS; round++) {
  times.react.push(await timeToFirst('p', react.address, browser));
  times.application.push(await timeToFirst('button, input', application.address, browser));
}

await browser.close();
for (const part of [react, application, sandbox]) await part.release();
rmSync(folder, { recursive: true });

const [paint, usable] = [median(times.react), median(times.application)];
console.log(`React ${paint.toFixed(0)} ms, application ${usable.toFixed(0)} ms`);
report({ name: 'React page to first screen', value: paint / usable, atLeast: 1 });

/** Milliseconds from the beginning until something of this kind has been drawn. */
async function timeToFirst(selector: string, address: string, browser: Browser): Promise<number> {
  const context = await browser.newContext({
    viewport: { width: 428, height: 926 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
  });
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWED });
  await page.goto(address, { waitUntil: 'commit' });
  const time = await page.evaluate(async (selector) => {
    const frame = () => new Promise(requestAnimationFrame);
    while (!document.querySelector(selector)?.checkVisibility()) await frame();
    await new Promise((drawn) => setTimeout(drawn)); // this frame is drawn before any timer runs
    return performance.now();
  }, selector);
  await context.close();
  return time;
}
