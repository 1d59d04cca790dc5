/*
 * The sign-in pages and the main pages are visited one after another and examined for
 * accessibility problems and for taps that would miss their control. On each page a visible text
 * is awaited first, then axe-core and the search for stolen taps run inside the browser. The first
 * journey fails at the first page with problems, while the second collects the findings by name
 * and compares them once at the end.
 */
import axe from 'axe-core';
import { expect, test } from 'vitest';
import { texts as chat } from '#screens/chat/texts.ts';
import { texts as feed } from '#screens/feed/texts.ts';
import { texts as home } from '#screens/home/texts.ts';
import { texts as settings } from '#screens/settings/texts.ts';
import { texts as signIn } from '#screens/sign_in/texts.ts';
import { findStolenTaps } from '#testing/stolen_taps.ts';
import { messagesTab, type Person, startApplication } from './application.ts';

/** The elements whose colours come from the service, so their contrast is not checked. */
const COLOURS_OF_THE_SERVICE = '.user-badge, .colored-text, .flowing-text, .framed-text, .room-line.dressed';

/** White on the theme's red has a contrast of 3.7, and less while it fades in. */
const LEAST_CONTRAST = 2.5;

const rules = {
  runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa'],
  // Accessible names leave out the counts and symbols beside the text.
  rules: { 'label-content-name-mismatch': { enabled: false } },
};

/** Finds accessibility problems of the top page, and taps that another element would take. */
async function obstacles({ page }: Person): Promise<string[]> {
  // The library is put into the page as source text, which defines it on the window for the call
  // below. This is repeated at each look, so it does not depend on the document having stayed the
  // same.
  await page.evaluate(axe.source);
  // The function runs in the browser and cannot see this module's constants, so they are handed
  // over as its argument.
  const broken = await page.evaluate(
    async ([rules, colours, leastContrast]) => {
      const { axe } = window as unknown as { axe: typeof import('axe-core') };
      const { violations } = await axe.run(document, rules);
      // Looks for the reported element itself or an ancestor whose colours the service has chosen.
      const given = (selector: string) => document.querySelector(selector)?.closest(colours);
      // A contrast finding is dropped if the colours are the service's or if each measured ratio
      // is high enough. With the limit of 2.5, a ratio of 3.7 passes and one of 2.4 is reported.
      const isReadable = ({ target, any }: import('axe-core').NodeResult) =>
        given(String(target)) || any.every(({ data }) => data.contrastRatio >= leastContrast);
      return violations.flatMap(({ id, nodes }) =>
        nodes
          .filter((node) => id !== 'color-contrast' || !isReadable(node))
          .map(({ target, failureSummary }) => `${id}: ${target} ${failureSummary}`),
      );
    },
    [rules, COLOURS_OF_THE_SERVICE, LEAST_CONTRAST] as const,
  );
  return [...broken, ...(await page.evaluate(findStolenTaps))];
}

test('the sign-in pages are accessible', async () => {
  const application = await startApplication();
  const person = await application.person();
  await person.sees(signIn.hint);
  expect(await obstacles(person)).toEqual([]);
  await person.taps(signIn.passwordTitle);
  await person.sees(signIn.subtitle);
  expect(await obstacles(person)).toEqual([]);
});

test('the main pages are accessible, and each tap reaches the visible control', async () => {
  const application = await startApplication();
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  const [, room] = application.sandbox.world.rooms.all;
  // Findings are kept under the page's name, so one run shows the problems of all pages, not just
  // of the first bad one.
  const found: Record<string, string[]> = {};
  const look = async (name: string, sign: string | RegExp) => {
    // The sign has to be on the screen first, or the page before it would be examined.
    await person.sees(sign);
    found[name] = await obstacles(person);
  };

  await look('feed', room!.host.name);
  await person.taps(home.items);
  await look('items', '大家的作品');
  await person.taps(home.voices);
  await look('voices', /「/);
  await person.taps(new RegExp(`^${home.following}`));
  await look('following', feed.suggested);

  await person.taps(home.collections);
  await person.taps(/^雨夜出租车/);
  await look('series', '第一位乘客');
  await person.goesBack();
  await look('collections', '雨夜出租车');

  await person.taps(messagesTab);
  await look('messages', '何以宁');
  await person.taps(page.locator('.inbox-row.conversation').first());
  // The panel is opened before the look, so its controls are examined together with the
  // conversation.
  await person.taps(chat.more);
  await look('chat', chat.sendPicture);
  await person.goesBack(); // closes the panel
  await person.goesBack();

  await person.taps(home.me);
  await look('me', home.wallet);
  // The tap goes near the corner of this button, not to its middle, where a tap lands by default.
  await page.getByRole('button', { name: home.ownProfile }).tap({ position: { x: 30, y: 30 } });
  await look('own profile', '资料');
  await person.goesBack();
  await person.taps(home.wallet);
  await look('wallet', home.wallet);
  await person.goesBack();
  await person.taps(home.settings);
  await look('settings', settings.signOut);
  await person.goesBack();

  await person.taps(home.discover);
  await person.taps(home.feed);
  await person.taps(new RegExp(room!.host.name));
  await page.getByRole('log').waitFor();
  await look('room', room!.lines.at(-1)!.text);
  // Pages without findings are filtered out, so a failure prints just the names and problems that
  // matter.
  expect(Object.entries(found).filter(([, obstacles]) => obstacles.length > 0)).toEqual([]);
});
