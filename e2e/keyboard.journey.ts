/*
 * Two journeys use the application without a pointer, apart from one tap that selects a tab.
 * Movement between controls goes through goesTo, which presses Tab or Shift+Tab, checks at each
 * stop that the focus can be seen, and gives up with the list of stops. Where the code types or
 * presses Enter without goesTo, it relies on the page having moved the focus by itself, for
 * instance after a dialog or a panel opens or closes.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { texts as roomTexts } from '#live_room/texts.ts';
import { texts as chat } from '#screens/chat/texts.ts';
import { texts as home } from '#screens/home/texts.ts';
import { texts as signIn } from '#screens/sign_in/texts.ts';
import { texts as kit } from '#ui_kit/texts.ts';
import { type Person, startApplication } from './application.ts';

test('signing in, writing a message and entering a room work with the keyboard alone', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const person = await application.person();
  const { page } = person;
  const { keyboard } = page;

  await person.sees(signIn.hint);
  await goesTo(person, page.getByRole('button', { name: signIn.passwordTitle }));
  await keyboard.press('Enter');
  await goesTo(person, page.getByPlaceholder(signIn.accountHint));
  await keyboard.type('13800000001');
  // One Tab must lead from the account straight to the password, since the next keys are typed
  // without looking for the field.
  await keyboard.press('Tab');
  await keyboard.type('lantern1');
  await keyboard.press('Enter');
  await page.getByRole('dialog', { name: signIn.agreement }).waitFor();
  // Nothing moves the focus to the dialog's button here, so the open dialog has to take Enter as
  // consent by itself.
  await keyboard.press('Enter');

  const [, room] = world.rooms.all;
  await person.sees(room!.host.name);
  // The tab lies before the present focus, so the way to it is backwards.
  await goesTo(person, page.getByRole('tab', { name: home.discover }), 'Shift+Tab');
  await keyboard.press('Enter');
  await person.sees(home.refreshFeed);
  await keyboard.press('Escape');
  await person.doesNotSee(home.refreshFeed);
  // The arrows move along the tabs, so Escape must have left the focus on the tab from which the
  // menu was opened.
  await keyboard.press('ArrowRight');
  await keyboard.press('ArrowRight');
  await goesTo(person, page.getByRole('button', { name: /何以宁/ }));
  await keyboard.press('Enter');
  await goesTo(person, page.getByRole('textbox', { name: chat.message }));
  await keyboard.type('灯会见');
  await keyboard.press('Enter');
  await page.locator('.chat-bubble', { hasText: '灯会见' }).waitFor();
  await goesTo(person, page.getByRole('button', { name: chat.more }));
  await keyboard.press('Enter');
  await goesTo(person, page.getByRole('button', { name: chat.gifts }));
  await keyboard.press('Escape');
  // Closing the panel has to return the focus to the button that opened it. Otherwise the person
  // would have to start again from the top of the page.
  await expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel)).toBe(chat.more);
  await goesTo(person, page.getByRole('button', { name: kit.back }), 'Shift+Tab');
  await keyboard.press('Enter');

  await goesTo(person, page.getByRole('tab', { name: home.messages }));
  // Two steps back along the tabs undo the two steps to the right above.
  await keyboard.press('ArrowLeft');
  await keyboard.press('ArrowLeft');
  await goesTo(person, page.getByRole('button', { name: new RegExp(room!.host.name) }));
  await keyboard.press('Enter');
  await page.getByRole('log').waitFor();
  expect(await page.title()).toContain(room!.host.name);
  const say = page.getByRole('button', { name: roomTexts.sayHint });
  expect(await say.and(page.locator(':focus')).count(), 'Space would write, not turn to the next room').toBe(
    0,
  );
  await goesTo(person, say);
  // Enter opens the field and focuses it, and a second Enter sends the line and returns the focus
  // to the button. The second line proves that this works again without a single Tab.
  for (const line of ['晚上好', '灯真好看']) {
    await keyboard.press('Enter');
    await page.getByRole('textbox', { name: roomTexts.sayHint }).and(page.locator(':focus')).waitFor();
    await keyboard.type(line);
    await keyboard.press('Enter');
    await say.and(page.locator(':focus')).waitFor();
  }
  await goesTo(person, page.getByRole('button', { name: roomTexts.games }));
  await keyboard.press('Enter');
  await goesTo(person, page.locator('.entry-panel button', { hasText: '猜灯谜' }));
  await keyboard.press('Enter');
  await page.frameLocator('.entry-panel iframe').getByRole('button').first().waitFor();
  // Leaving a game raises a question. Once it is accepted, the focus must be back on the button
  // for writing.
  await person.goesBack();
  await goesTo(person, page.getByRole('button', { name: kit.accept }));
  await keyboard.press('Enter');
  await say.and(page.locator(':focus')).waitFor();
  await goesTo(person, page.getByRole('button', { name: kit.back }));
  await keyboard.press('Enter');
  await page.locator('.room-page').first().waitFor({ state: 'detached' });
});

test('Tab leads to one card of a carousel, and the arrow keys turn it', async () => {
  const person = await (await startApplication()).person({ account: '13800000001' });
  const { page } = person;
  await person.taps(home.items);
  const cards = page.locator('.item-carousel button');
  await goesTo(person, cards.first());
  // The position is read anew at each call, because the carousel moves its cards while the focus
  // changes.
  const left = async () => (await cards.first().boundingBox())!.x;
  const begin = await left();
  await page.keyboard.press('ArrowRight');
  await page.keyboard.press('ArrowLeft');
  await expect.poll(left).toBe(begin);
  // From the first card the arrow leads round to the last one, which must then stand exactly where
  // the first one stood.
  await page.keyboard.press('ArrowLeft');
  await cards.last().and(page.locator(':focus')).waitFor();
  await expect.poll(async () => (await cards.last().boundingBox())!.x).toBe(begin);
  // A second card must not be a stop: one Tab leaves the whole carousel.
  await page.keyboard.press('Tab');
  expect(await cards.and(page.locator(':focus')).count()).toBe(0);
  // The arrows pressed in the carousel must not have changed the tab of the page around it.
  await page.getByRole('tab', { name: home.items, selected: true }).waitFor();
});

/** Presses Tab until the control has the focus. Checks that the focus is visible at each stop. */
async function goesTo({ page }: Person, wanted: Locator, key = 'Tab'): Promise<void> {
  // Pages that lie underneath can hold controls of the same name, so hidden ones are left out.
  const target = wanted.filter({ visible: true });
  await target.first().waitFor();
  const stops: string[] = [];
  // The key is pressed before the first comparison, so a control that already has the focus is
  // left and reached only after a full round. The limit of 100 stops ends the search where the
  // control cannot be reached.
  while (stops.length < 100) {
    await page.keyboard.press(key);
    const { stop, seen } = await page.evaluate(() => {
      const at = document.activeElement as HTMLElement;
      // An outline counts as visible focus. The body and text fields are accepted without one.
      const framed = getComputedStyle(at).outlineStyle !== 'none';
      return { stop: at.ariaLabel ?? at.textContent, seen: framed || at.matches('body, input, textarea') };
    });
    stops.push(stop.slice(0, 20));
    expect(seen, `the focus is seen on ${stop}`).toBe(true);
    if (await target.and(page.locator(':focus')).count()) return;
  }
  throw new Error(`${wanted} is not reached by ${key}: ${stops.join(' | ')}`);
}
