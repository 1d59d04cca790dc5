/*
 * These journeys take people into live rooms and cover what can happen there: chat, gifts,
 * payment, games, banners, swiping, closing and removal. Each starts its own application and
 * changes its sandbox's world directly, often while the room is open, to play the part of other
 * people or of the service. The helpers at the top lead into a room through the invitation, which
 * has to be set up before the page is opened a second time. Things that pass quickly or come late
 * are awaited or polled, so the order of a change and the wait for it matters.
 */
import type { Locator, Request } from 'playwright-core';
import { expect, test } from 'vitest';
import { texts as accountTexts } from '#account/texts.ts';
import { accountRequests } from '#account/wire.ts';
import { delay } from '#core/delay.ts';
import { fillText } from '#core/text_table.ts';
import { roomEventWire } from '#data/rooms/wire.ts';
import { texts as coinTexts } from '#gifts/coins/texts.ts';
import { texts as giftTexts } from '#gifts/texts.ts';
import { texts as bannerTexts } from '#live_room/banners/texts.ts';
import { roomBannerWire } from '#live_room/banners/wire.ts';
import { texts } from '#live_room/texts.ts';
import { activityLinkWire as link, roomServerWire as roomServer } from '#live_room/wire.ts';
import type { Sandbox } from '#sandbox/sandbox.ts';
import { STREAMS_PATH } from '#sandbox/streams/live_streams.ts';
import type { Room } from '#sandbox/world/rooms.ts';
import { texts as sharedTexts } from '#shared/texts.ts';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import { type Person, startApplication } from './application.ts';

/** Sets up the invitation shown at the second start, and returns the room to which it leads. */
function inviteToRoom({ world }: Sandbox) {
  // The journeys call this before the person opens the page. The title set here is the text that
  // opensRoom taps.
  const pictureUrl = world.media.noticeUrl('lantern_fair');
  world.invitation = { title: '桂月灯会', pictureUrl, page: 'activity' };
  const room = world.rooms.find('9005')!;
  // Prevents the prompt to follow the host.
  for (const { person } of world.accounts.all) world.people.follow(person, room.host);
  return room;
}

async function opensRoom(person: Person): Promise<void> {
  // The first start has to be complete before the page is opened again, because the invitation
  // belongs to the second one.
  await person.page.getByRole('tablist').first().waitFor();
  await person.reopens();
  await person.taps('桂月灯会');
  await person.taps(person.page.frameLocator('iframe').getByRole('link', { name: '去直播间逛灯会' }));
}

async function comesIntoRoom(person: Person): Promise<void> {
  await opensRoom(person);
  await person.page.getByRole('log').waitFor();
}

async function says(person: Person, text: string): Promise<void> {
  // The field stays open in some cases, and then the button that opens it is not there. The look
  // does not wait, so it takes the page as it is.
  if (await person.page.getByRole('button', { name: texts.sayHint }).isVisible())
    await person.taps(texts.sayHint);
  await person.writes(texts.sayHint, text);
  await person.taps(texts.send);
}

test('two people chat in a live room, also after the room’s worker has died', async () => {
  const application = await startApplication();
  const room = inviteToRoom(application.sandbox);
  const { accounts, chats } = application.sandbox.world;
  // Sent before anybody opens the page, so this conversation already has a text to recognise when
  // it is opened from the room.
  chats.send(accounts.find('13800000002')!.person, accounts.find('13800000001')!.person, '今晚去灯会吗？');
  const [lin, shu] = await Promise.all(
    ['13800000001', '13800000002'].map((account) => application.person({ account })),
  );
  for (const person of [lin!, shu!]) await comesIntoRoom(person);
  await lin!.sees(room.host.name);
  await lin!.sees(room.lines.at(-1)!.text);

  // The message reaches the room but its answer is lost. The field has to close all the same, and
  // the other person must see the text.
  application.sandbox.switches.drop(roomServer.talkPath);
  await says(lin!, '灯下见，我先去猜几个灯谜');
  await lin!.page.getByRole('textbox', { name: texts.sayHint }).waitFor({ state: 'detached' });
  // A tap on a message begins a reply to its author, whose name then stands before the text.
  await shu!.taps(/灯下见/);
  await says(shu!, '我在第三盏灯这里');
  await lin!.sees(/@林晚晴 我在第三盏灯这里/);

  const [worker] = lin!.page.workers();
  // The worker ends itself from inside. The next message can arrive only if the page recovers
  // without it.
  await worker!.evaluate(() => self.close());
  await says(shu!, '看到你了');
  await lin!.sees(/看到你了/);
  // Recovering must not repeat lines that were already shown.
  expect(await lin!.page.getByText(/第三盏灯/).count()).toBe(1);

  await lin!.taps(
    lin!.page.locator('.room-message', { hasText: '看到你了' }).locator('.room-message-avatar'),
  );
  // Leads from the card of the message's author to the conversation prepared at the beginning.
  await lin!.taps(sharedTexts.write);
  await lin!.sees('今晚去灯会吗？');
  // The texts in the list only name where each step leads. Their number is what counts.
  for (const _ of ['to the other conversations', 'to the room']) await lin!.goesBack();

  await lin!.goesBack();
  // Leaving has to stop the room's worker and also take the person out of the audience that the
  // service keeps.
  await expect.poll(() => lin!.page.workers().length).toBe(0);
  await expect.poll(() => [...room.audience].some(({ name }) => name === '林晚晴')).toBe(false);
});

