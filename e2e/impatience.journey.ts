/*
 * Taps faster, longer or later than needed and checks that nothing is paid, called, blocked or
 * opened by accident. The usual pattern is to delay an answer with a switch, tap a place while the
 * page changes beneath it, and then read the coins, the block list or the count of requests.
 * Several tests arrange the lists so that a costly button comes to lie exactly where the finger
 * already is. Others repeat the action with a deliberate tap, to show that the button does work
 * once it has been seen.
 */
import type { Locator } from 'playwright-core';
import { expect, test, vi } from 'vitest';
import { sessionRequests } from '#account/session/sign_in_wire.ts';
import { accountRequests, itemRequests } from '#account/wire.ts';
import { delay } from '#core/delay.ts';
import { fillText } from '#core/text_table.ts';
import { texts as giftTexts } from '#gifts/texts.ts';
import { texts as roomTexts } from '#live_room/texts.ts';
import { callWire } from '#realtime/calls/wire.ts';
import { texts as callTexts } from '#screens/calls/texts.ts';
import { texts as chatTexts } from '#screens/chat/texts.ts';
import { texts as feedTexts } from '#screens/feed/texts.ts';
import { feedRequests } from '#screens/feed/wire.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as itemTexts } from '#screens/items/texts.ts';
import { texts as profileTexts } from '#screens/profile/texts.ts';
import { texts as seriesTexts } from '#screens/series/texts.ts';
import { texts as signInTexts } from '#screens/sign_in/texts.ts';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { type Person, type Place, startApplication } from './application.ts';

const ACCOUNT = '13800000001';

/** The text of the button at a place. */
const buttonAt = ({ page }: Person, place: Place) =>
  page.evaluate(({ x, y }) => {
    // The topmost element may be a text or a picture inside the button, so the search climbs to
    // the button itself. Where there is none, the result is an empty string.
    const button = document.elementFromPoint(x, y)?.closest('button');
    return button ? `${button.ariaLabel} ${button.textContent}` : '';
  }, place);

/** A place on the same wide button that is not in the gap between a list's two columns. */
const beside = ({ x, y }: Place): Place => ({ x: x - 60, y });

/** Swaps two items of a list. */
function swap<T>(list: T[], one: T, other: T): void {
  // Both positions are read before anything is written. The list is changed in place, and both
  // items must be in it, as indexOf would otherwise give -1.
  const [at, to] = [list.indexOf(one), list.indexOf(other)];
  [list[at], list[to]] = [other, one];
}

test('who taps on at a room or a post that opens slowly does not pay for it', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const { rooms, posts } = world;
  const lin = world.accounts.find(ACCOUNT)!.person;
  lin.coins = 1000;
  const person = await application.person({ account: ACCOUNT });

  const paid = rooms.all.at(-1)!;
  swap(rooms.all, paid, rooms.all[0]!);
  await person.sleeps(10);
  await person.taps(new RegExp(paid.host.name));
  const pay = beside(await person.placeOf(roomTexts.payEntry));
  await person.goesBack();
  // Looks up which room's card lies where the pay button will be, to put the paid room there. The
  // first tap then opens this room, and the following ones hit the place of its pay button.
  const inFeed = await buttonAt(person, pay);
  swap(rooms.all, paid, rooms.all.find(({ host }) => inFeed.includes(host.name))!);
  await person.sleeps(10);
  // The feed must show the new order before the tapping starts, or the first tap would open
  // another room.
  await expect.poll(() => buttonAt(person, pay)).toContain(paid.host.name);
  switches.delay(accountRequests.playbackPath, 1200);
  await person.keepsTapping(pay);
  await person.sees(roomTexts.payEntry);
  expect(lin.coins).toBe(1000);
  switches.delay(accountRequests.playbackPath, 700);
  switches.raisePrices(10);
  // The room is still open and its prices are now ten times as high. The taps go on while the new
  // price replaces the old one, and neither may be paid.
  await person.keepsTapping(pay);
  await person.page.locator('.entry-price', { hasText: '300' }).waitFor();
  expect(lin.coins).toBe(1000);
  await person.goesBack();

  switches.raisePrices(1);
  const locked = posts.all.find(({ price }) => price > 0)!;
  swap(posts.all, locked, posts.all[0]!);
  await person.taps(homeTexts.items);
  await person.taps(person.page.getByText(locked.text).first());
  const unlock = beside(await person.placeOf(itemTexts.unlock));
  await person.goesBack();
  // Makes sure that the place of the unlock button lies on the card of the locked post. Elsewhere
  // the taps would not open it and the unchanged coins would prove nothing.
  expect(await buttonAt(person, unlock)).toContain(locked.text);
  switches.delay(itemRequests.openPath, 1200);
  await person.keepsTapping(unlock);
  await person.sees(itemTexts.unlock);
  expect(lin.coins).toBe(1000);
});

