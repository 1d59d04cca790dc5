import { expect, test, vi } from 'vitest';
import { texts as accountTexts } from '#account/texts.ts';
import { fillText } from '#core/text_table.ts';
import { texts as coinTexts } from '#gifts/coins/texts.ts';
import { texts as giftTexts } from '#gifts/texts.ts';
import { texts as roomCallTexts } from '#live_room/call_offer/texts.ts';
import { texts as roomTexts } from '#live_room/texts.ts';
import { texts as callTexts } from '#realtime/calls/texts.ts';
import { callWire } from '#realtime/calls/wire.ts';
import { callIdOf, priceOf } from '#sandbox/calls/private_calls.ts';
import { texts } from '#screens/calls/texts.ts';
import { texts as chatTexts } from '#screens/chat/texts.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as inboxTexts } from '#screens/inbox/texts.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { messagesTab, type Person, startApplication } from './application.ts';

const PHONES = ['13800000001', '13800000002'];
/** One measurement of the sound can take many seconds on a busy machine. */
const busy = { timeout: 60_000 };

async function opensCall(invited: Person, name: string): Promise<void> {
  await invited.opensChat(name);
  await invited.taps(invited.page.getByText(chatTexts.callLabel).last());
}

async function follows(invited: Person, name: string): Promise<void> {
  await opensCall(invited, name);
  await invited.taps(invited.page.getByText(texts.startCall));
}

/** Measures the loudest sound that arrives from the other person, over a moment. */
const loudness = ({ page }: Person) =>
  page.evaluate(async () => {
    const { srcObject } = document.querySelector<HTMLVideoElement>('.remote-view video')!;
    const context = new AudioContext();
    const heard = context.createAnalyser();
    context.createMediaStreamSource(srcObject as MediaStream).connect(heard);
    const wave = new Float32Array(heard.fftSize);
    let loudest = 0;
    for (let look = 0; look < 50; look++) {
      await new Promise((resolve) => setTimeout(resolve, 30));
      heard.getFloatTimeDomainData(wave);
      loudest = Math.max(loudest, ...wave);
    }
    await context.close();
    return loudest;
  });

test('a call between two people survives a network failure and a lost microphone, can be muted, and ends with its length', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const [one, other] = PHONES.map((phone) => world.accounts.find(phone)!.person);
  const [mine, theirs] = await Promise.all(PHONES.map((account) => application.person({ account })));
  for (const { page } of [mine!, theirs!]) await page.context().grantPermissions(['microphone']);
  application.sandbox.calls.invite(other!, one!);
  application.sandbox.calls.invite(one!, other!);
  other!.coins = 1; // enough for a rose: picking up is free
  const recorded = () => Promise.all([mine!, theirs!].map((person) => person.isRecorded()));

  await opensCall(theirs!, one!.name);
  await theirs!.sees(`${priceOf(one!)}${texts.perMinute}`); // until the other person asks
  await follows(mine!, other!.name);
  await mine!.sees(texts.asked);
  await theirs!.taps(theirs!.page.getByText(texts.startCall));
  for (const person of [mine!, theirs!]) await person.sees(texts.callTime);
  application.sandbox.calls.breakConnections();
  await mine!.sees(/^\d\d:(0[3-9]|[1-5]\d)$/); // the call goes on
  await expect.poll(() => loudness(mine!), busy).toBeGreaterThan(0.1);

  // While the microphone may not be used, the person is told. A new one takes over by itself.
  await theirs!.page.context().clearPermissions();
  await theirs!.sees(texts.microphoneLost);
  await theirs!.page.context().grantPermissions(['microphone']);
  await theirs!.doesNotSee(texts.microphoneLost);
  await expect.poll(() => loudness(mine!), busy).toBeGreaterThan(0.1);

  const [rose] = world.rooms.gifts;
  await theirs!.taps(texts.gift); // the callee can give gifts too
  await theirs!.taps(theirs!.page.getByText(rose!.name, { exact: true }));
  await theirs!.taps(giftTexts.give);
  await mine!.sees(new RegExp(`${other!.name}.*${rose!.name}`));
  await theirs!.page.keyboard.press('Escape');

  await theirs!.taps(texts.mute);
  await theirs!.taps(texts.say);
  await theirs!.taps(texts.close);
  await theirs!.sees(texts.say); // still muted after writing
  await expect.poll(() => loudness(mine!), busy).toBe(0);
  expect(await recorded()).toEqual([true, true]);
  await theirs!.taps(texts.gift);
  await theirs!.taps(fillText(giftTexts.balance, { coins: 0 }));
  await theirs!.sees(coinTexts.buyCoins);

  await mine!.taps(texts.hangUp);
  await mine!.goesBack(); // keeps the call
  await mine!.taps(texts.hangUp);
  await mine!.page.locator('.room-gift-animation').evaluate((gifts) => {
    gifts.style.pointerEvents = 'auto'; // shows whether a large gift would cover the question
  });
  await mine!.taps(texts.hangUp);
  for (const person of [mine!, theirs!]) await person.sees(texts.lastedNote);
  expect(await recorded()).toEqual([false, false]);
  await theirs!.sees(coinTexts.buyCoins); // whoever pays is not interrupted
  await theirs!.goesBack();
  await theirs!.doesNotSee(coinTexts.buyCoins);
  await theirs!.sees(texts.lastedNote);
  await theirs!.doesNotSee(texts.coinsUsedUp); // they do not pay
  await theirs!.goesBack();
  await theirs!.sees(`${priceOf(one!)}${texts.perMinute}`); // only picking up was free
});