test('on a screen enlarged to 200 % the chat can be read, and a gift given ten times', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const [, room] = world.rooms.all;
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  // Half of a screen of 428 by 926, which is what remains for the layout at twice the size.
  await page.setViewportSize({ width: 214, height: 463 });
  await person.taps(new RegExp(room!.host.name));
  const chat = page.getByRole('log');
  await chat.waitFor();
  expect((await chat.boundingBox())!.width).toBeGreaterThan(180);
  await person.taps(texts.gifts);
  await person.taps(/^糖果/);
  await person.taps(page.getByRole('radio', { name: /^10/ }));
  const coins = room!.coins;
  await person.taps(page.getByRole('button', { name: giftTexts.give, exact: true }));
  // The ten pieces add 20 to the room's coins, so the chosen number has been sent along, not a
  // single piece.
  await expect.poll(() => room!.coins).toBe(coins + 20);
});

test('nothing in a room tells who somebody is who hides it', async () => {
  const application = await startApplication();
  const room = inviteToRoom(application.sandbox);
  const { accounts, rooms } = application.sandbox.world;
  const hidden = accounts.find('13800000004')!.person;
  Object.assign(hidden, { masked: true, level: 40, coins: 9000 }); // first in the audience and in the ranking
  const lin = await application.person({ account: '13800000001' });
  await comesIntoRoom(lin);
  // Banners pass too quickly to be awaited. An error in the console fails the journey.
  await lin.page.evaluate(
    ([mask, ...names]) => {
      const page = document.querySelector('.live-room-page')!;
      // This collection is live: banners that are added later are in it without another search.
      const banners = page.getElementsByClassName('entrance-banner');
      const isTold = (banner: Element) =>
        banner.textContent.includes(mask!) && banner.querySelector('[src*=night_sky], .badge');
      const look = () => {
        if (names.some((name) => page.innerHTML.includes(name))) console.error('somebody is named');
        if ([...banners].some(isTold)) console.error('a banner shows what somebody wears');
      };
      // Attributes are watched too, because the address of a picture can be set after its element
      // was added. The observer has to be in place before the hidden person arrives.
      new MutationObserver(look).observe(page, { subtree: true, childList: true, attributes: true });
    },
    [sharedTexts.maskedName, hidden.name, hidden.avatarUrl],
  );
  rooms.arrive(room, hidden);
  rooms.say(room, hidden, '猜猜我是谁');
  rooms.give(room, hidden, rooms.gifts.find(({ name }) => name === '彗星')!, 10);

  /** What each of these parts of the page tells about the person. */
  const told = async (...parts: string[]) => {
    const seen = await Promise.all(parts.map((part) => lin.page.locator(part).innerHTML()));
    return seen.map((html) =>
      [hidden.name, hidden.avatarUrl, sharedTexts.maskedName].filter((known) => html.includes(known)),
    );
  };
  const onlyMasks = (count: number) => Array(count).fill([sharedTexts.maskedName]);
  await lin.sees('猜猜我是谁');
  await expect.poll(() => told('.user-strip', '.room-chat')).toEqual(onlyMasks(2));
  await lin.taps(new RegExp(`^${texts.heat}`));
  await expect.poll(() => told('.podium', '.lists')).toEqual(onlyMasks(2));
  await lin.taps(lin.page.locator('.podium .place-1'));
  await expect.poll(() => told('.profile-card')).toEqual(onlyMasks(1));
});

