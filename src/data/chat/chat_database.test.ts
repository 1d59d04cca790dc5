/*
 * Runs the chat store on real SQLite files in temporary folders. Most tests write messages or
 * reports through `ChatDatabase` and read them back as pages and conversation rows; others open
 * the same file directly to damage it, take it back to an older version or recount it. The
 * recurring rule is that the unread count, last message and cursor kept for a conversation must
 * agree with its messages, whatever the order in which these arrived.
 */
import { join } from 'node:path';
import SqliteDatabase from 'better-sqlite3';
import { expect, test } from 'vitest';
import { SqliteDatabases } from '#host/databases.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { temporaryFolder } from '#testing/temporary_folder.ts';
import { newUserProfile } from '../people/user_profile.ts';
import { ChatDatabase, PAGE_ROWS } from './chat_database.ts';
import { CHAT_FILE } from './chat_file.ts';
import { type ChatMessage, ChatMessageStatus, composeChatMessage } from './chat_message.ts';
import { MessageBodyKind } from './message_body.ts';
import { chatSchema } from './schema.ts';

const SELF = 'self';
const PEER = 'peer';

/**
 * The owner separates people within one file. `file` opens a second connection that goes past the
 * store; better-sqlite3 creates an empty file if there is none, so call it once the store has made
 * its tables.
 */
function openChats({ folder = temporaryFolder(), owner = '10001' } = {}) {
  const databases = releaseAfterTest(new SqliteDatabases(folder));
  const chats = releaseAfterTest(new ChatDatabase(databases, owner));
  const file = () => {
    const opened = new SqliteDatabase(join(folder, CHAT_FILE));
    releaseAfterTest({ release: () => opened.close() });
    return opened;
  };
  return { databases, chats, file };
}

const own = (changes: Partial<ChatMessage> = {}): ChatMessage => ({
  ...composeChatMessage({
    senderId: SELF,
    peerId: PEER,
    kind: MessageBodyKind.text,
    content: '早',
    time: 5000,
  }),
  ...changes,
});

/**
 * The time defaults to the server id, so a larger id is also later unless a test sets the time.
 * The sender follows `peerId`, which makes a message for another conversation come from that peer.
 * `changes` is spread last and wins over these defaults.
 */
const received = (serverId: number, changes: Partial<ChatMessage> = {}) =>
  own({
    serverId,
    messageKey: `server_${serverId}`,
    senderId: changes.peerId ?? PEER,
    time: serverId,
    read: false,
    status: ChatMessageStatus.sent,
    statusTime: null,
    ...changes,
  });

/** A short form of the conversation list: peer, id of the last message, unread count. */
const summaries = async (chats: ChatDatabase) =>
  (await chats.loadConversationRows()).map(({ peerId, lastMessage, unreadCount }) => [
    peerId,
    lastMessage?.serverId,
    unreadCount,
  ]);

test('keeps every value of a message', async () => {
  const { chats } = openChats();
  // The second content has a quote, a zero character and a character outside the basic plane,
  // which would reveal faulty quoting, a text cut short or a wrong encoding.
  const messages = [
    own({ statusNote: '没有网络', status: ChatMessageStatus.failed, statusTime: new Date(1234) }),
    received(7, { content: "it's \0 一 🏮", receiverId: null, kind: -1000, category: 3 }),
  ];
  const stored = await chats.storeChatMessages(messages);
  // The file is new, so local ids count from 1 in the order of the list.
  expect(stored).toEqual(messages.map((message, at) => ({ ...message, localId: at + 1 })));
  expect((await chats.loadMessagePage(PEER)).messages).toEqual(stored);
});

test('a message that comes again as read becomes read, and only that one', async () => {
  const { chats } = openChats();
  await chats.storeChatMessages([received(1), received(2)]);
  const again = await chats.storeChatMessages([received(2, { read: true }), received(1)]);
  expect(again.map(({ serverId, read }) => [serverId, read])).toEqual([
    [2, true],
    [1, false],
  ]);
  // The store answers in the order of the call, here 2 then 1, while a page runs from old to new;
  // hence the reversal.
  expect((await chats.loadMessagePage(PEER)).messages).toEqual(again.toReversed());
  expect(await summaries(chats)).toEqual([[PEER, 2, 1]]);
});

