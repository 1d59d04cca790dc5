/*
 * Checks that mergeChatMessagesSorted and the SQL order latestFirst agree on the order of a
 * conversation's messages. The first test fixes the rules for replacing and sorting with a few
 * handmade messages. The second stores random sets through ChatDatabase, then compares the merged
 * list with what a separate connection reads from the same file. Messages still being sent are
 * left out of that comparison at first, because the SQL order does not look at the status.
 */
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';
import { expect, test } from 'vitest';
import { SqliteDatabases } from '#host/databases.ts';
import { seededRandom } from '#sandbox/world/random.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { ChatDatabase } from './chat_database.ts';
import { CHAT_FILE } from './chat_file.ts';
import { type ChatMessage, ChatMessageStatus, composeChatMessage } from './chat_message.ts';
import { MessageBodyKind } from './message_body.ts';
import { latestFirst, mergeChatMessagesSorted } from './message_order.ts';
import { contentWire } from './wire.ts';

const { text, picture, notice } = MessageBodyKind;
const { sending, sent, failed, blocked } = ChatMessageStatus;
const upload = JSON.stringify({ [contentWire.localFile]: 'picture.jpg' });

const message = (changes: Partial<ChatMessage>): ChatMessage => ({
  ...composeChatMessage({
    senderId: 'self',
    peerId: 'peer',
    kind: text,
    content: '',
    time: 0,
  }),
  ...changes,
});

test('merges messages into a list: each once, by time and then by local id', () => {
  const first = message({ messageKey: 'a', time: 10, localId: 1 });
  const second = message({ messageKey: 'b', time: 10, localId: 2, serverId: 7 });
  const pending = message({ messageKey: 'c', time: 10 });
  const early = message({ messageKey: 'd', time: 5, localId: 9 });
  expect(mergeChatMessagesSorted([second], [first, pending, early])).toEqual([early, pending, first, second]);

  // `stored` matches by key and `sameFromService` only by server id 7, so either match alone must
  // replace the old entry. Server ids 7 and 8 then decide the order within the same second.
  const stored = { ...pending, localId: 3, serverId: 8 };
  const sameFromService = message({ messageKey: 'server_7', time: 10, localId: 2, serverId: 7 });
  expect(mergeChatMessagesSorted([pending, second], [stored, sameFromService])).toEqual([
    sameFromService,
    stored,
  ]);
  // Both have server id 7. The merge walks the incoming list from its end, so the later one wins.
  expect(mergeChatMessagesSorted([], [second, sameFromService])).toEqual([sameFromService]);
});

test('any messages have one order, in memory and in the database, also after a restart', async () => {
  const random = seededRandom(56);
  const below = (limit: number) => Math.floor(random() * limit);
  const shuffled = <T>(items: readonly T[]) =>
    items
      .map((item) => [random(), item] as const)
      .sort(([one], [other]) => one - other)
      .map(([, item]) => item);
  const folder = temporaryFolder();
  const chats = releaseAfterTest(new ChatDatabase(releaseAfterTest(new SqliteDatabases(folder)), '10001'));
  await chats.loadConversationRows(); // creates the file
  // In read-only mode better-sqlite3 fails on a missing file, so this must come after the call
  // above.
  const file = new SqliteDatabase(join(folder, CHAT_FILE), { readonly: true });
  releaseAfterTest({ release: () => file.close() });

  for (let set = 1; set <= 300; set++) {
    const peerId = `peer ${set}`;
    // Set 1 has the ids 10 to 18, set 2 has 20 to 28. They must not overlap, since a server id is
    // unique per owner.
    const ids = shuffled(Array.from({ length: 9 }, (_, at) => 10 * set + at));
    const messages = ids.map((serverId): ChatMessage => {
      const [kind, status, content] = [
        [text, sent, '早'] as const,
        [text, sent, '早'] as const,
        [text, failed, '早'] as const,
        [text, blocked, '早'] as const,
        [notice, sent, '{}'] as const,
        [text, sending, '早'] as const,
        [picture, sending, upload] as const,
      ][below(7)]!;
      const time = 1000 * below(3) + below(1000);
      const message = composeChatMessage({ senderId: 'self', peerId, kind, content, time, status });
      // A notice stays without a server id although it is sent, so its place depends on the
      // largest server id stored before it in the same second.
      return status === sent && kind === text
        ? { ...message, serverId, messageKey: `server_${serverId}` }
        : message;
    });
    await chats.storeChatMessages(messages);
    await chats.markMessagesRemoved(peerId, [ids[0]!]);

    const keysOf = (some: readonly ChatMessage[]) => some.map(({ messageKey }) => messageKey);
    const isSettled = ({ status }: ChatMessage) => status !== sending;
    const inMemory = async () => {
      const { messages: stored } = await chats.loadMessagePage(peerId);
      const shown = mergeChatMessagesSorted([], stored);
      let merged: readonly ChatMessage[] = [];
      for (const message of shuffled(stored)) merged = mergeChatMessagesSorted(merged, [message]);
      expect(keysOf(merged), `set ${set}, in any order of arrival`).toEqual(keysOf(shown));
      return shown;
    };
    // `latestFirst` refers to the outer table as `messages`, so this query must not give it an
    // alias.
    const inDatabase = () =>
      file
        .prepare(`select message_key from messages where peer_id = ? and removed = 0 order by ${latestFirst}`)
        .pluck()
        .all(peerId)
        .reverse();

    const before = await inMemory();
    const settled = keysOf(before.filter(isSettled));
    expect(keysOf(before).slice(0, settled.length), 'what is being sent comes last').toEqual(settled);
    expect(inDatabase().filter((key) => settled.includes(key as string))).toEqual(settled);

    // Once no message is being sent, underWaySince is 0 for each of them, and the two orders must
    // match in full.
    await chats.failUnfinishedMessages('中断');
    const after = keysOf(await inMemory());
    expect(inDatabase(), `set ${set}`).toEqual(after);
    const row = (await chats.loadConversationRows()).find((one) => one.peerId === peerId);
    expect(row?.lastMessage?.messageKey, `set ${set}`).toBe(after.at(-1));
  }
});