test('a fan wears the badge of the room in its chat, in its ranking and on their card', async () => {
  const application = await startApplication();
  const room = inviteToRoom(application.sandbox);
  const { people, rooms } = application.sandbox.world;
  const fan = Object.assign(people.find('10006')!, { level: 1 }); // few other badges
  // A large contribution makes this person a fan of the room, high enough to be found in its
  // ranking.
  room.givers.add(fan, 1_000_000);
  const lin = await application.person({ account: '13800000001' });
  await comesIntoRoom(lin);
  rooms.say(room, fan, '我是老观众了');
  // The same locator is used inside a message, a row of the ranking and a card. Within a filter it
  // is searched relative to each of them.
  const badge = lin.page.getByText('小满家', { exact: true });
  await lin.page.locator('.room-message', { hasText: '我是老观众了', has: badge }).waitFor();
  await lin.taps(new RegExp(`^${texts.heat}`));
  await lin.taps(lin.page.locator('.ranking .row', { hasText: fan.name, has: badge }));
  await lin.page.locator('.profile-card', { has: badge }).waitFor();
});

test('a room that takes long to open can be left meanwhile', async () => {
  const application = await startApplication();
  inviteToRoom(application.sandbox);
  // A minute is far longer than the journey waits, so the room is still loading when the person
  // leaves it.
  application.sandbox.switches.delay(accountRequests.playbackPath, 60_000);
  const person = await application.person({ account: '13800000001' });
  // Not comesIntoRoom, which would wait for the chat of a room that does not open.
  await opensRoom(person);
  const room = person.page.locator('.room-page').first();
  await room.getByRole('progressbar').waitFor();
  await person.taps(kitTexts.back);
  await room.waitFor({ state: 'detached' });
});

test('following a host can be taken back while the answer is late', async () => {
  const application = await startApplication();
  const { accounts, people, rooms } = application.sandbox.world;
  const [, { host }] = rooms.all as [Room, Room];
  const follows = () => people.followedBy(accounts.find('13800000001')!.person).includes(host);
  const person = await application.person({ account: '13800000001' });
  await person.taps(new RegExp(host.name));
  await person.page.getByRole('log').waitFor();
  // Only the answer is late. The service has already noted the change, as the poll after the tap
  // shows.
  application.sandbox.switches.delay(accountRequests.followPath, 3000);
  await person.taps(texts.follow);
  await expect.poll(follows).toBe(true);
  // The button for taking it back must be there while the first answer is still on its way, and
  // the later wish has to win.
  await person.taps(texts.unfollow);
  await expect.poll(follows).toBe(false);
});

