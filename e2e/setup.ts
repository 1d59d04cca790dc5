import { execFile } from 'node:child_process';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { promisify } from 'node:util';
import { chromium } from 'playwright-core';
import type { TestProject } from 'vitest/node';
import { findChromium } from '../testing/find_chromium.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    /** The folder of the built application. */
    build: string;
    /** The address of the browser that all journeys share. */
    browser: string;
  }
}

/** Builds the application and starts a browser, before the first journey. */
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
