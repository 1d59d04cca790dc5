/*
 * Defines the SQLite tables for conversations and messages and brings older files to the same
 * layout. A new file gets complete tables, an older one gets the columns it lacks, and both paths
 * end up with the indices of createIndices. Repairs of stored rows come last and finish with
 * updateSummaries, which derives the unread count and last message from the messages. A new column
 * therefore belongs in both create and upgrade.
 */
import type { DatabaseSchema, SqlExecutor } from '#platform/platform.ts';
import { CONTROL_KINDS } from './chat_message.ts';
import { latestFirst } from './message_order.ts';
import { MAX_SECONDS } from './message_time.ts';

/**
 * The chats of everyone who has signed in on this device; `owner` is the person a row belongs to. Times are in
 * seconds, except `status_time`, which is in milliseconds.
 */
export const chatSchema: DatabaseSchema = {
  version: 8,

  async create(executor) {
    await executor.execute(`
      create table conversations (
        owner text not null,
        peer_id text not null,
        -- every message up to this server id is here
        cursor integer,
        unread_count integer not null default 0,
        -- the newest message in the service's list of conversations
        entry_kind integer,
        entry_text text,
        entry_time integer,
        -- the id of the newest message on this device
        last_message integer,
        last_message_time integer,
        -- the other person's profile, as JSON
        peer_profile text,
        unique (owner, peer_id)
      );
      create table messages (
        id integer primary key,
        owner text not null,
        peer_id text not null,
        server_id integer,
        message_key text not null,
        sender_id text not null,
        receiver_id text,
        category integer not null,
        kind integer not null,
        content text not null,
        time integer not null,
        read integer not null,
        status text not null,
        status_note text,
        status_time integer,
        removed integer not null default 0
      );
    `);
    await createIndices(executor);
  },

  // The steps add up: a file of version 5 gets `removed` and `peer_profile`, then both repairs,
  // while one of version 7 gets only its times corrected. The checks are needed because SQLite
  // refuses to add a column that exists.
  async upgrade(executor, fromVersion) {
    const add = (table: string, column: string) =>
      executor.execute(`alter table ${table} add column ${column}`);
    if (fromVersion < 2) {
      await add('conversations', 'entry_kind integer');
      await add('conversations', 'entry_text text');
      await add('conversations', 'entry_time integer');
    }
    if (fromVersion < 3) await add('conversations', 'cursor integer');
    if (fromVersion < 4) await add('messages', 'status_time integer');
    if (fromVersion < 7) {
      await add('messages', 'removed integer not null default 0');
      await add('conversations', 'peer_profile text');
      // `create index if not exists` would keep an index of this name with its old definition, so
      // it has to go before createIndices runs.
      await executor.execute('drop index if exists messages_unread');
    }
    // Must follow the new columns, because the condition of messages_unread reads `removed`.
    await createIndices(executor);
    // Runs before correctTimes, so that no message takes over the time of a control entry that is
    // about to be deleted.
    if (fromVersion < 6) await purgeControlEntries(executor);
    if (fromVersion < 8) await correctTimes(executor);
  },
};

/**
 * SQLite treats nulls in a unique index as distinct, so one owner can have many messages without a
 * server id.
 */
const createIndices = (executor: SqlExecutor) =>
  executor.execute(`
    create index if not exists messages_in_order on messages (owner, peer_id, time);
    create unique index if not exists messages_of_service on messages (owner, server_id);
    create index if not exists messages_unread on messages (owner, peer_id)
      where read = 0 and removed = 0;
  `);

/** Recomputes unread counts and last messages from the messages. A `where` clause may follow. */
export const updateSummaries = `
  update conversations set
    unread_count = (
      select count(*) from messages
      where owner = conversations.owner and peer_id = conversations.peer_id and read = 0 and removed = 0
    ),
    (last_message, last_message_time) = (
      select id, time from messages
      where owner = conversations.owner and peer_id = conversations.peer_id and removed = 0
      order by ${latestFirst} limit 1
    )`;

/** Removes control entries of the service, which earlier versions stored as messages. */
async function purgeControlEntries(executor: SqlExecutor): Promise<void> {
  const kinds = CONTROL_KINDS.join(', ');
  // The summaries come last, since a deleted row may have counted as unread or been the last
  // message. A conversation left without messages gets null for its last message.
  await executor.execute(`
    delete from messages where kind in (${kinds});
    update conversations set entry_kind = null, entry_text = null, entry_time = null
      where entry_kind in (${kinds});
    ${updateSummaries};
  `);
}

/**
 * Corrects times that earlier versions stored unchecked: converts milliseconds to seconds, and gives a message
 * with an impossible time that of the message stored before it.
 */
async function correctTimes(executor: SqlExecutor): Promise<void> {
  const isPossible = `between 0 and ${MAX_SECONDS}`;
  // The upper bound is the largest value that still gives a possible time: 99999999999000 / 1000
  // is exactly MAX_SECONDS.
  const isMilliseconds = `between ${MAX_SECONDS + 1} and ${MAX_SECONDS * 1000}`;
  // Milliseconds are converted first; otherwise the second statement would take them for
  // impossible and overwrite them. With the times 50, -1, -1 in order of id, both bad rows become
  // 50; without a usable earlier row the time becomes 0.
  await executor.execute(`
    update messages set time = time / 1000 where time ${isMilliseconds};
    update messages set time = ifnull((
        select time from messages as earlier
        where owner = messages.owner and peer_id = messages.peer_id and id < messages.id and time ${isPossible}
        order by id desc limit 1
      ), 0)
      where time not ${isPossible};
    update conversations set entry_time = entry_time / 1000 where entry_time ${isMilliseconds};
    update conversations set entry_time = null where entry_time not ${isPossible};
    ${updateSummaries};
  `);
}
