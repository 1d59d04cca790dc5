/*
 * Checks hot replacement during development in a real browser. A tiny Preact program is written to
 * a temporary folder and served by Vite with the `replaceViews` plugin, and a page is opened on
 * it. The test then edits the files on disk through `change` and watches the open page. Edits to
 * styles and views must arrive without a reload, while an edit to a class must cause one. The
 * edits build on each other, so their order matters.
 */
import { mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { chromium, type Page } from 'playwright-core';
import { createServer } from 'vite';
import { expect, inject, onTestFinished, test } from 'vitest';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { replaceViews } from '../scripts/replace_views.ts';

const sources = {
  'index.html': `<div id="app"></div><script type="module" src="/src/main.ts"></script>`,
  'src/main.ts': `
    import { h, render } from 'preact';
    import { Counter } from './counter.tsx';
    render(h(Counter, {}), document.getElementById('app'));`,
  'src/counter.tsx': `
    import { useState } from 'preact/hooks';
    import { Step } from './step.ts';
    import './counter.css';
    export function Counter() {
      const [count, setCount] = useState(0);
      return <button onClick={() => setCount(count + new Step().size)}>Taps: {count}</button>;
    }`,
  'src/counter.css': `button { color: red }`,
  'src/step.ts': `
    import { Name } from './name.tsx';
    globalThis.loaded = (globalThis.loaded ?? 0) + 1;
    export class Step { size = 1; name = Name; }`,
  'src/name.tsx': `export function Name() { return <i>one</i>; }`,
};

/** Opens a small page as `npm run dev` serves it. */
async function openPage(): Promise<{ page: Page; change(file: string, from: string, to: string): void }> {
  const folder = temporaryFolder();
  mkdirSync(join(folder, 'src'));
  // Bare imports such as `preact` are looked up from the folder of the importing file, so the
  // temporary folder needs a `node_modules` of its own.
  symlinkSync(resolve('node_modules'), join(folder, 'node_modules'));
  for (const [name, source] of Object.entries(sources)) writeFileSync(join(folder, name), source);
  // The dependencies are listed up front because Vite reloads the page when it has to bundle one
  // it discovers late, and such a reload would spoil a test about reloads.
  const vite = await createServer({
    configFile: false,
    logLevel: 'error',
    root: folder,
    cacheDir: join(folder, 'cache'),
    plugins: [replaceViews()],
    oxc: { jsx: { runtime: 'automatic', importSource: 'preact' } },
    optimizeDeps: { include: ['preact', 'preact/hooks', 'preact/jsx-dev-runtime', '@preact/signals'] },
    server: { host: '127.0.0.1', port: 0, fs: { strict: false } },
  });
  onTestFinished(() => vite.close());
  await vite.listen();
  const browser = await chromium.connect(inject('browser'));
  onTestFinished(() => browser.close());
  const page = await browser.newPage();
  await page.goto(vite.resolvedUrls!.local[0]!);
  return {
    page,
    change(file, from, to) {
      const path = join(folder, 'src', file);
      // A string pattern replaces the first occurrence only, and a text that does not occur leaves
      // the file as it was.
      writeFileSync(path, readFileSync(path, 'utf8').replace(from, to));
    },
  };
}

test('a changed view appears in the open page, a changed class reloads it', async () => {
  const { page, change } = await openPage();
  const button = page.getByRole('button');
  await button.click();
  await expect.poll(() => button.textContent()).toBe('Taps: 1');

  change('counter.css', 'red', 'rgb(1, 2, 3)');
  await expect.poll(() => button.evaluate((it) => getComputedStyle(it).color)).toBe('rgb(1, 2, 3)');
  change('name.tsx', 'one', 'two'); // the class imports it
  change('counter.tsx', 'Taps', 'Clicks');
  await expect.poll(() => button.textContent()).toBe('Clicks: 1'); // with its state
  // A new initial value starts the state afresh: the count goes from 1 to 5 instead of being kept.
  change('counter.tsx', 'useState(0)', 'useState(5)');
  await expect.poll(() => button.textContent()).toBe('Clicks: 5');
  // `step.ts` counts its runs on `globalThis`, so running it again in the same page would give 2.
  expect(await page.evaluate('loaded'), 'times that the class was loaded').toBe(1);

  // The wait begins before the edit, as the load event could otherwise pass unnoticed.
  const reloaded = page.waitForEvent('load');
  change('step.ts', 'size = 1', 'size = 10');
  await reloaded;
  await button.click();
  // The reloaded page starts at 5 and one tap adds the new size of 10.
  await expect.poll(() => button.textContent()).toBe('Clicks: 15');
});
