import { expect, test } from 'vitest';
import { texts } from '#screens/sign_in/texts.ts';
import { startApplication } from './application.ts';

/** Compressed, as sent. */
const MOST_SCRIPT_BYTES = 80_000;

test('a newcomer finds the sign-in page, and little code stands before it', async () => {
  const application = await startApplication();
  const newcomer = await application.person();
  await newcomer.sees(texts.signIn);
  const scripts = await newcomer.page.evaluate(() =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name }) => name.endsWith('.js'))
      .map(({ name, encodedBodySize }) => ({ name, bytes: encodedBodySize })),
  );
  const bytes = scripts.reduce((sum, script) => sum + script.bytes, 0);
  expect(bytes).toBeGreaterThan(10_000);
  expect(bytes, JSON.stringify(scripts, null, 2)).toBeLessThan(MOST_SCRIPT_BYTES);
});