test('a price that appears or changes just as somebody taps is not paid by this tap', async () => {
  const application = await startApplication();
  const { calls, switches, world } = application.sandbox;
  const { rooms, posts } = world;
  const lin = world.accounts.find(ACCOUNT)!.person;
  const [paid, locked] = [rooms.all.at(-1)!, posts.all.find(({ price }) => price > 0)!];
  swap(rooms.all, paid, rooms.all[0]!);
  swap(posts.all, locked, posts.all[0]!);
  // More than enough for each price here, so that coins left untouched cannot be due to a lack of
  // them.
  lin.coins = 10_000;
  const person = await application.person({ account: ACCOUNT });
  const { page } = person;
  await page.context().grantPermissions(['microphone']);
  /** Presses a button in the moment in which it is there with this text, and once more half a second later. */
  const pressesAtOnce = (name: string, text: string) =>
    page.evaluate(
      async ([name, text]) => {
        const find = () =>
          [...document.querySelectorAll('button')].find(
            ({ textContent }) => textContent.includes(name!) && textContent.includes(text!),
          );
        // Looks once per frame, so the press follows the button's appearance almost at once.
        // Playwright's own tap would first wait until the button is stable.
        while (!find()) await new Promise(requestAnimationFrame);
        const { x, y, width, height } = find()!.getBoundingClientRect();
        const at = { clientX: x + width / 2, clientY: y + height / 2, bubbles: true };
        for (let press = 0; press < 2; press++) {
          // The button is searched again for each event, because the page may have replaced the
          // element in the meantime. It has to exist throughout, or the call fails.
          find()!.dispatchEvent(new PointerEvent('pointerup', at));
          find()!.dispatchEvent(new MouseEvent('click', { ...at, detail: 1 }));
          await new Promise((done) => setTimeout(done, 500));
        }
      },
      [name, text],
    );

  switches.delay(accountRequests.playbackPath, 1500);
  await person.taps(new RegExp(paid.host.name));
  // The empty text is contained in every text, so the name alone decides here.
  await pressesAtOnce(roomTexts.payEntry, '');
  expect(lin.coins).toBe(10_000);
  await person.goesBack();
  switches.delay(itemRequests.openPath, 1500);
  await person.taps(homeTexts.items);
  await person.taps(page.getByText(locked.text).first());
  await pressesAtOnce(itemTexts.unlock, '');
  expect(lin.coins).toBe(10_000);
  // The same button, tapped in the ordinary way, does buy the post. This shows that the early
  // presses were ignored and the button was not simply dead.
  await person.taps(itemTexts.unlock);
  await expect.poll(() => locked.paidBy.size).toBe(1);
  await person.goesBack();

  await person.taps(homeTexts.voices);
  const callee = page.locator('.user-list-row .open').first();
  await callee.waitFor();
  switches.raisePrices(10);
  switches.delay(callWire.entryPath, 1500);
  const ask = vi.spyOn(calls, 'ask');
  await person.taps(callee);
  const call = page.getByRole('button', { name: callTexts.startCall });
  const price = Number((await call.textContent())!.match(/\d+/)![0]);
  // The call button first shows the old price, and the delayed answer brings the new one. If it
  // read 20, the press would come in the moment in which it reads 200.
  await pressesAtOnce(callTexts.startCall, String(10 * price));
  expect(ask).not.toHaveBeenCalled();
});