test('a call outlasts its token, also after a network failure, and ends when there is no new one, and keeps its controls in sight above a keyboard', async () => {
  const application = await startApplication();
  const { calls, switches, world } = application.sandbox;
  const { person: one } = world.accounts.find(PHONES[0]!)!;
  // Without a session they pick up by themselves.
  const callee = world.people.all.find((person) => person !== one && callIdOf(person) % 16 !== 0)!;
  one.coins = 1000;
  calls.invite(callee, one);
  calls.tokenLifetimeMs = 8000;
  const person = await application.person({ account: PHONES[0] });
  await person.page.context().grantPermissions(['microphone']);
  await follows(person, callee.name);
  await person.sees(/^00:(1\d|[2-5]\d)$/);
  await person.goesBack(); // does not end the call
  calls.breakConnections(); // the first token no longer admits anyone
  await person.taps(texts.mute);
  await person.taps(texts.say);
  await person.page.setViewportSize({ width: 214, height: 463 }); // enlarged to 200 %
  await person.page.evaluate(() => {
    const keyboard = 190;
    Object.defineProperty(visualViewport, 'height', { value: innerHeight - keyboard });
    visualViewport!.dispatchEvent(new Event('resize'));
  });
  const edge = (part: string, side: 'top' | 'right' | 'bottom') =>
    person.page
      .locator(`.call-layout > ${part}`)
      .evaluate((one, at) => one.getBoundingClientRect()[at], side);
  expect(await edge('.chat', 'top')).toBeGreaterThan(await edge('.counters', 'bottom'));
  expect(await edge('.call-timer', 'bottom')).toBeLessThan(await edge('footer', 'top'));
  expect(await edge('header > .pressable', 'right')).toBeLessThan(214);
  await person.sees(/^00:[2-5]\d$/);
  one.coins = 1;
  switches.refuse(callWire.tokenPath, 500, '');
  await person.sees(texts.lasted);
  await person.sees(texts.coinsUsedUp);
});

