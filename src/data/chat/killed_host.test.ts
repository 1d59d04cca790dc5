/*
 * Kills the database's host process again and again during writes and checks that every message
 * whose storing was confirmed is still in the file. Ten lives run side by side, each with its own
 * folder and its own set of confirmed keys. Within a life the same folder is reopened after each
 * kill, and the set keeps growing, so later rounds also check messages from earlier ones. After
 * each kill the file is read directly with SQLite.
 */
import { once } from 'node:events';
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { connectToHost } from '#testing/connect_to_host.ts';
import { buildDatabaseProgram, type RunningDatabases } from '#testing/database_program.ts';
import { buildHostProgram, type HostProgram } from '#testing/host_program.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { ChatDatabase } from './chat_database.ts';
import { CHAT_FILE } from './chat_file.ts';
import { type ChatMessage, ChatMessageStatus, composeChatMessage } from './chat_message.ts';
import { MessageBodyKind } from './message_body.ts';

const KILLS = 100;
const SIDE_BY_SIDE = 10;
const OWNER = '10001';
const PEERS = ['a', 'b', 'c'];

type Start = (dataDir: string) => RunningDatabases | Promise<RunningDatabases>;

let host: HostProgram;
let startDatabases: Start;
beforeAll(async () => {
  host = await buildHostProgram();
  startDatabases = await buildDatabaseProgram(host);
}, 60_000);
afterAll(() => host.release());

test(`no acknowledged message is lost when the host is killed ${KILLS} times`, async () => {
  const lives = Array.from({ length: SIDE_BY_SIDE }, async (_, at) => {
    const start = at === 0 ? startHost : startDatabases; // most runs skip the parts of the host that start slowly
    const dataDir = temporaryFolder();
    const acknowledged = new Set<string>();
    for (let kill = 0; kill < KILLS / SIDE_BY_SIDE; kill++) {
      await storeUntilKilled(await start(dataDir), acknowledged);
      expect(examine(dataDir, acknowledged)).toEqual({ integrity: 'ok', missing: [], wrongSummaries: [] });
    }
    return acknowledged.size;
  });
  // Guards against passing with too little work: each life has 10 kills and must confirm more than
  // 100 messages, over 10 per kill on average.
  for (const stored of await Promise.all(lives)) expect(stored).toBeGreaterThan(KILLS);
}, 300_000);

const startHost: Start = async (dataDir) => {
  const { program, address } = await host.startReady(dataDir);
  const { database, connection } = await connectToHost(address);
  return { program, database, connection };
};

/** Changes several conversations at once: stores pages, sends own messages, marks as read. */
async function storeUntilKilled(
  { program, database, connection }: RunningDatabases,
  acknowledged: Set<string>,
): Promise<void> {
  const chats = new ChatDatabase(database, OWNER);
  // Listens before anything can end the program, since `once` would miss an exit that had already
  // happened.
  const exit = once(program, 'exit');

  const write = async (peerId: string) => {
    for (;;) {
      const page = Array.from({ length: 1 + Math.floor(Math.random() * 20) }, () => incoming(peerId));
      // `page` is built without a pause, so `lastId` is still the highest id in it, although the
      // other writers raise the same counter. Keys are recorded only after the call has resolved;
      // a write cut off by the kill makes no promise.
      for (const { messageKey } of await chats.storeChatMessages(page, {
        peerId,
        after: null,
        upTo: lastId,
      })) {
        acknowledged.add(messageKey);
      }
      const [own] = await chats.storeChatMessages([outgoing(peerId)]);
      acknowledged.add(own!.messageKey);
      const sent = { status: ChatMessageStatus.sent, statusNote: null, statusTime: null, serverId: ++lastId };
      await chats.updateMessageDelivery(own!, sent);
      if (Math.random() < 0.2) await chats.markConversationRead(peerId);
    }
  };
  const writers = PEERS.map((peerId) => write(peerId).catch(() => {})); // the host was killed
  // Waits for one answer before starting the timer, so the kill falls up to 40 ms into running
  // work and not into the program's start.
  await chats.loadConversationRows();
  setTimeout(() => program.kill('SIGKILL'), Math.random() * 40);
  await exit;
  connection.release();
  // Lets the writers finish, so that no key is added to `acknowledged` once the file is being
  // examined.
  await Promise.all(writers);
}

/** Checks the database file from outside the application. */
function examine(dataDir: string, acknowledged: ReadonlySet<string>) {
  const file = new SqliteDatabase(join(dataDir, 'databases', CHAT_FILE));
  const stored = new Set(file.prepare('select message_key from messages').pluck().all());
  // Finds conversations whose stored summary disagrees with their messages. `is not` also compares
  // nulls, so a conversation without messages correctly has no last message; equal times are
  // decided by the higher id.
  const wrongSummaries = file
    .prepare(
      `select peer_id from conversations c where
        unread_count <> (select count(*) from messages m where m.peer_id = c.peer_id and not read)
        or last_message is not (
          select id from messages m where m.peer_id = c.peer_id order by time desc, id desc limit 1)`,
    )
    .all();
  const integrity = file.pragma('integrity_check', { simple: true });
  file.close();
  // Works in one direction only: a stored message that was never confirmed is fine, because the
  // kill may have come between the commit and the answer.
  return { integrity, missing: [...acknowledged].filter((key) => !stored.has(key)), wrongSummaries };
}

let lastId = 0;

function outgoing(peerId: string): ChatMessage {
  // Gives whole seconds from 0 to 999, for example 754_321.9 ms becomes 754. Messages therefore
  // arrive out of time order and often share a second, which puts the choice of the last message
  // to the test.
  const time = Math.random() * 1_000_000;
  return composeChatMessage({ senderId: 'self', peerId, kind: MessageBodyKind.text, content: '早', time });
}

function incoming(peerId: string): ChatMessage {
  const serverId = ++lastId;
  const { sent: status } = ChatMessageStatus;
  return { ...outgoing(peerId), senderId: peerId, serverId, status, read: false };
}