test('returns a message that is already stored as it was stored', async () => {
  const { chats } = openChats();
  const [first] = await chats.storeChatMessages([received(1)]);
  // The server id decides what is the same message. The second copy of 2 gets the row that the
  // first one made in this very call, and 1 keeps its stored text although other content comes
  // with it.
  const again = await chats.storeChatMessages([received(2), received(1, { content: 'other' }), received(2)]);
  expect(again.map(({ localId, content }) => [localId, content])).toEqual([
    [2, '早'],
    [first!.localId, '早'],
    [2, '早'],
  ]);
  expect(await summaries(chats)).toEqual([[PEER, 2, 2]]);
});

test.each([
  ['fewer than a page', PAGE_ROWS - 1, [PAGE_ROWS - 1]],
  ['exactly a page', PAGE_ROWS, [PAGE_ROWS, 0]],
  ['one more', PAGE_ROWS + 1, [PAGE_ROWS, 1]],
  ['several pages', 2.5 * PAGE_ROWS, [PAGE_ROWS, PAGE_ROWS, PAGE_ROWS / 2]],
])('pages contain each message once, in order: %s', async (_, count, sizes) => {
  const { chats } = openChats();
  // Seven messages in a row share a time. Where a page ends inside such a group, a cursor made of
  // the time alone would skip or repeat messages.
  const messages = Array.from({ length: count }, (_, at) => received(at + 1, { time: Math.floor(at / 7) }));
  const stored = await chats.storeChatMessages(messages);
  // This message belongs to another conversation and must not turn up in the pages below.
  await chats.storeChatMessages([received(9999, { peerId: 'other' })]);

  const pages = [await chats.loadMessagePage(PEER)];
  // Each cursor leads to older messages, so a page goes in front of those already loaded. A full
  // page still has a cursor when nothing older is left, which is why exactly `PAGE_ROWS` messages
  // end with an empty page.
  while (pages[0]!.nextCursor) pages.unshift(await chats.loadMessagePage(PEER, pages[0]!.nextCursor));
  expect(pages.map(({ messages }) => messages.length)).toEqual(sizes.toReversed());
  expect(pages.flatMap(({ messages }) => messages)).toEqual(stored);
});

test('the delivery result of an own message replaces a copy that the service sent first', async () => {
  const { chats } = openChats();
  const [message] = await chats.storeChatMessages([own()]);
  // The service's copy of the own message arrives before the delivery result, so for a while the
  // message is stored twice.
  await chats.storeChatMessages([received(8, { senderId: SELF, read: true })]);
  const sent = { status: ChatMessageStatus.sent, statusNote: null, statusTime: null, serverId: 8 };
  const updated = await chats.updateMessageDelivery(message!, sent);
  // The result names server id 8, which the copy already has. One row remains: the own one, with
  // its local id and key, now with the copy's time of 8.
  expect(updated).toEqual({ ...message, ...sent, time: 8 });
  expect((await chats.loadMessagePage(PEER)).messages).toEqual([updated]);

  const lost = { ...sent, status: ChatMessageStatus.failed, serverId: null };
  // A message with a server id has reached the service, so a later failure without an id does not
  // undo that; the call returns the stored state.
  expect(await chats.updateMessageDelivery(message!, lost), 'another window knows better').toEqual(updated);

  await chats.deleteConversation(PEER);
  // A result that comes after the conversation was deleted finds no message and must not bring the
  // conversation back.
  expect(await chats.updateMessageDelivery(message!, sent)).toBeNull();
  expect(await chats.loadConversationRows()).toEqual([]);
});

test('messages left unsent when the application ended are marked as failed, for this person only', async () => {
  const { chats, databases } = openChats();
  const other = releaseAfterTest(new ChatDatabase(databases, '10002'));
  const [unfinished] = await chats.storeChatMessages([own()]);
  await chats.storeChatMessages([own({ status: ChatMessageStatus.blocked })]);
  const theirs = await other.storeChatMessages([own()]);
  // The listed keys are spared, as a message still being sent needs. The second call below lists
  // none and marks the same message as failed.
  await chats.failUnfinishedMessages('中断', [unfinished!.messageKey]);
  // Unsettled messages include failed ones, as the last check of `PEER` shows, but not the blocked
  // one stored above.
  expect(await chats.loadUnsettledMessages(PEER)).toEqual([unfinished]);
  await chats.failUnfinishedMessages('中断');
  const failed = { ...unfinished, status: ChatMessageStatus.failed, statusNote: '中断' };
  expect(await chats.loadUnsettledMessages(PEER)).toEqual([failed]);
  expect((await other.loadMessagePage(PEER)).messages).toEqual(theirs);
});

