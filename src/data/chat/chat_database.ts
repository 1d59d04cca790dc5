import { asIntOrNull, readJsonList, requiredInt, requiredText } from '#core/json.ts';
import type { Databases, SqlRow } from '#platform/platform.ts';
import type { ChatId, UserId } from '../ids.ts';
import type { UserProfile } from '../people/user_profile.ts';
import { ChatFile, type ChatFileTrouble } from './chat_file.ts';
import {
  type ChatMessage,
  ChatMessageStatus,
  chatMessageToRow,
  lastTried,
  MAX_TIME_DIFFERENCE_S,
  messageColumns,
  RECEIVED_KEY,
  readChatMessageFromMap,
} from './chat_message.ts';
import {
  type ConversationEntry,
  type ConversationRow,
  readConversationRow,
  writePeerProfile,
} from './conversation.ts';
import type { MessageBodyKind } from './message_body.ts';
import { latestFirst } from './message_order.ts';
import { updateSummaries } from './schema.ts';

export const PAGE_ROWS = 200;

/** A position in a conversation. Older messages come before it. */
export interface MessageCursor {
  readonly time: number;
  readonly localId: number;
}

/** A page of messages from the service: every message of the conversation between two ids. */
export interface LoadedRange {
  readonly peerId: ChatId;
  /** The id before the first message of the page; null at the beginning of the conversation. */
  readonly after: number | null;
  readonly upTo: number;
}

export interface MessagePage {
  /** Oldest first. */
  readonly messages: readonly ChatMessage[];
  /** Where the page of older messages begins; null when there are none. */
  readonly nextCursor: MessageCursor | null;
}

/** When a sent message comes back, it has the service's time in place of the device's. */
const storeMessage = `insert into messages (${messageColumns})
  values (${messageColumns.map(() => '?')})
  on conflict (owner, server_id) do update set time = excluded.time, read = max(read, excluded.read)
    where time <> excluded.time or read < excluded.read`;

// Together with this condition, write `+server_id`: without the plus, SQLite may choose an index with which it reads
// every message the person ever received.
const ofConversation = 'where owner = ? and peer_id = ?';
const unreadOfConversation = `${ofConversation} and read = 0 and removed = 0`;

/**
 * One person's chats on this device. Each operation is one call to the database and happens as a whole or not
 * at all. After it, the conversation's summary matches its messages.
 */
export class ChatDatabase {
  private readonly file: ChatFile;
  /** The conversations as last read, each by its content in the file. */
  private conversations: ReadonlyMap<string, ConversationRow> = new Map();

  constructor(
    databases: Databases,
    private readonly owner: UserId,
    trouble?: ChatFileTrouble,
  ) {
    this.file = new ChatFile(databases, trouble);
  }

  /**
   * Conversations that have something to show, latest first. Those that have not changed stay the same objects: a phone
   * takes long to read and to draw hundreds anew.
   */
  async loadConversationRows(): Promise<ConversationRow[]> {
    const rows = await this.file.query(
      `select messages.*, conversations.* from conversations
        left join messages on messages.id = last_message
        where conversations.owner = ? and (last_message is not null or entry_kind is not null)
        order by max(ifnull(last_message_time, 0), ifnull(entry_time, 0)) desc, last_message desc`,
      [this.owner],
    );
    const before = this.conversations;
    this.conversations = new Map(
      readRows(rows, (row) => {
        const content = JSON.stringify(row);
        return [content, before.get(content) ?? readConversationRow(row)];
      }),
    );
    return [...this.conversations.values()];
  }

  /** Stores what the service reports about each conversation. */
  async saveConversationEntries(entries: readonly ConversationEntry[]): Promise<void> {
    const { owner } = this;
    const told = entries.filter(({ lastIsControl }) => !lastIsControl);
    const read = entries.filter(({ readUpTo }) => readUpTo !== null);
    await this.file.changeAll([
      ...told.map(({ peerId, lastMessage }) => ({
        statement: `insert into conversations (owner, peer_id, entry_kind, entry_text, entry_time)
          values (?, ?, ?, ?, ?) on conflict do update set
            entry_kind = excluded.entry_kind, entry_text = excluded.entry_text, entry_time = excluded.entry_time`,
        values: [
          owner,
          peerId,
          lastMessage?.kind ?? null,
          lastMessage?.text ?? null,
          lastMessage?.time ?? null,
        ],
      })),
      ...read.map(({ peerId, readUpTo }) => ({
        statement: `update messages set read = 1 ${unreadOfConversation} and +server_id <= ?`,
        values: [owner, peerId, readUpTo],
      })),
      { statement: `${updateSummaries} where owner = ?`, values: [owner] },
    ]);
  }