test('after a minute a card asks to follow the host, and stands in the way of nothing', async () => {
  const application = await startApplication();
  const { rooms } = application.sandbox.world;
  const [, room, next] = rooms.all as [Room, Room, Room];
  const person = await application.person();
  const { page } = person;
  // The clock is replaced before sign-in, so the calls made from then on use the same time as the
  // page.
  await page.clock.install(); // calls that go out at this moment would have a wrong time
  await person.signsIn();
  const card = page.getByRole('region', { name: texts.followPrompt });
  const staysAMinute = async () => {
    // Moves the page's time on by a minute without waiting for it.
    await page.clock.fastForward(60_000);
    await card.waitFor();
  };
  const turnsTo = async ({ lines }: Room, by: number) => {
    // The wheel works on what lies under the pointer. A positive amount leads to the next room, a
    // negative one back, and the last line of its chat shows that it has arrived.
    await page.mouse.move(200, 300);
    await person.turnsWheel(by);
    await person.sees(lines.at(-1)!.text);
  };
  await person.taps(new RegExp(room.host.name));
  await person.sees(room.lines.at(-1)!.text);

  await staysAMinute();
  await page.getByRole('button', { name: texts.sayHint }).tap(); // the card has just appeared
  await page.getByRole('textbox', { name: texts.sayHint }).waitFor();
  // Beginning to write sends the card away. The first tap has to reach its button even though the
  // card has only just come up.
  await card.waitFor({ state: 'detached' });
  await person.goesBack();
  // Another room starts its own minute, so each way of removing the card gets a fresh one.
  await turnsTo(next, 200);
  await staysAMinute();
  await page.getByRole('button', { name: texts.games }).tap();
  await page.getByRole('button', { name: texts.closeGames }).waitFor();
  await card.waitFor({ state: 'detached' });
  await person.goesBack();
  await turnsTo(room, -200);

  const edge = (part: string, side: 'top' | 'bottom') =>
    page.locator(part).evaluate((element, side) => element.getBoundingClientRect()[side], side);
  const tops = () => Promise.all([edge('.room-chat', 'top'), edge('.host-menu-area', 'bottom')]);
  // Measured before the card appears, as the positions that it must not disturb.
  const before = await tops();
  await staysAMinute();
  const cardTop = (await card.boundingBox())!.y;
  // The chat gives way: its lower edge moves up to the card, while its upper edge and the host's
  // area stay where they were.
  await expect.poll(() => edge('.room-chat', 'bottom')).toBeLessThanOrEqual(cardTop);
  await expect.poll(tops, { message: 'what stands above the card' }).toEqual(before);
  // Back takes the card away first. The person is still in the room, as the next swipe needs.
  await person.goesBack();
  await card.waitFor({ state: 'detached' });
  await turnsTo(next, 200);
  await staysAMinute();
  // Turning the phone on its side removes the card.
  await page.setViewportSize({ width: 926, height: 428 });
  await card.waitFor({ state: 'detached' });
  await turnsTo(room, -200);
  await page.setViewportSize({ width: 428, height: 926 });
  await staysAMinute();
  const header = page.locator('.room-host');
  await header.getByRole('button', { name: texts.follow }).tap(); // the card has just appeared
  // Two taps in quick succession would count as a double tap. This pause uses the test's own
  // timer, which the page's replaced clock does not affect.
  await delay(DOUBLE_TAP_MS);
  await header.getByRole('button', { name: texts.unfollow }).tap();
  // The host is no longer followed, and still the card must not stay after the person has dealt
  // with the question.
  await header.getByRole('button', { name: texts.follow }).waitFor();
  await card.waitFor({ state: 'detached' });
  await turnsTo(next, 200);
  await staysAMinute();
  // The room ends while the card is open, and the card goes with it.
  rooms.close(next);
  await card.waitFor({ state: 'detached' });
});

test('a paid room shows only its price, and opens once it is paid', async () => {
  const application = await startApplication();
  const { accounts, rooms } = application.sandbox.world;
  const lin = accounts.find('13800000001')!.person;
  lin.coins = 100;
  // The last room in the list is the paid one. The loop goes over a copy, so closing rooms cannot
  // disturb it, and afterwards the paid room is the first entry.
  for (const free of rooms.all.slice(0, -1)) rooms.close(free);
  const person = await application.person({ account: '13800000001' });
  await person.taps(new RegExp(rooms.all[0]!.host.name));
  const pay = person.page.locator('.live-room-page').getByRole('button', { name: texts.payEntry });
  await pay.waitFor();
  // Neither the chat nor the banners may exist in the page before payment, not even hidden.
  expect(await person.page.locator('[role="log"], .room-banners').count()).toBe(0);
  const phone = person.page.viewportSize()!;
  await person.page.setViewportSize({ width: 667, height: 375 }); // a turned phone
  // The button must lie wholly within the low window of 375.
  await expect.poll(() => pay.evaluate((button) => button.getBoundingClientRect().bottom)).toBeLessThan(375);
  await person.page.setViewportSize(phone);
  const { switches } = application.sandbox;
  // The door asks for the price again when somebody looks at it. A later one does not appear by itself.
  const timesAsked = () => switches.count(accountRequests.playbackPath);
  // Waits until a whole second passes without another request. If the count is 2 at first, 2 is
  // noted, and the loop ends when it is still 2 a second later. Only then does the page surely
  // hold the old price.
  for (let before = 0; timesAsked() > before; await delay(1000)) before = timesAsked();
  switches.raisePrices(2);
  await person.taps(pay);
  await person.sees(fillText(accountTexts.priceChanged, { price: 60 }));
  await person.page.locator('.entry-price', { hasText: '60' }).waitFor();
  // The first tap offered 30 and is answered with the new price of 60, without a payment. The
  // second one pays it, which leaves 100 - 60 = 40.
  expect(lin.coins).toBe(100);
  await person.taps(pay);
  await person.page.getByRole('log').waitFor();
  expect(lin.coins).toBe(40);
});

