import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { findChromium } from './testing/find_chromium.mjs';
import { pageDependencies, pageResolve } from './vite.config.ts';

const oxc = { jsx: { runtime: 'automatic', importSource: 'preact' } } as const;
/** What looks at real pages waits until the tests in Node have left the processor free. */
const sequence = { groupOrder: 1 };

/** `.test.ts` runs in Node, `.test.tsx` in Chromium, `.journey.ts` with the whole application. */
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
        optimizeDeps: { include: [...pageDependencies, 'preact/test-utils'] },
        oxc,
        test: {
          name: 'chromium',
          include: ['src/**/*.test.tsx'],
          sequence,
          setupFiles: ['testing/open_scopes.ts', 'testing/chromium_setup.ts'],
          browser: {
            enabled: true,
            headless: true,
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
          sequence,
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