  /** For those of the given conversations that are fully read: the id of the peer's last message. */
  async loadReadPositions(peerIds: readonly ChatId[]): Promise<ReadonlyMap<ChatId, number>> {
    const rows = await this.file.query(
      `select peer_id, (
          select server_id from messages
          where owner = conversations.owner and peer_id = conversations.peer_id
            and sender_id = messages.peer_id
          order by ${latestFirst} limit 1
        ) as position
        from conversations
        where owner = ? and unread_count = 0 and peer_id in (select value from json_each(?))`,
      [this.owner, JSON.stringify(peerIds)],
    );
    const found = rows.filter(({ position }) => position !== null);
    return new Map(found.map((row) => [requiredText(row, 'peer_id'), requiredInt(row, 'position')]));
  }

  /** Stores the peers' profiles by their chat ids. */
  async savePeers(peers: ReadonlyMap<ChatId, UserProfile>): Promise<void> {
    await this.file.changeAll(
      [...peers].map(([peerId, profile]) => ({
        statement: `update conversations set peer_profile = ? ${ofConversation}`,
        values: [writePeerProfile(profile), this.owner, peerId],
      })),
    );
  }

  /** For each peer, the server id up to which every message is stored here. */
  async readConversationCursors(): Promise<ReadonlyMap<ChatId, number>> {
    const rows = await this.file.query(
      'select peer_id, cursor from conversations where owner = ? and cursor is not null',
      [this.owner],
    );
    return new Map(rows.map((row) => [requiredText(row, 'peer_id'), requiredInt(row, 'cursor')]));
  }

  async readConversationCursor(peerId: ChatId): Promise<number | null> {
    const [row] = await this.file.query(`select cursor from conversations ${ofConversation}`, [
      this.owner,
      peerId,
    ]);
    return asIntOrNull(row?.['cursor']);
  }

  /**
   * Moves the cursor back to the latest stored message when the service names an older message than the cursor
   * as its latest. That happens after a wrong id, or when the service has lost messages; the cursor would then
   * hide all new messages.
   */
  async lowerConversationCursor(peerId: ChatId, newestId: number): Promise<void> {
    await this.file.changeAll([
      {
        statement: `update conversations set cursor = (
            select max(+server_id) from messages ${ofConversation} and +server_id <= ?
          ) ${ofConversation} and cursor > ?`,
        values: [this.owner, peerId, newestId, this.owner, peerId, newestId],
      },
    ]);
  }

  /**
   * Stores the messages that are new and returns all of them as stored, except removed ones. One that comes again
   * gets the service's time, and becomes read if it comes as read. A page from the service also moves the cursor,
   * unless the messages before it have been deleted meanwhile.
   */
  async storeChatMessages(messages: readonly ChatMessage[], page?: LoadedRange): Promise<ChatMessage[]> {
    const { owner } = this;
    const peers = [...new Set([...messages, ...(page ? [page] : [])].map(({ peerId }) => peerId))];
    const results = await this.file.changeAll([
      ...peers.map((peerId) => ({
        statement: 'insert into conversations (owner, peer_id) values (?, ?) on conflict do nothing',
        values: [owner, peerId],
      })),
      ...messages.map((message) => ({ statement: storeMessage, values: chatMessageToRow(message, owner) })),
      ...peers.map((peerId) => this.summaryOf(peerId)),
      ...(page ? [this.cursorAfter(page)] : []),
    ]);
    // Only a new row changes the last row id. A new one with the same id by chance is read back below.
    const rowIds = results.slice(peers.length - 1).map(({ lastRowId }) => lastRowId);
    const isNew = ({ serverId }: ChatMessage, at: number) =>
      serverId === null || rowIds[at + 1] !== rowIds[at];
    const known = await this.findMessages(messages.filter((message, at) => !isNew(message, at)));
    return messages.flatMap((message, at) =>
      isNew(message, at) ? { ...message, localId: rowIds[at + 1]! } : (known.get(message.serverId) ?? []),
    );
  }

