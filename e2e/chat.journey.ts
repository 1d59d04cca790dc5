import { expect, test } from 'vitest';
import { chatRequests as wire } from '#account/chat/wire.ts';
import { giftRequests } from '#account/wire.ts';
import { delay } from '#core/delay.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import { texts as giftTexts } from '#gifts/texts.ts';
import { uploadWire } from '#media/upload/wire.ts';
import { ANY_PATH } from '#sandbox/switches.ts';
import { texts } from '#screens/chat/texts.ts';
import { texts as homeTexts } from '#screens/home/texts.ts';
import { texts as inboxTexts } from '#screens/inbox/texts.ts';
import { texts as profileTexts } from '#screens/profile/texts.ts';
import { texts as searchTexts } from '#screens/search/texts.ts';
import { messagesTab, type Person, startApplication } from './application.ts';

const PHONES = ['13800000001', '13800000002'];

/** Opens the conversation with a person from the inbox. */
async function opensChat(person: Person, name: string): Promise<void> {
  await person.opensChat(name);
  await person.page
    .getByRole('textbox', { name: texts.message })
    .and(person.page.locator(':enabled'))
    .waitFor();
}

async function says(person: Person, text: string): Promise<void> {
  await person.writes(texts.message, text);
  await person.taps(texts.send);
}

const bubbles = ({ page }: Person) => page.locator('.chat-bubble').allTextContents();

/** Starts the application for two people who have written to each other before. */
async function startTwo() {
  const application = await startApplication();
  const { world, switches } = application.sandbox;
  const [one, other] = PHONES.map((phone) => world.accounts.find(phone)!.person);
  world.chats.send(other!, one!, '在吗');
  const [mine, theirs] = await Promise.all(PHONES.map((account) => application.person({ account })));
  return { world, switches, one: one!, other: other!, mine: mine!, theirs: theirs! };
}

test('messages arrive within a second and are marked as read when seen', async () => {
  const { world, switches, one, other, mine, theirs } = await startTwo();
  await opensChat(mine, other.name);
  await says(mine, '在，怎么了？');
  await theirs.taps(messagesTab);
  await theirs.sees('在，怎么了？');
  const side = world.chats.conversation(other, one);
  expect(world.chats.unreadCount(side)).toBe(1);
  await opensChat(theirs, one.name);
  await expect.poll(() => world.chats.unreadCount(side)).toBe(0);

  await says(theirs, '看这个 https://example.com/lake 😀');
  await mine.sees(/看这个/);
  expect(await bubbles(mine)).toEqual(['在吗', '在，怎么了？', '看这个 https://example.com/lake 😀']);
  expect(await bubbles(theirs)).toEqual(await bubbles(mine));
  const unreadHere = () => world.chats.unreadCount(world.chats.conversation(one, other));
  await expect.poll(unreadHere).toBe(0);

  await mine.taps('https://example.com/lake');
  await mine.page.getByRole('textbox', { name: texts.message }).waitFor({ state: 'hidden' });
  switches.delay(wire.sendPath, 2000); // the second message is written before the first is answered
  await says(theirs, '水很清');
  await says(theirs, '下次一起去');
  await expect.poll(() => bubbles(mine)).toContain('下次一起去');
  expect(unreadHere(), 'messages below the opened page').toBe(2);
  switches.reset();
  await mine.goesBack();
  await mine.sees('下次一起去');
  await expect.poll(unreadHere).toBe(0);

  let said = 0;
  const msUnderWay = async () => {
    const text = `第${++said}句`;
    await says(theirs, text);
    const sentAt = performance.now();
    await mine.sees(text);
    return performance.now() - sentAt;
  };
  await expect.poll(msUnderWay).toBeLessThan(1000); // a busy machine may need several attempts
});

