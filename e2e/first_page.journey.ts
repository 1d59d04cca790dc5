/*
 * Guards how fast the application starts, in two ways. One test adds up the compressed size of the
 * scripts that a signed-out visitor loads. The other slows the browser down and compares two
 * moments: when the sandbox is asked for the rooms, and when the main tabs first stand in the
 * document.
 */
import { expect, test, vi } from 'vitest';
import { accountRequests } from '#account/wire.ts';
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
  // The lower bound keeps the test from passing on nothing: with no scripts found, or with sizes
  // reported as 0, the sum would be below any limit.
  expect(bytes).toBeGreaterThan(10_000);
  expect(bytes, JSON.stringify(scripts, null, 2)).toBeLessThan(MAX_SCRIPT_BYTES);
});

test('the rooms are asked for before the first page is drawn', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const person = await application.person({ account: world.accounts.all[0]!.phone });
  const phone = await person.page.context().newCDPSession(person.page);
  await phone.send('Emulation.setCPUThrottlingRate', { rate: 10 }); // drawing then takes much longer than a request
  // The spy and the script below must both be in place before the reload, which is the start that
  // gets measured.
  const enter = vi.spyOn(switches, 'enter');
  // A promise settles once, so later requests for the rooms do not move this time.
  const askedAt = new Promise<number>((asked) => {
    enter.mockImplementation((path) => void (path === accountRequests.roomsPath && asked(Date.now())));
  });
  // An init script runs before the page's own scripts, so the observer cannot miss the first tab.
  // It leaves the time in an attribute, where the test can wait for it.
  await person.page.addInitScript(() => {
    const placed = new MutationObserver(() => {
      if (!document.querySelector('.main-tab')) return;
      placed.disconnect();
      document.documentElement.dataset['placedAt'] = String(Date.now());
    });
    placed.observe(document, { childList: true, subtree: true });
  });
  await person.page.reload();
  const placedAt = await person.page.locator('[data-placed-at]').getAttribute('data-placed-at');
  expect(await askedAt).toBeLessThan(Number(placedAt));
});