test('who taps on after a button has done its work gives, calls, blocks and releases nobody else', async () => {
  const application = await startApplication();
  const { calls, switches, world } = application.sandbox;
  const { people, rooms } = world;
  const lin = world.accounts.find(ACCOUNT)!.person;
  lin.coins = 1000;
  const person = await application.person({ account: ACCOUNT });
  await person.page.context().grantPermissions(['microphone']);

  await person.taps(new RegExp(rooms.all[1]!.host.name));
  await person.page.getByRole('log').waitFor();
  // The panel opens over the card, with a gift under the finger.
  await person.keepsTapping(await person.placeOf(new RegExp(roomTexts.tasks)));
  expect(lin.coins).toBe(1000);
  // Chooses a gift and closes the panel, so that the next opening can have a button that gives
  // right away.
  await person.taps(person.page.getByText(rooms.gifts[0]!.name, { exact: true }));
  await person.goesBack();
  await person.keepsTapping(await person.placeOf(roomTexts.gifts)); // the button that gives comes to lie there
  await person.page.getByRole('button', { name: giftTexts.give, exact: true }).waitFor();
  expect(lin.coins).toBe(1000);
  await person.taps(giftTexts.give);
  await person.keepsTapping(await person.placeOf(giftTexts.give), 3);
  // One tap and then three more on the same button are all meant, hence four gifts are paid.
  await expect.poll(() => lin.coins).toBe(1000 - 4 * rooms.gifts[0]!.price);
  await person.goesBack();
  await person.goesBack();

  await person.taps(homeTexts.voices);
  await person.taps(person.page.locator('.user-list-row .open').first());
  // Remembers where the call button lies and goes back to the list. Tapping on there opens a
  // person first and then hits the place of the button.
  const call = await person.placeOf(person.page.getByText(callTexts.startCall));
  await person.goesBack();
  const ask = vi.spyOn(calls, 'ask');
  await person.keepsTapping(call);
  await person.sees(callTexts.startCall);
  expect(ask).not.toHaveBeenCalled();
  await person.goesBack();

  await person.taps(homeTexts.me);
  await person.keepsTapping(await person.placeOf(new RegExp(homeTexts.followers)));
  expect(switches.count(accountRequests.followPath)).toBe(0);
  const before = people.followersOf(lin).length;
  // The name is left empty, so the pattern consists of the fixed words of the label and fits
  // whoever comes first.
  const first = (label: string) => person.page.getByRole('button', { name: new RegExp(label) }).first();
  switches.delay(accountRequests.blockPath, 1200);
  // Once the first person is blocked, the next row can move up under the finger. However the nine
  // taps fall, exactly one follower may be gone.
  await person.keepsTapping(await person.placeOf(first(fillText(profileTexts.blockNamed, { name: '' }))), 9);
  expect(people.followersOf(lin).length).toBe(before - 1);

  // Together with the one blocked above, these three make four. Tapping on at the first release
  // button may free one of them, which leaves three.
  for (const follower of people.followersOf(lin).slice(0, 3)) people.block(lin, follower);
  await person.taps(profileTexts.blocked);
  await person.keepsTapping(await person.placeOf(first(profileTexts.unblock)));
  expect(people.blockedBy(lin).size).toBe(3);
});

