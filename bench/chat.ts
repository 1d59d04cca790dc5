/*
 * Fills a host's chat database with generated messages, then times first pages, the slowest call
 * and storing, one after the other on the same data. All generated messages draw their ids from
 * `lastId`, so ids keep growing over the whole run. The order matters: the store must be full
 * before it is read, and the host must still run while `compareStoring` uses it. The browser
 * measurements start once that host has ended, and `report` judges all figures together.
 */
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';
import { ChatDatabase, PAGE_ROWS } from '#data/chat/chat_database.ts';
import { CHAT_FILE } from '#data/chat/chat_file.ts';
import {
  type ChatMessage,
  ChatMessageStatus,
  chatMessageToRow,
  composeChatMessage,
  messageColumns,
} from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { connectToHost } from '#testing/connect_to_host.ts';
import { buildHostProgram } from '#testing/host_program.ts';
import { slowestCall } from './chat_calls.ts';
import { firstSyncCost } from './chat_first_sync.ts';
import { lateOrBlankFrames } from './chat_scrolling.ts';
import { median, report } from './limits.ts';

/*
 * Measures private messages on their whole way between page and database file, with page and host as separate
 * processes. Compares storing with plain prepared inserts of the same rows into a copy of the file. The best
 * of many rounds counts, because other programs disturb the rest.
 */

const OWNER = '10001';
const CONVERSATIONS = 300;
const MESSAGES = 300_000;
const ROUNDS = 21;
const PAGES_A_ROUND = 100;
/** The number of conversations that the application loads at once. */
const SIDE_BY_SIDE = 2;

const host = await buildHostProgram();
const dataDir = join(host.folder, 'data');
const { program, address } = await host.startReady(dataDir);
const { database } = await connectToHost(address);
const chats = new ChatDatabase(database, OWNER);

const peers = Array.from({ length: CONVERSATIONS }, (_, at) => String(80_000_000 + at * 7919));
let lastId = 0;
await store(nextPages(MESSAGES / PAGE_ROWS));
const firstPages = await timesOf(peers.map((peerId) => () => chats.loadMessagePage(peerId)));
const entries = peers.map((peerId) => ({
  peerId,
  lastMessage: null,
  lastServerId: lastId,
  lastIsControl: false,
  readUpTo: lastId,
}));
await chats.saveConversationEntries(entries);
console.log(`${CONVERSATIONS} conversations, ${lastId} messages:`);
/**
 * Changes the stored chats, so it comes after the first pages have been timed.
 */
const slowest = await slowestCall(chats, entries);
const storing = await compareStoring();

program.kill();
await host.release();
const lateOrBlank = await lateOrBlankFrames();
const syncCost = await firstSyncCost();
report(
  { name: 'first page of a conversation', value: median(firstPages), unit: ' ms', atMost: 5 },
  { name: `slowest call, ${slowest.name}`, value: slowest.value, unit: ' ms', atMost: 40 },
  { name: `storing pages of ${PAGE_ROWS}, to bare inserts`, value: storing, atLeast: 0.7 },
  { name: 'late or blank frames while scrolling', value: lateOrBlank, unit: ' %', atMost: 1 },
  { name: 'each further conversation of a first sync', value: syncCost, unit: ' ms', atMost: 25 },
);
// Without an argument, the exit keeps the code that `report` sets for a missed limit.
process.exit();

/** The speed of storing pages, relative to plain inserts. */
async function compareStoring(): Promise<number> {
  const file = new SqliteDatabase(join(dataDir, 'databases', CHAT_FILE), { readonly: true });
  const copy = join(host.folder, 'copy.db');
  // The copy holds the same messages and indexes as the host's file, so bare inserts do comparable
  // work.
  file.prepare('vacuum into ?').run(copy);
  file.close();
  const bare = new SqliteDatabase(copy);
  bare.pragma('journal_mode = wal');
  bare.pragma('synchronous = normal');
  const places = messageColumns.map(() => '?');
  // An array in a template joins with commas, so three columns would give `?,?,?`. The values of a
  // row must follow the order of `messageColumns`.
  const insert = bare.prepare(`insert into messages (${messageColumns}) values (${places})`);
  const insertPage = bare.transaction((rows: unknown[][]) => {
    for (const row of rows) insert.run(row);
  });

  const times = { bare: [] as number[], stored: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    const pages = nextPages(PAGES_A_ROUND);
    // Converts before the clock starts, so that the bare time covers the inserts and not the
    // making of rows.
    const rows = pages.map((page) => page.map((message) => chatMessageToRow(message, OWNER)));
    const insertAll = async () => rows.forEach((page) => void insertPage(page));
    times.bare.push(...(await timesOf([insertAll])));
    times.stored.push(...(await timesOf([() => store(pages)])));
  }
  const [bareMs, storedMs] = [Math.min(...times.bare), Math.min(...times.stored)];
  const rate = (ms: number) => Math.round((PAGES_A_ROUND * PAGE_ROWS) / ms);
  console.log(`stored ${rate(storedMs)} messages a ms, bare ${rate(bareMs)}`);
  // Time is inverse to speed: 70 ms bare and 100 ms stored give 0.7, the lowest ratio that passes.
  return bareMs / storedMs;
}

async function store(pages: ChatMessage[][]): Promise<void> {
  // `shift` empties this copy, so the caller's array stays whole.
  const left = [...pages];
  const storeNext = async () => {
    // The runners share one list. Taking a page involves no await, so two of them cannot get the
    // same page.
    for (let page = left.shift(); page; page = left.shift()) {
      // `nextPages` numbers messages upwards, so the last one has the highest id of its page.
      const { peerId, serverId } = page.at(-1)!;
      await chats.storeChatMessages(page, { peerId, after: null, upTo: serverId! });
    }
  };
  await Promise.all(Array.from({ length: SIDE_BY_SIDE }, storeNext));
}

/** One page for each conversation in turn. */
function nextPages(count: number): ChatMessage[][] {
  // With 300 conversations, page 300 goes to the first peer again. Ids within a page are
  // consecutive, but a conversation's next page starts much higher.
  return Array.from({ length: count }, (_, at) =>
    Array.from({ length: PAGE_ROWS }, () => nextMessage(peers[at % CONVERSATIONS]!)),
  );
}

function nextMessage(peerId: string): ChatMessage {
  const serverId = ++lastId;
  const read = serverId % 2 === 0;
  const content = `今天有新豆子，埃塞的，花香很明显 ${serverId}`;
  // One second for each id keeps the order by time equal to the order by id.
  const time = 1_700_000_000_000 + serverId * 1000;
  const { text } = MessageBodyKind;
  const { sent: status } = ChatMessageStatus;
  const message = composeChatMessage({
    senderId: read ? OWNER : peerId,
    peerId,
    kind: text,
    content,
    time,
    status,
  });
  return { ...message, serverId, messageKey: `server_${serverId}`, read };
}

async function timesOf(steps: readonly (() => Promise<unknown>)[]): Promise<number[]> {
  const times: number[] = [];
  for (const step of steps) {
    const since = performance.now();
    await step();
    times.push(performance.now() - since);
  }
  return times;
}