test('Back closes the games at once, but asks first while one is being played', async () => {
  const application = await startApplication();
  inviteToRoom(application.sandbox);
  const person = await application.person({ account: '13800000001' });
  await comesIntoRoom(person);
  const games = person.page.getByRole('button', { name: texts.closeGames });
  await person.taps(texts.games);
  await games.waitFor();
  await person.goesBack();
  await games.waitFor({ state: 'detached' });
  await person.taps(texts.games);
  await person.taps('猜灯谜');
  // The game has to be loaded, because Back asks only while one is being played.
  await person.page.frameLocator('.entry-panel iframe').getByRole('button').first().waitFor();
  // Cancelling keeps the game open, so the second round can ask again. Accepting then closes it.
  for (const answer of [kitTexts.cancel, kitTexts.accept]) {
    await person.goesBack();
    await person.sees(texts.leaveGame);
    expect(await person.page.locator('.entry-panel').count()).toBe(1);
    await person.taps(answer);
  }
  await games.waitFor({ state: 'detached' });
});

test('a purchase in the shop, opened from a room, updates the balance in the room, and the bag is loaded each time', async () => {
  const application = await startApplication();
  const room = inviteToRoom(application.sandbox);
  // Enough for the item at 88, with 12 left over.
  application.sandbox.world.accounts.find('13800000001')!.person.coins = 100;
  const lin = await application.person({ account: '13800000001' });
  await comesIntoRoom(lin);
  const seesBalance = (coins: number) =>
    lin.page.getByRole('button', { name: fillText(giftTexts.balance, { coins }) }).waitFor();
  await lin.taps(/^桂月灯会/);
  const addresses = () => lin.page.frames().map((frame) => new URL(frame.url()).searchParams);
  // The page has several frames, and one without these parameters gives a pair of nulls. It is
  // enough that one frame names this room and its host.
  await expect
    .poll(() => addresses().map((about) => [about.get(link.roomId), about.get(link.hostId)]))
    .toContainEqual([room.id, room.host.id]);
  await lin.goesBack();
  await lin.taps(texts.gifts);
  await seesBalance(100);
  await lin.taps('背包');
  await lin.taps(giftTexts.shop);
  // Of the visible frames the last one is taken, which is the shop opened just now.
  const shop = lin.page.locator('iframe').filter({ visible: true }).last().contentFrame();
  await lin.taps(shop.getByRole('button', { name: /听雨/ }));
  await lin.taps(shop.getByRole('button', { name: '用 88 金币买下' }));
  await shop.getByText('您有 12 金币').waitFor();
  await lin.goesBack();
  await lin.taps(texts.gifts);
  // The purchase was made inside the shop's frame, so the room must have learnt of the new balance
  // from outside its own page.
  await seesBalance(12);
  const balance = lin.page.getByRole('button', { name: fillText(giftTexts.balance, { coins: 12 }) });
  expect(await balance.textContent()).toBe('120'); // 12 coins, and nothing earned

  const { accounts, bags } = application.sandbox.world;
  await lin.taps('背包');
  await lin.sees('连麦卡');
  await lin.goesBack();
  // Taken directly from the world, without a word to the page. The card can disappear only if the
  // bag is loaded again when it opens.
  bags.take(accounts.find('13800000001')!.person, 503, 1);
  await lin.taps(texts.gifts); // opens with the bag
  await lin.doesNotSee('连麦卡');
});

