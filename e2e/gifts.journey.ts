/*
 * Buys and gives gifts in a real browser page while the sandbox world keeps the coins, prices and
 * bags. Each test starts an application of its own, prepares the world, lets one or two persons
 * tap, and checks both the page and the world. The amounts build on one another, so an extra or a
 * missing purchase shows in the balances.
 */
import { expect, test } from 'vitest';
import { texts as accountTexts } from '#account/texts.ts';
import { ownedItemRequests } from '#account/wire.ts';
import { fillText } from '#core/text_table.ts';
import { texts as coinTexts } from '#gifts/coins/texts.ts';
import { texts } from '#gifts/texts.ts';
import { texts as roomTexts } from '#live_room/texts.ts';
import { texts as chatTexts } from '#screens/chat/texts.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { startApplication } from './application.ts';

test('a person without enough coins buys some and gives a gift, which appears in the chat', async () => {
  const application = await startApplication();
  const { accounts, chats } = application.sandbox.world;
  const phones = ['13800000001', '13800000002'];
  const [giver, receiver] = phones.map((phone) => accounts.find(phone)!.person);
  chats.send(receiver!, giver!, '今天下雨了');
  // 60 coins do not reach for the gift at 88. The package for 18 adds 180, which gives 240, and
  // the gift then leaves 240 - 88 = 152.
  giver!.coins = 60;
  const [lin, shu] = await Promise.all(phones.map((account) => application.person({ account })));

  await lin!.opensChat(receiver!.name);
  await lin!.taps(chatTexts.more);
  await lin!.taps(chatTexts.gifts);
  await lin!.page.getByRole('button', { name: sharedTexts.coinsOffer }).waitFor(); // above the gifts
  await lin!.taps(/^油纸伞/);
  const give = fillText(texts.giveNamed, { name: '油纸伞' });
  await lin!.taps(give);

  // The smallest sufficient package is preselected.
  const paymentPage = lin!.page.context().waitForEvent('page');
  await lin!.taps(fillText(coinTexts.pay, { price: 18 }));
  await lin!.taps(sharedTexts.close); // this browser keeps the application in front, so it shows the link
  await (await paymentPage).getByRole('button').tap();
  await (await paymentPage).getByText('支付成功').waitFor();
  expect(giver!.coins).toBe(240);
  await lin!.taps(kitTexts.back);
  await lin!.page.getByRole('button', { name: fillText(texts.balance, { coins: 240 }) }).waitFor();
  await lin!.taps(give);

  await shu!.opensChat(giver!.name);
  await shu!.sees(/油纸伞/);
  expect(giver!.coins).toBe(152);
});

/** Runs in the page: presses a button at the moment when a text appears. */
const pressesWhenItChanges = ([label, text]: string[]) =>
  new Promise<void>((done) => {
    // The function runs inside the page and cannot use anything from this module. Both strings
    // come in one array because evaluate passes a single argument.
    const observer = new MutationObserver(() => {
      if (!document.body.textContent.includes(text!)) return;
      // Stops observing before the click, so that changes caused by the click cannot press again.
      observer.disconnect();
      [...document.querySelectorAll('button')].find((button) => button.textContent === label)!.click();
      done();
    });
    observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  });

test('gifts and coins are bought for the prices of today, also when the phone has slept', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const { person } = world.accounts.find('13800000001')!;
  person.coins = 2000;
  const lin = await application.person({ account: '13800000001' });
  await lin.taps(new RegExp(world.rooms.all[1]!.host.name));
  await lin.taps(roomTexts.gifts);
  await lin.taps(/^油纸伞/);
  const give = lin.page.getByRole('button', { name: fillText(texts.giveNamed, { name: '油纸伞' }) });
  // The price must open the label and be followed by white space, so that 88 does not pass for
  // 880.
  const costs = (price: number) => expect.poll(() => give.innerText()).toMatch(new RegExp(`^${price}\\s`));
  await costs(88);
  // The factors apply to the base price and do not pile up: 88 × 5 = 440, and factor 10 later
  // gives 880.
  switches.raisePrices(5);
  await lin.sleeps(8 * 60);
  await costs(440);
  switches.raisePrices(10);
  await lin.looksOn(10);
  // The price has risen since the button was drawn. The answer names 880 and takes nothing, and
  // only the next tap, on the new price, leaves 2000 - 880 = 1120.
  await lin.taps(give);
  await lin.sees(fillText(accountTexts.priceChanged, { price: 880 }));
  expect(person.coins).toBe(2000);
  await costs(880);
  await lin.taps(give);
  await expect.poll(() => person.coins).toBe(1120);

  await lin.taps(fillText(texts.balance, { coins: 1120 }));
  // At factor 10 the package for 18 holds 18 coins, at factor 2 it holds 90, hence 1120 + 90 =
  // 1210 at the end.
  await lin.taps(/^18 金币/);
  switches.raisePrices(2);
  const pay = fillText(coinTexts.pay, { price: 18 });
  // Not awaited yet, because the observer must be in place before the sleep after which the amount
  // changes.
  const pressed = lin.page.evaluate(pressesWhenItChanges, [pay, '90 金币']);
  await lin.sleeps(8 * 60);
  await pressed;
  const paymentPage = lin.page.context().waitForEvent('page');
  await lin.taps(pay);
  await (await paymentPage).getByRole('button').tap();
  await expect.poll(() => person.coins).toBe(1210);
});

test('an owned item whose answer is late goes out once, also when the panel opens again meanwhile', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const lin = await application.person({ account: '13800000001' });
  const { person } = world.accounts.find('13800000001')!;
  const roses = () => world.bags.of(person)[0]!.count;
  const before = roses();
  await lin.taps(new RegExp(world.rooms.all[1]!.host.name));
  await lin.page.getByRole('log').waitFor();

  switches.delay(ownedItemRequests.usePath, 6000);
  await lin.taps(roomTexts.gifts);
  await lin.taps('背包');
  const rose = lin.page.getByRole('button', { name: /^玫瑰/ });
  await lin.taps(rose);
  const give = lin.page.getByRole('button', { name: texts.give, exact: true });
  await lin.taps(give);
  await lin.goesBack();
  await lin.taps(roomTexts.gifts); // opens with the bag
  await lin.taps(rose);
  // Without force, Playwright would wait for an enabled button and so hold this tap back until the
  // first answer had come.
  await give.tap({ force: true });
  await lin.page.getByRole('button', { name: texts.give, exact: true, disabled: false }).waitFor();
  await lin.page
    .getByText(`${texts.owned} ${before - 1}`)
    .first()
    .waitFor();
  // The count of requests matters too: the rose alone would not tell whether a second request had
  // been sent and refused.
  expect([roses(), switches.count(ownedItemRequests.usePath)]).toEqual([before - 1, 1]);
});