test('stores what the service reports about the conversations', async () => {
  const { chats } = openChats();
  // The range says that this page covers everything from the start of the conversation up to id 3,
  // which puts the cursor at 3.
  await chats.storeChatMessages([received(1), received(2), received(3)], {
    peerId: PEER,
    after: null,
    upTo: 3,
  });
  const entry = { lastServerId: 9, lastIsControl: false, readUpTo: null };
  const lastMessage = { kind: 0, text: '晚安', time: 900 };
  // `PEER` is reported as read up to 2, so of its three messages only 3 stays unread. Nothing is
  // stored for `new`, so its row has to live on the reported last message.
  await chats.saveConversationEntries([
    { ...entry, peerId: PEER, lastMessage: null, readUpTo: 2 },
    { ...entry, peerId: 'new', lastMessage },
    { ...entry, peerId: 'control', lastMessage: null, lastIsControl: true },
  ]);
  await chats.savePeers(new Map([['new', newUserProfile({ id: '7', aliasId: 'new', displayName: '晚晴' })]]));

  const [first, second] = await chats.loadConversationRows();
  // The reported message stays apart in `lastEntry`, as it is no stored message. Its time still
  // orders the list: 900 comes before the 3 of `PEER`.
  expect(first).toEqual({
    peerId: 'new',
    peer: newUserProfile({ id: '7', aliasId: 'new', displayName: '晚晴' }),
    lastMessage: null,
    lastEntry: lastMessage,
    unreadCount: 0,
    latestTime: 900,
  });
  expect(second).toMatchObject({ peerId: PEER, lastEntry: null, unreadCount: 1, latestTime: 3 });
  // A report alone sets no cursor: `new` is absent from the map, and asking for it alone gives
  // null.
  expect(await chats.readConversationCursors()).toEqual(new Map([[PEER, 3]]));
  expect([await chats.readConversationCursor(PEER), await chats.readConversationCursor('new')]).toEqual([
    3,
    null,
  ]);
});

test('a page moves the cursor only when everything before the page is stored', async () => {
  const { chats } = openChats();
  // The page starts after 2, but nothing shows that 1 and 2 were fetched. The message is stored,
  // yet a cursor at 3 would hide that gap for good.
  await chats.storeChatMessages([received(3)], { peerId: PEER, after: 2, upTo: 3 }); // the file is a new one
  expect(await chats.readConversationCursor(PEER)).toBeNull();
  await chats.storeChatMessages([received(1)], { peerId: PEER, after: null, upTo: 1 });
  // An empty page also counts: it tells that nothing lies between 1 and 2. It starts where the
  // cursor stands, so the cursor moves on to 2.
  await chats.storeChatMessages([], { peerId: PEER, after: 1, upTo: 2 });
  expect(await chats.readConversationCursor(PEER)).toBe(2);
});

test('the cursor moves back when the service names an older message as its latest', async () => {
  const { chats } = openChats();
  // With a cursor at this id, no later message could lie beyond it.
  const wrong = Number.MAX_SAFE_INTEGER;
  await chats.storeChatMessages([received(1), received(2), received(wrong, { time: 3 })], {
    peerId: PEER,
    after: null,
    upTo: wrong,
  });
  await chats.lowerConversationCursor(PEER, 5);
  // The service names 5 as its latest, but the cursor goes to 2, the largest stored id that is not
  // above 5. At 5 it would claim messages that were not fetched.
  expect(await chats.readConversationCursor(PEER)).toBe(2);
});