test('swiping leads from room to room, past a closed one', async () => {
  const application = await startApplication();
  const { rooms } = application.sandbox.world;
  const person = await application.person({ account: '13800000001' });
  const [, room, next, third, fourth] = rooms.all;
  /** The names of the pictures in the drawers at both edges. */
  const edges = () =>
    person.page
      .locator('.edge-drawer img')
      .evaluateAll((all) => all.map((img) => /\w+(?=\.webp$)/.exec((img as HTMLImageElement).src)?.[0]));
  await person.taps(new RegExp(room!.host.name));
  await person.sees(room!.lines.at(-1)!.text);
  await expect.poll(edges).toEqual(['moon_bridge', 'mooncake', 'star']);

  // Asks the service's side who is in the room, since neighbouring rooms may be on the page
  // without having been entered.
  const here = ({ audience }: Room) => [...audience].some(({ name }) => name === '林晚晴');
  expect(here(room!)).toBe(true);
  const { mouse } = person.page;
  // Over the room and near the right edge, from where the drag below has space to go left.
  await mouse.move(380, 300);
  // The next room would take away the text, or the sheet.
  for (const opened of [texts.sayHint, texts.gifts]) {
    await person.taps(opened);
    // With the field or the sheet open, the wheel must not turn the room. If it did, Back would
    // not find anything to close and the later steps would go wrong.
    await person.turnsWheel(200);
    await person.goesBack();
  }
  // So would a room from the drawer of followed rooms.
  await person.taps(texts.sayHint);
  await mouse.down();
  // A drag of 240 to the left in several moves, which would normally pull in the drawer.
  await mouse.move(140, 300, { steps: 5 });
  await mouse.up();
  expect(await person.page.getByText(texts.followedRooms).count()).toBe(0);
  await person.goesBack();
  await mouse.move(380, 300);
  await person.turnsWheel(200);
  await person.sees(next!.lines.at(-1)!.text);
  // The drawers follow the room in front, so their pictures change after the swipe.
  await expect.poll(edges).toContain('lantern_alley');
  expect(await edges()).not.toContain('mooncake');
  await expect.poll(() => [here(room!), here(next!)]).toEqual([false, true]);

  // Tied to the host's name, so it stays with this room after another one has come to the front.
  const picture = person.page.locator('.room-page', { hasText: next!.host.name }).locator('video');
  const playedFor = () => picture.evaluate((video: HTMLVideoElement) => video.currentTime);
  await expect.poll(playedFor).toBeGreaterThan(0);
  // Games, gifts, balance and payment are stacked on top of each other, to see which of them the
  // end of the room closes.
  await person.taps(texts.games);
  await person.taps(texts.gifts);
  const { coins } = application.sandbox.world.accounts.find('13800000001')!.person;
  await person.taps(fillText(giftTexts.balance, { coins }));
  await person.taps(fillText(coinTexts.pay, { price: 6 }));
  const stopPaying = person.page.getByRole('button', { name: sharedTexts.close, exact: true }).last();
  await stopPaying.waitFor();
  await person.page.bringToFront(); // before the payment page, which would slow it down
  const [rose] = rooms.gifts;
  // Sent before the room closes, so its line is still in the chat to be tapped afterwards.
  rooms.show(next!, third!.host, rose!, 1);
  rooms.close(next!); // closes the game and the gifts, not the payment
  await person.sees(texts.ended);
  // The payment is still open after the room has ended, and only the person closes it.
  await person.taps(stopPaying);
  await person.goesBack();
  // Puts the notice away so that the old chat can be read. The tap on the gift then brings the
  // notice back instead of the gifts.
  await person.taps(texts.readOn);
  await person.sees(next!.lines.at(-1)!.text);
  await person.doesNotSee(texts.ended);
  await person.taps(person.page.getByRole('button', { name: `${texts.gave} ${rose!.name}` }));
  await person.sees(texts.ended); // no gifts for a room that has ended
  await picture.waitFor({ state: 'detached' });
  await person.turnsWheel(200);
  await person.sees(third!.lines.at(-1)!.text);
  // Neighbouring rooms are on the page as well but hidden from assistive technology, so this picks
  // the one in front.
  const front = person.page.locator('.page:not([aria-hidden]) > .room-page');
  rooms.close(fourth!); // was open when its page was drawn
  await person.turnsWheel(200);
  await front.getByText(texts.otherPicks).waitFor();
  await person.turnsWheel(-200);
  await front.getByText(third!.lines.at(-1)!.text).waitFor();
  // The room closed earlier must also show the other rooms when the person returns to it.
  await person.turnsWheel(-200);
  await front.getByText(texts.otherPicks).waitFor();
});

