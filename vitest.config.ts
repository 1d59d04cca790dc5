import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './testing/find_chromium.mjs';
import { pageDependencies, pageResolve } from './vite.config.ts';

const oxc = { jsx: { runtime: 'automatic', importSource: 'preact' } } as const;
/**
 * `.test.ts` runs in Node, `.test.tsx` in Chromium, `.journey.ts` with the whole application: one kind after
 * the other, since a page on a busy processor answers late.
 */
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'node',
          include: ['{src,host,sandbox,scripts,testing}/**/*.test.ts'],
          setupFiles: ['testing/open_scopes.ts'],
          environment: 'node',
          testTimeout: 30_000, // some start programs, and the machine may be busy
          isolate: false, // files of one worker share their modules: half the time
        },
      },
      {
        resolve: pageResolve,
        optimizeDeps: { include: [...pageDependencies, 'jsqr', 'preact/test-utils'] },
        oxc,
        test: {
          name: 'chromium',
          include: ['src/**/*.test.tsx'],
          sequence: { groupOrder: 1 },
          setupFiles: ['testing/open_scopes.ts', 'testing/chromium_setup.ts'],
          browser: {
            enabled: true,
            headless: true,
            connectTimeout: 120_000,
            screenshotFailures: false,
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
          name: 'journeys',
          include: ['e2e/**/*.journey.ts'],
          globalSetup: 'e2e/setup.ts',
          sequence: { groupOrder: 2 },
          maxWorkers: 4, // each has a browser page or two, a host and the sandbox at work
          testTimeout: 120_000,
          hookTimeout: 60_000,
          expect: { poll: { timeout: 15_000 } }, // as patient as the steps of a page
        },
      },
    ],
  },
});