test('an impossible time is corrected once; a remaining one blocks nothing', async () => {
  const folder = temporaryFolder();
  const before = openChats({ folder });
  await before.chats.storeChatMessages([1, 2, 3, 4, 5].map((id) => received(id, { time: 1000 * id })));
  await before.databases.release();
  const file = before.file();
  const setTime = (id: number, time: number) =>
    file.exec(`update messages set time = ${time} where server_id = ${id}`);
  // Three kinds of impossible time: far too large, milliseconds where seconds belong, and
  // negative.
  setTime(2, Number.MAX_SAFE_INTEGER);
  setTime(3, 1_700_000_000_000);
  setTime(4, -5);
  file.exec(`update conversations set last_message_time = ${Number.MAX_SAFE_INTEGER}`);
  // With the older version number, the next opening upgrades the file, and that is when times are
  // corrected.
  file.pragma('user_version = 7');

  const { chats } = openChats({ folder });
  const times = async () =>
    (await chats.loadMessagePage(PEER)).messages.map(({ serverId, time }) => [serverId, time]);
  // Message 2 takes the 1000 of the one before it. The milliseconds of 3 become seconds, and 4
  // takes that corrected value. Message 5 was right and keeps 5000, which now puts it ahead of 3
  // and 4.
  expect(await times()).toEqual([
    [1, 1000],
    [2, 1000],
    [5, 5000],
    [3, 1_700_000_000],
    [4, 1_700_000_000],
  ]);
  expect(await chats.loadConversationRows()).toMatchObject([{ latestTime: 1_700_000_000 }]);
  // The file has its new version by now, so no upgrade corrects these values; reading has to cope
  // with them.
  setTime(5, -Number.MAX_SAFE_INTEGER);
  file.exec("update messages set status = 'unheard of' where server_id = 4");
  file.exec(`update conversations set last_message_time = ${Number.MAX_SAFE_INTEGER}`);
  // The stored number still decides the order, so message 5 comes first, while its time is read as
  // 0.
  expect((await times())[0]).toEqual([5, 0]);
  // Message 4 has a status that cannot be read. It is left out and the other four still load.
  expect(await times()).toHaveLength(4);
  // Message 4 was also the last one of the conversation, so the row remains but has no last
  // message.
  expect(await chats.loadConversationRows()).toMatchObject([{ latestTime: null, lastMessage: null }]);
});

test('a conversation counts as read up to the peer’s last message, whatever was stored first', async () => {
  const { chats } = openChats();
  // Both have the time 1 and 9 is stored first, so 8 has the larger local id. Among equal times
  // the server id decides, which makes 9 the last.
  await chats.storeChatMessages([9, 8].map((id) => received(id, { time: 1, read: true })));
  expect(await chats.loadReadPositions([PEER])).toEqual(new Map([[PEER, 9]]));
});

test('a new message changes only its conversation', async () => {
  const { chats } = openChats();
  await chats.storeChatMessages(['a', 'b'].map((peerId, at) => received(at + 1, { peerId })));
  const before = await chats.loadConversationRows();
  await chats.storeChatMessages([received(3, { peerId: 'a' })]);
  const after = await chats.loadConversationRows();
  // `includes` compares by identity: the row of `b` must be the very same object as before, so
  // that a view can tell that nothing changed there.
  expect(after.map((row) => [row.peerId, row.unreadCount, before.includes(row)])).toEqual([
    ['a', 2, false],
    ['b', 1, true],
  ]);
});

test('removed messages disappear and do not return', async () => {
  const { chats } = openChats();
  await chats.storeChatMessages([received(1), received(2), received(3)]);
  expect(await chats.markMessagesRemoved(PEER, [])).toBe(false);
  expect(await chats.markMessagesRemoved(PEER, [77])).toBe(false);
  // The answer tells whether anything changed. One known id is enough for true; an empty list, an
  // unknown id or one removed before gives false.
  expect(await chats.markMessagesRemoved(PEER, [3, 77])).toBe(true);
  expect(await chats.markMessagesRemoved(PEER, [3])).toBe(false);
  expect(await summaries(chats)).toEqual([[PEER, 2, 2]]);
  // The removed message stays in the file with a mark, so its id is recognised when the service
  // sends it again. Without that row it would be stored as new and counted as unread.
  expect(await chats.storeChatMessages([received(3)])).toEqual([]);
  expect(await summaries(chats)).toEqual([[PEER, 2, 2]]);
});