test('quick taps that are meant all count, and a gift is paid only by a finger on the button that gives', async () => {
  const application = await startApplication();
  const { people, rooms } = application.sandbox.world;
  const lin = application.sandbox.world.accounts.find(ACCOUNT)!.person;
  lin.coins = 100_000;
  const person = await application.person({ account: ACCOUNT });
  const { page } = person;
  /** Taps a place this often, with the pauses of somebody quick. */
  const tapsQuickly = async (place: Place, times: number, pause = 600) => {
    for (let tap = 0; tap < times; tap++) {
      await page.touchscreen.tap(place.x, place.y);
      await delay(pause);
    }
  };
  const [gift] = rooms.gifts;
  const give = page.getByRole('button', { name: giftTexts.give, exact: true });

  await person.taps(new RegExp(rooms.all[1]!.host.name));
  await person.taps(roomTexts.gifts);
  await person.taps(page.getByText(gift!.name, { exact: true }));
  await person.placeOf(give);
  const { x, y, height } = (await give.boundingBox())!;
  await person.goesBack();
  await person.taps(roomTexts.gifts); // the button that gives comes to lie there
  await give.waitFor();
  // Lets the button lie there for a while before the first tap, so that the taps count as meant.
  await delay(850);
  // Ten pixels inside the left edge, at half the height: three taps, three gifts.
  await tapsQuickly({ x: x + 10, y: y + height / 2 }, 3);
  await expect.poll(() => lin.coins).toBe(100_000 - 3 * gift!.price);
  // The distances are pixels to the left of the button, so these taps miss it narrowly and must
  // not pay. The loop variable hides the helper of the same name.
  for (const beside of [8, 14, 8, 12]) await tapsQuickly({ x: x - beside, y: y + height / 2 }, 1, 800);
  expect(lin.coins).toBe(100_000 - 3 * gift!.price);
  await person.goesBack();
  await person.goesBack();

  for (const one of people.all.slice(20, 26)) people.block(lin, one);
  await person.taps(homeTexts.me);
  await person.taps(new RegExp(homeTexts.followers));
  await person.taps(profileTexts.blocked);
  const release = page.getByRole('button', { name: profileTexts.unblock });
  const place = await person.placeOf(release.first());
  // Six people are blocked at first. Each round frees one and waits until the list has shrunk,
  // from five down to two.
  for (let left = 5; left >= 2; left--) {
    await tapsQuickly(place, 1, 0);
    await expect.poll(() => release.count()).toBe(left);
    // The next row has moved up under the finger and takes a tap only after it has been there for
    // a while, so the pause is slightly longer than SEEN_MS.
    await delay(SEEN_MS + 50);
  }
  expect(people.blockedBy(lin).size).toBe(2);
});

test('tapping once more than needed skips no choice, hides no host and blocks nobody', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const newcomer = await application.person();
  await newcomer.taps(signInTexts.agreement);
  await newcomer.writes(signInTexts.phoneHint, '13900000000');
  await newcomer.taps(signInTexts.sendCode);
  await newcomer.sees(/秒后重发/);
  await newcomer.writes(signInTexts.codeHint, '246810');
  switches.delay(sessionRequests.codePath, 1200);
  await newcomer.keepsTapping(await newcomer.placeOf(signInTexts.signIn));
  // The choice is still open here, so none of the taps that went on after signing in has made or
  // skipped it.
  await newcomer.taps(profileTexts.otherPeople);

  const person = await application.person({ account: ACCOUNT });
  const { page } = person;
  await person.taps(homeTexts.discover);
  await person.taps(homeTexts.pagerLayout);
  await person.sees(world.rooms.all[0]!.title);
  await page.getByRole('button', { name: world.rooms.all[0]!.host.name }).last().hover();
  // Holds the button down until the choice to hide appears; letting go earlier would make it a
  // short press.
  await page.mouse.down();
  await person.sees(feedTexts.hide);
  await page.mouse.up();
  const tapsTwice = async (what: string | Locator) => {
    const { x, y } = await person.placeOf(what);
    // Waits until the button counts as seen, so that the first tap works. The second follows just
    // after the time of a double tap and therefore has to be stopped by something other than the
    // double tap rule.
    await delay(SEEN_MS);
    for (let tap = 0; tap < 2; tap++) {
      await page.touchscreen.tap(x, y);
      await delay(DOUBLE_TAP_MS + 50);
    }
  };
  await tapsTwice(feedTexts.hide);
  await person.sees(feedTexts.hideWarning);
  expect(switches.count(feedRequests.hidePath)).toBe(0);
  await person.goesBack();

  await person.taps(homeTexts.me);
  await person.taps(new RegExp(homeTexts.followers));
  const block = fillText(profileTexts.blockNamed, { name: '' });
  await tapsTwice(page.getByRole('button', { name: new RegExp(block) }).first());
  expect(switches.count(accountRequests.blockPath)).toBe(0);
});

