/*
 * Checks what closing an account removes from the device, and that a refusal by the service
 * removes nothing. Both tests start from `signedIn`, which stores a message for two owners in one
 * set of databases and signs in the first. The gateway's answer to the close request is the only
 * difference between them.
 */
import { expect, test, vi } from 'vitest';
import { ChatDatabase } from '#data/chat/chat_database.ts';
import { ChatMessageStatus, composeChatMessage } from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { SqliteDatabases } from '#host/databases.ts';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { AppSessionNotifier } from './app_session.ts';
import { closeAccount } from './close_account.ts';
import { sessionRequests as wire } from './sign_in_wire.ts';

async function signedIn(answer: unknown) {
  const databases = releaseAfterTest(new SqliteDatabases(temporaryFolder()));
  const chatsOf = (owner: string) => releaseAfterTest(new ChatDatabase(databases, owner));
  const about = { senderId: 'a', peerId: 'b', kind: MessageBodyKind.text, content: '早', time: 1 };
  const message = { ...composeChatMessage(about), status: ChatMessageStatus.sent };
  // The same message goes to both owners, so a removal that ignored the owner would show up as a
  // count of 0 for '8'.
  for (const owner of ['7', '8']) await chatsOf(owner).storeChatMessages([message]);

  const session = new AppSessionNotifier({ has: () => false, read: async () => null, write: async () => {} });
  await session.installSession({ userId: '7', token: 't7' });
  const accounts = { forget: vi.fn(async () => []) };
  const gateway = new FakeGateway({ [wire.closePath]: answer });
  // Opens the owner's database anew for each count, so the result comes from storage and not from
  // an object used before the closing.
  const left = async (owner: string) => (await chatsOf(owner).loadMessagePage('b')).messages.length;
  return { session, accounts, left, close: () => closeAccount({ session, accounts, gateway, databases }) };
}

test('a closed account leaves the device, and only it', async () => {
  const { session, accounts, left, close } = await signedIn(null);
  await close();
  expect(session.userId).toBeNull();
  // The account is named by its id alone; an argument that also held the token would not match.
  expect(accounts.forget).toHaveBeenCalledWith({ userId: '7' });
  expect([await left('7'), await left('8')]).toEqual([0, 1]);
});

// The refusal must reach the caller with the service's own text. Since `forget` may not have been
// called by then, local data can only be removed after the service has agreed.
test('where the service refuses, everything stays', async () => {
  const { session, accounts, left, close } = await signedIn(refusal(1, '还有未完成的订单'));
  await expect(close()).rejects.toThrow('还有未完成的订单');
  expect(session.userId).toBe('7');
  expect(accounts.forget).not.toHaveBeenCalled();
  expect(await left('7')).toBe(1);
});