test('a tap sends a failed message again without duplicates, and a refused message shows the reason', async () => {
  const { world, switches, one, other, mine, theirs } = await startTwo();
  await opensChat(mine, other.name);
  await opensChat(theirs, one.name);
  switches.refuse(wire.sendPath, 500, '服务器正忙');
  await says(mine, '带伞了吗');
  await mine.sees('服务器正忙');
  switches.reset();
  switches.drop(wire.sendPath); // the message arrives, but the reply is lost
  await mine.taps(texts.resend);
  await theirs.sees('带伞了吗');
  await expect.poll(() => mine.page.getByRole('button', { name: texts.resend }).count()).toBe(0);
  expect(await bubbles(theirs)).toEqual(['在吗', '带伞了吗']);
  await expect.poll(() => bubbles(mine)).toEqual(['在吗', '带伞了吗']);

  world.people.block(other, one);
  await says(mine, '喂');
  await mine.sees('对方拒收了你的消息');
  expect(await bubbles(theirs)).toEqual(['在吗', '带伞了吗']);
  await mine.goesBack();
  await mine.sees(inboxTexts.undelivered);
});

test('a gift opens the chat with somebody who accepts messages only after one', async () => {
  const application = await startApplication();
  const { switches, world } = application.sandbox;
  const { accounts, chats, people } = world;
  const account = PHONES[0]!;
  const me = accounts.find(account)!.person;
  const peer = people.all.find((one) => chats.waitsForGift(me, one))!;
  const person = await application.person({ account });
  await person.taps(homeTexts.search);
  const field = person.page.getByRole('textbox', { name: searchTexts.search });
  await field.fill(peer.name);
  await field.press('Enter');
  await person.taps(peer.name);
  await person.taps(profileTexts.write);
  const { coins } = me;
  await person.taps(texts.openWithGift);
  await person.sees(giftTexts.quickGift);
  await person.goesBack();
  expect(me.coins).toBe(coins);
  await person.taps(texts.openWithGift);
  for (const path of [giftRequests.sendPath, wire.accessPath]) switches.delay(path, 3000);
  await person.taps(giftTexts.giveIt);
  await person.goesBack();
  await person.taps(texts.openWithGift); // the gift is on its way: there is no need for another
  await says(person, '终于能和你说话了');
  await expect.poll(() => chats.conversation(peer, me).messages.at(-1)?.content).toBe('终于能和你说话了');
  expect(coins - me.coins).toBe(1);
});

test('conversations can be read offline, and missed messages arrive with the network', async () => {
  const { world, switches, one, other, mine } = await startTwo();
  await opensChat(mine, other.name);
  switches.delay(wire.sendPath, 60_000);
  await says(mine, '我到楼下了');
  await mine.sees('我到楼下了');
  switches.reset();
  switches.drop(ANY_PATH, Number.POSITIVE_INFINITY);
  await mine.reopens();
  await mine.opensChat(other.name);
  await mine.sees('我到楼下了');
  await mine.page.getByRole('button', { name: texts.resend }).waitFor();
  world.chats.send(other, one, '马上下来');
  switches.reset();
  await mine.sees('马上下来');
  await expect.poll(() => bubbles(mine)).toEqual(['在吗', '我到楼下了', '马上下来']);
  await expect.poll(() => mine.page.getByRole('button', { name: texts.resend }).count()).toBe(0);
});

