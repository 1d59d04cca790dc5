import { availableParallelism } from 'node:os';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './testing/find_chromium.mjs';
import { pageDependencies, pageResolve } from './vite.config.ts';

/** The machine may be busy, and some tests start programs. */
const patience = { testTimeout: 60_000, hookTimeout: 60_000, expect: { poll: { timeout: 15_000 } } };
const oxc = { jsx: { runtime: 'automatic', importSource: 'preact' } } as const;
/**
 * `.test.ts` runs in Node, `.test.tsx` in Chromium, `.journey.ts` with the whole application: one kind after
 * the other, since a page on a busy processor answers late.
 */
export default defineConfig({
  test: {
    silent: 'passed-only', // what a failed test has printed helps to mend it
    projects: [
      {
        test: {
          ...patience,
          name: 'node',
          include: ['{src,host,sandbox,scripts,testing}/**/*.test.ts'],
          setupFiles: ['testing/open_scopes.ts'],
          environment: 'node',
          isolate: false, // files of one worker share their modules: half the time
        },
      },
      {
        resolve: pageResolve,
        optimizeDeps: { include: [...pageDependencies, 'jsqr', 'preact/test-utils'] },
        oxc,
        test: {
          ...patience,
          name: 'chromium',
          include: ['src/**/*.test.tsx'],
          sequence: { groupOrder: 1 },
          setupFiles: ['testing/open_scopes.ts', 'testing/chromium_setup.ts'],
          browser: {
            enabled: true,
            headless: true,
            connectTimeout: 120_000,
            screenshotFailures: false,
            locators: { exact: false }, // as in the journeys
            provider: playwright({
              launchOptions: { executablePath: findChromium() },
              contextOptions: { hasTouch: true, isMobile: true, deviceScaleFactor: 2, locale: 'zh-CN' },
            }),
            instances: [{ browser: 'chromium', viewport: { width: 428, height: 926 } }],
          },
        },
      },
      {
        test: {
          ...patience,
          name: 'journeys',
          include: ['e2e/**/*.journey.ts'],
          globalSetup: 'e2e/setup.ts',
          sequence: { groupOrder: 2 },
          // Each has a browser page or two, a host and the sandbox at work.
          maxWorkers: Math.min(4, Math.ceil(availableParallelism() / 2)),
          testTimeout: 300_000,
        },
      },
    ],
  },
});