test('what appears by itself takes no tap that was meant for what lay there', async () => {
  const application = await startApplication();
  const { rooms, world } = application.sandbox;
  const room = world.rooms.all[1]!;
  const person = await application.person({ account: ACCOUNT });
  const { page } = person;
  /** Taps a place in the moment in which a button appears there. */
  const tapsAsItAppears = (button: string) =>
    page.evaluate(async (button) => {
      // Has to be running before the button exists. Callers that cause the appearance themselves
      // start it without awaiting it, then trigger the change; awaiting it first would wait
      // forever.
      while (!document.querySelector(button)) await new Promise(requestAnimationFrame);
      const { x, y, width, height } = document.querySelector(button)!.getBoundingClientRect();
      const at = { clientX: x + width / 2, clientY: y + height / 2, bubbles: true, detail: 1 };
      // The events go to whatever is topmost at this point, as with a finger, and not necessarily
      // to the button itself.
      const target = document.elementFromPoint(at.clientX, at.clientY)!;
      target.dispatchEvent(new PointerEvent('pointerup', at));
      target.dispatchEvent(new MouseEvent('click', at));
    }, button);

  await person.taps(new RegExp(room.host.name));
  await page.getByRole('log').waitFor();
  await page.locator('.room-tools-list button').first().waitFor();
  const card = page.getByRole('dialog');
  const tapped = tapsAsItAppears('.notice-edge-button > button');
  rooms.offers.begin(room);
  await tapped;
  await delay(SEEN_MS);
  expect(await card.count()).toBe(0);
  // A deliberate tap on the same button does open the card, so the earlier one was left out on
  // purpose.
  await person.taps(page.locator('.notice-edge-button > button'));
  await card.waitFor();
  await person.goesBack();

  const left = tapsAsItAppears('.dimmed-room > .leave button');
  world.rooms.close(room);
  await left;
  await delay(SEEN_MS);
  await person.sees(roomTexts.ended);
  await person.taps(roomTexts.leave);
  // The closed room has to be gone before the feed beneath it is tapped again.
  await page.locator('.live-room-page').waitFor({ state: 'detached' });

  const [other] = world.rooms.all;
  await person.taps(new RegExp(other!.host.name));
  await page.getByRole('log').waitFor();
  const missed = tapsAsItAppears('.confirm-dialog button');
  rooms.remove(other!, world.accounts.find(ACCOUNT)!.person, '请文明发言');
  await missed;
  await delay(SEEN_MS);
  await person.sees('请文明发言');
  await person.taps(roomTexts.leave);
  await page.locator('.live-room-page').waitFor({ state: 'detached' });

  await person.taps(homeTexts.collections);
  await person.taps(/^雨夜出租车/);
  // Can be awaited at once, because the prompt comes up during the series without any further
  // step.
  await tapsAsItAppears('.room-prompt .go');
  await delay(SEEN_MS);
  expect(await page.locator('.live-room-page').count()).toBe(0);
  await person.taps(seriesTexts.goToRoom);
  await page.locator('.live-room-page').waitFor();
});

test('somebody to call who is found late does not come over a chat', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const [lin, shu] = [ACCOUNT, '13800000002'].map((phone) => world.accounts.find(phone)!.person);
  world.chats.send(shu!, lin!, '今晚去灯会吗？');
  const person = await application.person({ account: ACCOUNT });
  switches.delay(callWire.somebodyPath, 3000);
  await person.taps(feedTexts.callSomebody);
  await person.opensChat(shu!.name);
  // The request was sent before the chat was opened, so after another 3000 ms its answer is due.
  // Checking sooner would pass before anything could have appeared.
  await delay(3000);
  await person.writes(chatTexts.inputHint, '去');
  expect(await person.page.getByText(callTexts.startCall).count()).toBe(0);
});
