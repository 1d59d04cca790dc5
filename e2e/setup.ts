import { execFile } from 'node:child_process';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { promisify } from 'node:util';
import { chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { findChromium } from '../testing/find_chromium.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    /** Folder of the page as it is shipped, and of the programs beside it. */
    build: string;
    /** Where the browser can be reached that all journeys share. */
    browser: string;
  }
}

/** Before the first journey: builds the application and starts a browser. */
export default async function setup(project: TestProject): Promise<() => Promise<void>> {
  await mkdir('dist', { recursive: true });
  const build = await mkdtemp('dist/journeys-');
  const environment = { ...process.env, NODE_ENV: 'production' };
  const [browser] = await Promise.all([
    chromium.launchServer({ executablePath: findChromium(), args: ['--use-fake-device-for-media-stream'] }),
    promisify(execFile)(process.execPath, ['scripts/build.mjs', build], { env: environment }),
  ]);
  project.provide('build', build);
  project.provide('browser', browser.wsEndpoint());
  return async () => {
    await browser.close();
    await rm(build, { recursive: true });
  };
}