test('after any sequence of changes, unread counts and last messages equal a full recount', async () => {
  const { chats, file } = openChats();
  const peers = ['a', 'b', 'c', 'd'];
  const below = (limit: number) => Math.floor(Math.random() * limit);
  const pick = <T>(items: readonly T[]) => items[below(items.length)]!;
  // Gives each conversation its own server ids: `b`, at place 1, gets 2, 6, 10 and so on up to
  // 298. With 75 ids each, the steps often meet a message that is already stored, removed or read.
  const idIn = (peerId: string) => 1 + below(75) * peers.length + peers.indexOf(peerId);
  // Only 50 different times, so that many messages share one and the order among equals is tested
  // too.
  const from = (peerId: string) => received(idIn(peerId), { peerId, time: below(50), read: below(3) === 0 });
  // Own messages that still wait for a delivery result. Their conversation may be deleted
  // meanwhile, so a result can also come for a message that is gone.
  const pending: ChatMessage[] = [];
  const steps: ((peerId: string) => Promise<unknown>)[] = [
    (peerId) => chats.storeChatMessages([from(peerId), from(peerId), from(peerId)]),
    (peerId) => chats.storeChatMessages([from(pick(peers)), from(peerId)]),
    async (peerId) => pending.push(...(await chats.storeChatMessages([own({ peerId, time: below(50) })]))),
    async () => {
      const [message] = pending.splice(0, 1);
      if (!message) return;
      const sent = { status: ChatMessageStatus.sent, statusNote: null, statusTime: null };
      // The random id may belong to a stored message, which then is the copy that the own message
      // has to replace.
      await chats.updateMessageDelivery(message, { ...sent, serverId: idIn(message.peerId) });
    },
    (peerId) => chats.markConversationRead(peerId),
    (peerId) => chats.markMessagesRemoved(peerId, [idIn(peerId), idIn(peerId)]),
    (peerId) =>
      chats.saveConversationEntries([
        { peerId, lastMessage: null, lastServerId: 5, lastIsControl: false, readUpTo: idIn(peerId) },
      ]),
    async (peerId) => below(5) === 0 && (await chats.deleteConversation(peerId)),
  ];
  await chats.loadConversationRows(); // creates the file
  const stored = file();
  for (let step = 0; step < 600; step++) {
    // The recount follows every single step, so a failure names the step that broke the agreement.
    await pick(steps)(pick(peers));
    const messages = stored.prepare('select * from messages where removed = 0').all() as Record<
      string,
      number
    >[];
    /** What the service does not have comes after all that was there before it. */
    const arrivalOf = ({ server_id, ...one }: Record<string, number>) =>
      server_id ??
      Math.max(
        0,
        ...messages
          .filter(
            ({ id, peer_id, time }) => peer_id === one['peer_id'] && time === one['time'] && id! < one['id']!,
          )
          .map((earlier) => earlier['server_id'] ?? 0),
      );
    const rows = stored.prepare('select * from conversations').all() as Record<string, number>[];
    for (const { peer_id, unread_count, last_message } of rows) {
      const here = messages.filter((message) => message['peer_id'] === peer_id);
      // Sorts by time, then arrival, then local id. An own message without a server id that was
      // stored after 8 at the same time counts as arrival 8 and stands behind it by its local id;
      // a 12 that comes later at that time still goes after both.
      const last = here
        .sort(
          (one, other) =>
            one['time']! - other['time']! || arrivalOf(one) - arrivalOf(other) || one['id']! - other['id']!,
        )
        .at(-1);
      const unread = here.filter(({ read }) => !read).length;
      // A conversation whose messages are all gone must have null as its last message, not the id
      // of a removed one.
      expect([unread_count, last_message], `step ${step}`).toEqual([unread, last?.['id'] ?? null]);
    }
  }
});

/** What each version added to the first one. */
const added: [version: number, table: string, columns: string[]][] = [
  [2, 'conversations', ['entry_kind', 'entry_text', 'entry_time']],
  [3, 'conversations', ['cursor']],
  [4, 'messages', ['status_time']],
  [7, 'messages', ['removed']],
  [7, 'conversations', ['peer_profile']],
];