  /**
   * Stores the delivery result of an own message and returns the message as stored. If another window has
   * learned that the service has the message, that result stays. Replaces the copy that the service may have
   * returned before it answered, and keeps its time. Returns null when the message is gone.
   */
  async updateMessageDelivery(
    message: ChatMessage,
    change: Pick<ChatMessage, 'status' | 'statusNote' | 'statusTime' | 'serverId'> & {
      readonly time?: number;
    },
  ): Promise<ChatMessage | null> {
    const { owner } = this;
    const { localId, messageKey, peerId } = message;
    const { status, statusNote, statusTime, serverId, time = message.time } = change;
    await this.file.changeAll([
      {
        statement: `update or replace messages set status = ?, status_note = ?, status_time = ?, server_id = ?,
            time = ifnull((select time from messages where owner = ? and server_id = ?), ?)
          where id = ? and owner = ? and message_key = ? and (server_id is null or ? is not null)`,
        values: [
          status.name,
          statusNote,
          statusTime?.getTime() ?? null,
          serverId,
          owner,
          serverId,
          time,
          localId,
          owner,
          messageKey,
          serverId,
        ],
      },
      this.summaryOf(peerId),
    ]);
    const [row] = await this.file.query(
      'select * from messages where id = ? and owner = ? and message_key = ?',
      [localId, owner, messageKey],
    );
    return row ? readChatMessageFromMap(row) : null;
  }

  /**
   * Stores the new content of an own message, once its picture has been uploaded. Returns whether the message is still
   * there.
   */
  async updateMessageContent({ localId, messageKey, content }: ChatMessage): Promise<boolean> {
    const [updated] = await this.file.changeAll([
      {
        statement: 'update messages set content = ? where id = ? and owner = ? and message_key = ?',
        values: [content, localId, this.owner, messageKey],
      },
    ]);
    return updated?.changedRows !== 0;
  }

  /** Deletes an own message that the service does not have, whatever its row id is by now. */
  async deleteUnsentMessage({ messageKey, peerId }: ChatMessage): Promise<void> {
    await this.file.changeAll([
      {
        statement: `delete from messages ${ofConversation} and server_id is null and message_key = ?`,
        values: [this.owner, peerId, messageKey],
      },
      this.summaryOf(peerId),
    ]);
  }

  /** The contents of all unsent messages of a kind, of everyone who has used this device. */
  async loadUnsentContents(kind: MessageBodyKind): Promise<string[]> {
    // Naming the owners lets SQLite use an index.
    const rows = await this.file.query(
      `select content from messages
        where owner in (select owner from conversations) and server_id is null and kind = ?`,
      [kind.code],
    );
    return rows.map((row) => requiredText(row, 'content'));
  }

  /**
   * Marks messages as failed that nothing is sending any more: all except those with the keys in `underWay`. Returns
   * whether there was any.
   */
  async failUnfinishedMessages(note: string, underWay: readonly string[] = []): Promise<boolean> {
    const { failed, sending } = ChatMessageStatus;
    const [marked] = await this.file.changeAll([
      {
        statement: `update messages set status = ?, status_note = ?
          where owner = ? and server_id is null and status = ?
            and message_key not in (select value from json_each(?))`,
        values: [failed.name, note, this.owner, sending.name, JSON.stringify(underWay)],
      },
    ]);
    return marked?.changedRows !== 0;
  }

  /** Own messages that are being sent, or that failed although the service may have received them. */
  async loadUnsettledMessages(peerId: ChatId): Promise<ChatMessage[]> {
    const rows = await this.file.query(
      `select * from messages ${ofConversation} and server_id is null and status in (?, ?) order by id`,
      [this.owner, peerId, ChatMessageStatus.failed.name, ChatMessageStatus.sending.name],
    );
    return readRows(rows, readChatMessageFromMap);
  }

