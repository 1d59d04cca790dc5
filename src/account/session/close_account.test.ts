/*
 * Closes account 7 on a device that also keeps data of account 8, and compares what is left of
 * both. Chats, pictures and settings go through the real storage classes, while the list of
 * accounts and the removal of uploads are mocks that record their calls. The tests vary the
 * gateway's answer and the signal of the page. An error from the service has to come out before
 * the sign-out and the removals begin.
 */
import { expect, test, vi } from 'vitest';
import { ChatDatabase } from '#data/chat/chat_database.ts';
import { ChatMessageStatus, composeChatMessage } from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import { SqliteDatabases } from '#host/databases.ts';
import { FolderFiles } from '#host/files.ts';
import { GatewayError } from '#net/gateway.ts';
import { FakeGateway, refusal, unreachable } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { UnsentPictures } from '../chat/unsent_pictures.ts';
import { AppSessionNotifier } from './app_session.ts';
import { closeAccount } from './close_account.ts';
import { sessionRequests as wire } from './sign_in_wire.ts';

async function signedIn(answer: unknown) {
  const databases = releaseAfterTest(new SqliteDatabases(temporaryFolder()));
  const chatsOf = (owner: string) => releaseAfterTest(new ChatDatabase(databases, owner));
  const about = { senderId: 'a', peerId: 'b', kind: MessageBodyKind.text, content: '早', time: 1 };
  const message = { ...composeChatMessage(about), status: ChatMessageStatus.sent };
  for (const owner of ['7', '8']) await chatsOf(owner).storeChatMessages([message]);

  // These secrets keep nothing, so the tests see the sign-out in the holder alone.
  const session = new AppSessionNotifier({ has: () => false, read: async () => null, write: async () => {} });
  await session.installSession({ userId: '7', token: 't7' });
  const accounts = { forget: vi.fn(async () => []) };
  const gateway = new FakeGateway({ [wire.closePath]: answer });
  const files = new FolderFiles(temporaryFolder());
  const upload = vi.fn();
  for (const owner of ['7', '8']) {
    const pictures = new UnsentPictures(owner, files, upload, new AbortController().signal);
    await pictures.keep({ file: new File(['a'], 'a.png'), width: 1, height: 1 });
  }
  const removeTransfers = vi.fn(async () => {});
  // Gives the number of messages, then of pictures: [1, 1] before the closing, [0, 0] once both
  // are removed.
  const left = async (owner: string) => [
    (await chatsOf(owner).loadMessagePage('b')).messages.length,
    (await files.list('documents', `unsent_pictures/${owner}`)).length,
  ];
  // '70.31' also begins with '7'. It survives because the records are removed by the prefix '7.',
  // with the dot.
  const places = ['7.31', '70.31'].map((name) => [`${SettingKey.lastSeen.key}.${name}`, '{}'] as const);
  const settings = new SettingsStore({ load: async () => new Map(places), write: async () => {} });
  // The reader turns a record that is there into true, whatever its content; a removed one gives
  // null.
  const placeOf = (owner: string) => settings.readRecord(SettingKey.lastSeen, () => true, `${owner}.31`);
  const services = { session, accounts, gateway, settings, databases, files, removeTransfers };
  const close = (here = new AbortController().signal) => closeAccount(services, here);
  return { session, accounts, gateway, left, placeOf, removeTransfers, close };
}

const ended = new GatewayError('signedOut', '登录已失效', 401);

// In the second case the first request gets no answer and the second is refused as signed out.
// That counts as success, since the session ended along with the account.
test.each([
  ['', () => null],
  [', also when the first answer was lost', vi.fn().mockThrowOnce(unreachable()).mockThrow(ended)],
])('closing an account removes its data from the device, and only that%s', async (_, answer) => {
  const { session, accounts, left, placeOf, removeTransfers, close } = await signedIn(answer);
  await close();
  expect(session.userId).toBeNull();
  expect(accounts.forget).toHaveBeenCalledWith({ userId: '7' });
  expect(removeTransfers).toHaveBeenCalledWith('7');
  expect([await left('7'), await left('8')]).toEqual([
    [0, 0],
    [1, 1],
  ]);
  expect([await placeOf('7'), await placeOf('70')]).toEqual([null, true]);
});

// The same `ended` error is a failure here: it answers the first request, so no earlier one can
// have closed the account.
test.each([
  ['refuses', refusal(1, '还有未完成的订单')],
  ['knows of no session', ended],
])('when the service %s, everything stays', async (_, answer) => {
  const { session, accounts, left, close } = await signedIn(answer);
  await expect(close()).rejects.toThrow(answer.message);
  expect(session.userId).toBe('7');
  expect(accounts.forget).not.toHaveBeenCalled();
  expect(await left('7')).toEqual([1, 1]);
});

test('an account is not closed by a second try after the person has left', async () => {
  const { session, gateway, close } = await signedIn(unreachable());
  // The signal is looked at after the first request has failed, so one call is made even though it
  // was aborted from the start.
  await expect(close(AbortSignal.abort())).rejects.toThrow();
  expect([session.userId, gateway.callsOf(wire.closePath).length]).toEqual(['7', 1]);
});