test('people who hide who they are stay unknown before, during and after a call', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const { person: one } = world.accounts.find(PHONES[0]!)!;
  one.coins = 1000;
  const hidden = world.people.all.filter(({ masked }) => masked);
  for (const person of hidden) person.online = true;
  const facts = hidden.flatMap(({ id, name, signature, city }) => [id, name, signature, city]);
  const person = await application.person({ account: PHONES[0] });
  const { page } = person;
  await page.context().grantPermissions(['microphone']);
  const reveals = async () => {
    const shown = `${await page.title()} ${await page.locator('body').ariaSnapshot()}`;
    return facts.filter((fact) => shown.includes(fact));
  };

  switches.arriveLate(callWire.joinedPath, 3000);
  await person.taps(homeTexts.voices);
  await person.taps(sharedTexts.maskedName);
  await person.sees(texts.startCall);
  expect(await reveals()).toEqual([]);
  await person.taps(page.getByText(texts.startCall));
  await person.sees(texts.callTime);
  expect(await page.title()).toContain(fillText(texts.callWith, { name: sharedTexts.maskedName }));
  expect(await reveals()).toEqual([]);
  await person.taps(texts.gift);
  await expect.poll(() => one.coins).toBeLessThan(1000); // the minute that has begun is already paid
  const balance = page.getByRole('button', { name: fillText(giftTexts.balance, { coins: one.coins }) });
  await balance.waitFor({ timeout: 30_000 }); // not only when the next minute begins
  await person.taps(page.getByText(world.rooms.gifts[0]!.name, { exact: true }));
  await person.taps(giftTexts.give);
  await person.sees(roomTexts.gave);
  await person.taps('背包');
  await person.taps(page.getByText('连麦卡'));
  await person.taps(giftTexts.useIt); // closes the panel
  await person.sees(callTexts.inCall);
  const otherWindow = await person.opensWindow();
  await otherWindow.taps(homeTexts.me);
  await otherWindow.sees(`${one.coins}`);
  one.coins = 777; // as after more minutes
  await page.bringToFront();
  await person.taps(texts.hangUp);
  await person.taps(texts.hangUp);
  await person.sees(texts.lasted);
  await otherWindow.sleeps(0);
  await otherWindow.sees('777');
  await person.doesNotSee(texts.coinsUsedUp);
  expect(await reveals()).toEqual([]);
  await person.taps(texts.close);
  await person.goesBack();
  await person.taps(messagesTab);
  await person.sees(inboxTexts.conversations);
  expect(await reveals()).toEqual([]);
});

test('a host starts accepting calls, and picks up while the caller has cleared the screen', async () => {
  const application = await startApplication();
  const { calls, rooms, sessions, switches, world } = application.sandbox;
  const { person: one } = world.accounts.find(PHONES[0]!)!;
  const room = world.rooms.all[1]!;
  const { host } = room;
  const ask = vi.spyOn(calls, 'ask');
  expect(rooms.offers.listed).not.toContain(host);
  world.people.follow(one, host); // prevents the prompt to follow the host
  sessions.open(host); // a host with a session does not pick up automatically
  const person = await application.person({ account: PHONES[0] });
  await person.page.context().grantPermissions(['microphone']);
  await person.taps(new RegExp(host.name));
  await person.page.getByRole('log').waitFor();
  let offer = fillText(roomCallTexts.offer, { price: priceOf(host) });
  expect(await person.page.getByRole('button', { name: offer }).count()).toBe(0);
  rooms.offers.begin(room);
  await person.sees(roomCallTexts.offered);
  await person.taps(offer);
  await person.taps(roomCallTexts.withVideo); // switches it off
  switches.raisePrices(2);
  await person.taps(roomCallTexts.start);
  await person.sees(fillText(accountTexts.priceChanged, { price: 2 * priceOf(host) }));
  expect(ask).not.toHaveBeenCalled();
  offer = fillText(roomCallTexts.offer, { price: 2 * priceOf(host) });
  await person.taps(roomCallTexts.start);
  await person.sees(/^\d+秒$/);
  expect(ask).toHaveBeenLastCalledWith(expect.objectContaining({ from: one, to: host, withVideo: false }));
  await person.taps(offer);
  await person.taps(roomCallTexts.cancel);
  await expect.poll(() => calls.asks(one, host)).toBe(false);
  const { coins } = one;
  one.coins = 0;
  await person.taps(offer);
  await person.taps(roomCallTexts.start);
  await person.sees(coinTexts.buyCoins);
  await person.goesBack();
  one.coins = coins;
  await person.taps(offer);
  await person.taps(roomCallTexts.start);
  await person.sees(/^\d+秒$/);
  await person.taps(new RegExp(`^${roomTexts.tools}`));
  await person.taps(roomTexts.clearStage);
  calls.ask({ key: 'back', from: host, to: one, withVideo: false });
  await person.page.getByRole('button', { name: texts.hangUp }).last().waitFor();
  rooms.remove(room, one, '请文明发言');
  await person.page.locator('.room-page:has(.room-layers) video').waitFor({ state: 'detached' }); // they have left the room
  await person.taps(texts.hangUp); // nothing covers the call
  await person.taps(texts.hangUp);
  await person.sees(texts.notConnected); // the host has not joined
  await person.taps(texts.close);
  await person.sees('请文明发言');
});