/**
 * Taps a banner and waits for what it opens. Banners leave by themselves, and on a busy machine a tap may come too late:
 * then the next one is tapped.
 */
async function opensBanner(
  person: Person,
  words: RegExp,
  send: () => void,
  opened: () => Locator,
): Promise<void> {
  // A banner that is already on its way out would not take the tap reliably, so it is left out.
  const banner = person.page.locator('.room-banner:not(.leaving)').getByRole('button', { name: words });
  // Turns the timeout into false, so that a missed tap leads to another attempt instead of a
  // failure.
  const isOpen = () =>
    opened()
      .waitFor({ timeout: 10_000 })
      .then(() => true)
      .catch(() => false);
  // The first call is made at once, because the interval begins only after four seconds.
  send();
  const others = setInterval(send, 4000);
  try {
    do await person.taps(banner);
    while (!(await isOpen()));
  } finally {
    // Runs after a failure too. Otherwise banners would go on arriving during the steps that
    // follow.
    clearInterval(others);
  }
}

test('banners about other rooms come from the service and from the room, and lead there unless the person declines', async () => {
  const application = await startApplication();
  const { rooms } = application.sandbox.world;
  const person = await application.person({ account: '13800000001' });
  const [, room, , , other] = rooms.all;
  await person.taps(new RegExp(room!.host.name));
  await person.page.getByRole('log').waitFor();
  // Somebody other than the person in the page gives the gift, and gets enough coins to repeat it
  // as often as needed.
  const giver = [...other!.audience].find(({ name }) => name !== '林晚晴')!;
  giver.coins = 100_000;
  const comet = rooms.gifts.find(({ name }) => name === '彗星')!;
  // Rooms beside the one in front can hold their lines in the page too, so only a visible one
  // counts as having arrived.
  const lineOf = ({ lines }: Room) =>
    person.page.getByText(lines.at(-1)!.text).filter({ visible: true }).first();
  await opensBanner(
    person,
    new RegExp(bannerTexts.goThere),
    () => rooms.give(other!, giver, comet),
    () => lineOf(other!),
  );

  const { roomId, template, asksFirst } = roomBannerWire;
  // Returns a function instead of sending at once, because opensBanner may have to send the same
  // banner several times.
  const tell = (here: Room, banner: object) => () =>
    application.sandbox.rooms.tell(here, roomEventWire.banner, banner);
  const question = () => person.page.getByRole('dialog');
  // By now the person is in the other room, so the banner is told there and leads back to the
  // first. It demands a question before leaving.
  const fair = tell(other!, { [roomId]: room!.id, [template]: '灯会开始了', [asksFirst]: true });
  // After cancelling, the person stays and can get the same banner again. After accepting, the
  // first room comes to the front.
  for (const answer of [kitTexts.cancel, kitTexts.accept]) {
    await opensBanner(person, /灯会开始了/, fair, question);
    await person.taps(answer);
  }
  await lineOf(room!).waitFor();

  const tea = tell(room!, { [roomId]: other!.id, [template]: '来喝茶' });
  await person.taps(texts.gifts);
  tea();
  // Sent after the banner, so once this line is seen the banner has had its chance to appear, and
  // a count of 0 means something.
  rooms.say(room!, giver, '茶泡好了');
  await person.sees('茶泡好了');
  expect(await person.page.locator('.room-banner').count(), 'banners over open gifts').toBe(0);
  await person.goesBack();
  // The banner was held back, not lost: it appears as soon as the gifts are closed.
  await person.sees('来喝茶');

  await person.taps(texts.sayHint);
  // This banner does not demand a question itself. The open field for writing is what makes the
  // room ask.
  await opensBanner(person, /来喝茶/, tea, question);
  await person.taps(kitTexts.cancel); // a text is not lost without a question

  const banner = person.page.locator('.room-banner');
  await person.page.setViewportSize({ width: 360, height: 640 });
  await person.page.evaluate(() => {
    // Imitates a keyboard on the screen: of the window's 640 only 380 remain visible. The property
    // is replaced, so the event that a browser would send has to be sent by hand.
    Object.defineProperty(visualViewport, 'height', { value: innerHeight - 260 });
    visualViewport!.dispatchEvent(new Event('resize'));
  });
  await banner.waitFor({ state: 'detached' });
  tea();
  // As above, the line comes after the banner, so that its absence can be checked without a fixed
  // wait.
  rooms.say(room!, giver, '还有点心');
  await person.sees('还有点心');
  expect(await banner.count(), 'banners over the chat, above a keyboard').toBe(0);
});