test.each([1, 2, 3, 4, 5, 6])(
  'upgrades a file of version %i to the current schema and keeps its messages',
  async (version) => {
    // An old file is made from a current one: store messages, close it, take away what later
    // versions added, and set the old version number. The next opening must then upgrade it.
    const folder = temporaryFolder();
    const before = openChats({ folder });
    await before.chats.storeChatMessages([
      received(1),
      received(2, { kind: 9, time: 50 }),
      received(3, { peerId: 'x', kind: 11 }),
    ]);
    await before.databases.release();
    const file = before.file();
    // Columns are sorted by name because an upgrade adds them at the end of a table, where a new
    // file may have them elsewhere. Indexes are compared by their full SQL.
    const shapeOf = () =>
      ['conversations', 'messages'].map((table) => [
        (
          file.prepare('select name, type, "notnull", dflt_value from pragma_table_info(?)').all(table) as {
            name: string;
          }[]
        ).sort((one, other) => one.name.localeCompare(other.name)),
        file
          .prepare("select name, sql from sqlite_master where type = 'index' and tbl_name = ? order by name")
          .all(table),
      ]);
    const shape = shapeOf();
    // SQLite refuses to drop a column that an index uses, so this index gets a form without
    // `removed` before the columns go.
    file.exec(
      'drop index messages_unread; create index messages_unread on messages (owner, peer_id) where read = 0',
    );
    // For version 3 this keeps the entry columns and `cursor`, and drops `status_time`, `removed`
    // and `peer_profile`.
    for (const [since, table, columns] of added) {
      if (since > version)
        for (const column of columns) file.exec(`alter table ${table} drop column ${column}`);
    }
    file.pragma(`user_version = ${version}`);

    const { chats } = openChats({ folder });
    // Upgrading from a version before 6 deletes the messages of kinds 9 and 11. `PEER` falls back
    // to message 1 with one unread, and `x`, left without messages, disappears from the list.
    const purged = version < 6;
    expect(await summaries(chats)).toEqual(
      purged
        ? [[PEER, 1, 1]]
        : [
            [PEER, 2, 2],
            ['x', 3, 1],
          ],
    );
    expect(shapeOf()).toEqual(shape);
    expect(file.pragma('user_version', { simple: true })).toBe(chatSchema.version);
  },
);

test('refuses a file of a newer version with a message for the person, and leaves it unchanged', async () => {
  const folder = temporaryFolder();
  const newer = new SqliteDatabase(join(folder, CHAT_FILE));
  // Raising the number is enough: the version is what the store goes by, and the file has no
  // tables at all.
  newer.pragma(`user_version = ${chatSchema.version + 1}`);
  const { chats } = openChats({ folder });
  await expect(chats.loadConversationRows()).rejects.toThrow('聊天记录打不开');
  expect(newer.pragma('user_version', { simple: true })).toBe(chatSchema.version + 1);
  newer.close();
});

test('reports a full disk once, until there is room again', async () => {
  const { databases } = openChats();
  const told: string[] = [];
  const chats = releaseAfterTest(new ChatDatabase(databases, '10003', { tell: (text) => told.push(text) }));
  // 400,000 characters, far more than the free space in the pages that the file already has.
  const large = (serverId: number) => received(serverId, { content: 'long'.repeat(100_000) });
  await chats.storeChatMessages([received(1)]);
  // SQLite keeps `max_page_count` per connection, so the limit is set through the same `databases`
  // that the store uses; a separate connection would not limit the store.
  const connection = await databases.open(CHAT_FILE, chatSchema);
  const allow = (pages: number) => connection.query(`pragma max_page_count = ${pages}`);
  // SQLite does not set the limit below the present size, so 1 means that the file cannot grow.
  await allow(1);
  for (const id of [2, 3]) await expect(chats.storeChatMessages([large(id)])).rejects.toThrow('空间满了');
  await allow(10_000);
  await chats.storeChatMessages([large(2)]);
  await connection.close();
  // Two writes failed but the person was told once. Message 3 left no trace: the conversation
  // holds 1 and 2, both unread.
  expect([told.length, await summaries(chats)]).toEqual([1, [[PEER, 2, 2]]]);
});

test('closes for good, also while it is opening', async () => {
  const { chats } = openChats();
  const opening = chats.loadConversationRows();
  // The load has started but is not awaited, so the release falls into the opening. That call must
  // reject, and the next one must not open the file again.
  chats.release();
  await expect(opening).rejects.toThrow('closed');
  await expect(chats.loadConversationRows()).rejects.toThrow('closed');
});