test('pictures, videos and cards are shown and can be opened', async () => {
  const { world, one, other, mine, theirs } = await startTwo();
  const send = (kind: MessageBodyKind, content: object) =>
    world.chats.send(other, one, JSON.stringify(content), kind.code);
  const photo = world.media.photo('lake_dusk');
  send(MessageBodyKind.picture, { [contentWire.imageUrl]: photo.url });
  send(MessageBodyKind.video, { [contentWire.url]: world.media.video(world.media.videoNames[0]!).url });
  send(MessageBodyKind.room, { [contentWire.title]: '湖边的晚上' });
  await opensChat(mine, other.name);
  await mine.taps(texts.picture);
  await mine.page.getByRole('dialog').getByRole('img').waitFor();
  await mine.taps(texts.close);
  await mine.taps(texts.video);
  await mine.page.locator('video').evaluate(
    (video: HTMLVideoElement) =>
      new Promise<void>((resolve) => {
        const look = () => (video.currentTime > 0 ? resolve() : setTimeout(look, 50));
        look();
      }),
  );
  await mine.taps(texts.close);
  await mine.taps(/湖边的晚上/);
  await mine.sees(texts.unavailable);

  await opensChat(theirs, one.name);
  const chosen = theirs.page.waitForEvent('filechooser');
  await theirs.taps(texts.more);
  await theirs.taps(texts.sendPicture);
  const drawn = await theirs.page.evaluateHandle(() => {
    const { createImageBitmap } = window;
    const asked = Promise.withResolvers<void>();
    const go = Promise.withResolvers<void>();
    window.createImageBitmap = async (...args: unknown[]) => {
      asked.resolve();
      await go.promise; // like a very large picture
      return Reflect.apply(createImageBitmap, window, args);
    };
    return { asked: asked.promise, go: go.resolve };
  });
  await (await chosen).setFiles('sandbox/media/files/photos/coffee.webp');
  await drawn.evaluate(({ asked }) => asked);
  await theirs.goesBack(); // the picture is sent all the same
  await drawn.evaluate(({ go }) => go());
  const pictures = mine.page.getByRole('button', { name: texts.picture });
  await expect.poll(() => pictures.count()).toBe(2);
  await mine.taps(texts.picture);
  await mine.page.getByRole('dialog').getByRole('img').waitFor();
});

test('a picture that one window is sending can neither fail nor be sent again in another one, until that window closes; a chat deleted there is gone here', async () => {
  const { world, switches, one, other, mine } = await startTwo();
  await opensChat(mine, other.name);
  const sending = ({ page }: Person) => page.locator('.sending-marker');
  const sendsPicture = async (uploadMs: number) => {
    switches.delay(uploadWire.ticketPath, uploadMs);
    const chosen = mine.page.waitForEvent('filechooser');
    await mine.taps(texts.more);
    await mine.taps(texts.sendPicture);
    await (await chosen).setFiles('sandbox/media/files/photos/coffee.webp');
    await sending(mine).waitFor();
  };
  await sendsPicture(12_000); // on a busy machine the other window opens slowly

  const second = await mine.opensWindow();
  await opensChat(second, other.name);
  await sending(second).waitFor();
  await delay(500);
  expect(await second.page.getByRole('button', { name: texts.resend }).count()).toBe(0);
  await sending(mine).waitFor({ state: 'detached' });
  await sending(second).waitFor({ state: 'detached' });
  const arrived = world.chats.conversation(other, one).messages.map(({ kind }) => kind);
  expect(arrived).toEqual([0, MessageBodyKind.picture.code]);

  await mine.page.bringToFront(); // a covered page is slow
  await sendsPicture(60_000);
  await second.sleeps(1);
  await sending(second).waitFor();
  await mine.reopens(); // ends the upload
  await second.page.getByRole('button', { name: texts.resend }).waitFor();
  await opensChat(mine, other.name);

  await second.page.bringToFront();
  await second.goesBack();
  const remove = inboxTexts.deleteNamed.replace('{name}', other.name);
  const action = second.page.getByRole('button', { name: remove });
  await action.focus();
  await second.taps(action);
  await second.taps(inboxTexts.delete);
  await action.waitFor({ state: 'detached' });
  await mine.sleeps(1);
  await expect.poll(() => bubbles(mine)).toEqual([]);
});

test('older messages load while scrolling, back to the first', async () => {
  const application = await startApplication();
  const { world } = application.sandbox;
  const account = PHONES[0]!;
  const me = world.accounts.find(account)!.person;
  const { peer, messages } = world.chats.conversationsOf(me).find(({ messages }) => messages.length > 300)!;
  world.chats.send(peer, me, '一直在聊');
  const person = await application.person({ account });
  await opensChat(person, peer.name);
  await person.sees('一直在聊');
  const list = person.page.locator('.message-list');
  await list.hover();
  await expect
    .poll(async () => {
      await person.page.mouse.wheel(0, -2000);
      return list.locator('.message-row').first().getAttribute('data-message');
    })
    .toBe(`server_${messages[0]!.id}`);
  await person.doesNotSee('一直在聊');
  await person.taps(person.page.getByRole('textbox', { name: texts.message }));
  await person.sees('一直在聊');
});