  /** Finds the service's copy of a message whose sending seemed to fail; it was stored after the failed one. */
  async findArrivedCopy(failed: ChatMessage): Promise<ChatMessage | null> {
    const triedAt = lastTried(failed);
    const [row] = await this.file.query(
      `select * from messages ${ofConversation} and time between ? and ? and id > ?
        and sender_id = ? and kind = ? and content = ? and message_key = ? || server_id
        order by id limit 1`,
      [
        this.owner,
        failed.peerId,
        triedAt - MAX_TIME_DIFFERENCE_S,
        triedAt + MAX_TIME_DIFFERENCE_S,
        failed.localId,
        failed.senderId,
        failed.kind,
        failed.content,
        RECEIVED_KEY,
      ],
    );
    return row ? readChatMessageFromMap(row) : null;
  }

  /** The newest messages, or those before a position. */
  async loadMessagePage(peerId: ChatId, before?: MessageCursor | null): Promise<MessagePage> {
    const { time, localId } = before ?? { time: Number.MAX_SAFE_INTEGER, localId: 0 };
    const rows = await this.file.query(
      `select * from messages ${ofConversation} and removed = 0 and (time, id) < (?, ?)
        order by time desc, id desc limit ?`,
      [this.owner, peerId, time, localId, PAGE_ROWS],
    );
    const oldest = rows.length === PAGE_ROWS ? rows.at(-1) : undefined;
    return {
      messages: readRows(rows, readChatMessageFromMap).reverse(),
      nextCursor: oldest ? { time: requiredInt(oldest, 'time'), localId: requiredInt(oldest, 'id') } : null,
    };
  }

  /** Returns whether any message was unread. */
  async markConversationRead(peerId: ChatId): Promise<boolean> {
    const [marked] = await this.file.changeAll([
      {
        statement: `update messages set read = 1 ${unreadOfConversation}`,
        values: [this.owner, peerId],
      },
      this.summaryOf(peerId),
    ]);
    return marked?.changedRows !== 0;
  }

  /** Hides messages, by their server ids. Returns whether any of them was visible. */
  async markMessagesRemoved(peerId: ChatId, serverIds: readonly number[]): Promise<boolean> {
    if (serverIds.length === 0) return false;
    const { owner } = this;
    return this.file.transaction(async (executor) => {
      const { changedRows } = await executor.change(
        `update messages set removed = 1 ${ofConversation} and removed = 0
          and server_id in (select value from json_each(?))`,
        [owner, peerId, JSON.stringify(serverIds)],
      );
      if (changedRows === 0) return false;
      await executor.changeAll([
        {
          statement: `update conversations set entry_kind = null, entry_text = null, entry_time = null
            ${ofConversation}`,
          values: [owner, peerId],
        },
        this.summaryOf(peerId),
      ]);
      return true;
    });
  }

  async deleteConversation(peerId: ChatId): Promise<void> {
    const values = [this.owner, peerId];
    await this.file.changeAll([
      { statement: `delete from messages ${ofConversation}`, values },
      { statement: `delete from conversations ${ofConversation}`, values },
    ]);
  }

  /** Deletes all of the person's chats on this device. */
  async deleteAll(): Promise<void> {
    await this.file.changeAll(
      ['messages', 'conversations'].map((table) => ({
        statement: `delete from ${table} where owner = ?`,
        values: [this.owner],
      })),
    );
  }

  /** Closes the database; later calls fail. */
  release(): void {
    this.file.release();
  }

  /** Finds stored messages by their server ids. */
  private async findMessages(messages: readonly ChatMessage[]): Promise<Map<number | null, ChatMessage>> {
    if (messages.length === 0) return new Map();
    const rows = await this.file.query(
      `select * from messages
        where owner = ? and removed = 0 and server_id in (select value from json_each(?))`,
      [this.owner, JSON.stringify(messages.map(({ serverId }) => serverId))],
    );
    return new Map(readRows(rows, readChatMessageFromMap).map((message) => [message.serverId, message]));
  }

  private summaryOf(peerId: ChatId) {
    return { statement: `${updateSummaries} ${ofConversation}`, values: [this.owner, peerId] };
  }

  private cursorAfter({ peerId, after, upTo }: LoadedRange) {
    return {
      statement: `update conversations set cursor = max(ifnull(cursor, 0), ?)
        ${ofConversation} and ifnull(cursor, 0) >= ?`,
      values: [upTo, this.owner, peerId, after ?? 0],
    };
  }
}

/** Skips rows that cannot be read, so that the others can be shown. */
const readRows = <T>(rows: readonly SqlRow[], read: (row: SqlRow) => T): T[] =>
  readJsonList(rows, (row) => read(row as SqlRow));
