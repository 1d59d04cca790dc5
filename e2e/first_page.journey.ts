import { expect, test } from 'vitest';
import { texts } from '#screens/sign_in/texts.ts';
import { startApplication } from './application.ts';

/** The limit for the compressed scripts. */
const MAX_SCRIPT_BYTES = 80_000;

test('the sign-in page loads with little code', async () => {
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
  expect(bytes, JSON.stringify(scripts, null, 2)).toBeLessThan(MAX_SCRIPT_BYTES);
});