test('a room explains why it refuses a text and why it removes a person', async () => {
  const application = await startApplication();
  const { rooms, world } = application.sandbox;
  const room = inviteToRoom(application.sandbox);
  const lin = world.accounts.find('13800000001')!.person;
  const person = await application.person({ account: '13800000001' });
  await comesIntoRoom(person);

  rooms.muted.add(lin);
  await says(person, '一二三');
  await person.sees(texts.muted);
  const field = person.page.getByLabel(texts.sayHint);
  // A refused text goes back into the field, so that nobody has to type it again.
  await expect.poll(() => field.inputValue()).toBe('一二三');

  // Among the pages of rooms, only the one that was entered has a chat, which singles out its
  // video.
  const picture = person.page.locator('.room-page:has([role="log"]) video');
  await picture.waitFor();
  await person.goesBack();
  await person.taps(texts.gifts);
  await person.taps(fillText(giftTexts.balance, { coins: lin.coins }));
  await person.sees(coinTexts.buyCoins);
  // The removal comes while a purchase covers the room. The video has to stop at once, but the
  // purchase can be continued, and the reason is read after it is closed.
  rooms.remove(room, lin, '请文明发言');
  await picture.waitFor({ state: 'detached' });
  await person.taps(/^180/); // the purchase goes on
  await person.sees(fillText(coinTexts.pay, { price: 18 }));
  await person.goesBack();
  await person.sees('请文明发言');
  await person.taps(texts.leave);
  await person.page.locator('.room-page').first().waitFor({ state: 'detached' });
});

test('only the room in front has sound and loads its video; under another page it rests', async () => {
  const application = await startApplication();
  const [, room] = application.sandbox.world.rooms.all;
  const person = await application.person({ account: '13800000001' });
  const { page } = person;
  const streams = new Set<Request>();
  // The set holds the streams that are still being loaded: a request enters when it starts and
  // leaves when it is broken off. Both listeners have to be there before the room is entered.
  page.on('request', (request) => request.url().includes(`/${STREAMS_PATH}/`) && streams.add(request));
  page.on('requestfailed', (request) => streams.delete(request));
  // The object stays in the page and is read through this handle later. The function is replaced
  // before the room opens, because the room sets its handler then.
  const smallWindow = await page.evaluateHandle(() => {
    const answer = { ready: false };
    const { mediaSession } = navigator;
    // The browser's own function needs its object as receiver, so it is bound before it is
    // replaced.
    const set = mediaSession.setActionHandler.bind(mediaSession);
    mediaSession.setActionHandler = (action, handler) => {
      set(action, handler);
      // Removing a handler passes null, which makes the answer false again.
      if (String(action) === 'enterpictureinpicture') answer.ready = handler !== null;
    };
    return answer;
  });
  await person.taps(new RegExp(room!.host.name));
  await page.getByRole('log').waitFor();
  expect(await smallWindow.evaluate(({ ready }) => ready)).toBe(true); // for whoever leaves the application
  const heard = () =>
    page.evaluate(
      () => [...document.querySelectorAll('video')].filter(({ muted, paused }) => !muted && !paused).length,
    );
  /** The seconds of video that the room has loaded. */
  const loaded = () =>
    page
      .locator('.room-page:has([role="log"]) video')
      .evaluate(({ buffered }: HTMLVideoElement) => buffered.end(0));
  await expect.poll(heard).toBe(1);
  await expect.poll(() => streams.size).toBe(1);

  await person.taps(page.locator('.room-host .who'));
  await person.taps(sharedTexts.openProfile);
  await expect.poll(heard).toBe(0);
  // Silence alone would not be enough: the request itself has to be broken off while the profile
  // covers the room.
  await expect.poll(() => streams.size).toBe(0);
  const before = await loaded();
  await person.goesBack();
  await expect.poll(heard).toBe(1);
  // More has been loaded than before the visit to the profile, so the stream really goes on and
  // does not just play what it had.
  await expect.poll(loaded).toBeGreaterThan(before);
});
