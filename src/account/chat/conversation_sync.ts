import { Scope } from '#core/scope.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { ChatDatabase } from '#data/chat/chat_database.ts';
import type { ChatId } from '#data/ids.ts';
import type { ChatRequests } from './chat_requests.ts';
import type { ConversationList } from './conversation_list.ts';
import type { LoadQueue } from './load_queue.ts';
import type { NewestIds } from './newest_ids.ts';
import type { OpenConversations } from './open_conversations.ts';
import { correctReadPositions, type ReadPositions } from './read_positions.ts';
import { texts } from './texts.ts';

/**
 * The service does not list conversations without messages: perhaps all were taken back. This many of the
 * latest unlisted ones are checked at each sync.
 */
const MAX_UNLISTED_CHECKS = 10;

interface ConversationSyncOptions {
  readonly database: ChatDatabase;
  readonly requests: Pick<ChatRequests, 'requestEntryList' | 'fetchRemovedMessageIds'>;
  /** The signed-in person's chat id, once known. */
  readonly selfChatId: ReadonlySignal<ChatId | null>;
  readonly newestIds: NewestIds;
  readonly readPositions: ReadPositions;
  readonly list: ConversationList;
  readonly open: Pick<OpenConversations, 'find'>;
  readonly loads: Pick<LoadQueue, 'queueLoadForKey'>;
}

/** Compares the conversations with those at the service, and queues loads of what is missing. */
export class ConversationSync {
  private readonly scope = new Scope();
  private syncing: Promise<void> | undefined;

  constructor(private readonly options: ConversationSyncOptions) {}

  /** Resolves when the list is up to date; the messages follow. Simultaneous calls share one sync. */
  syncConversations(): Promise<void> {
    this.syncing ??= this.sync().finally(() => {
      this.syncing = undefined;
    });
    return this.syncing;
  }

  /** Syncs again after the running sync, whose answer may be outdated. */
  async syncAgain(): Promise<void> {
    await this.syncing?.catch(() => {});
    await this.syncConversations().catch(() => {});
  }

  /**
   * Removes messages up to the id `newestId` that the service no longer has, most likely because they were
   * taken back.
   */
  async dropRemovedMessages(peerId: ChatId, newestId: number): Promise<void> {
    const { database, requests, list, open } = this.options;
    const ids = await requests.fetchRemovedMessageIds(peerId, newestId);
    const changed = await database.markMessagesRemoved(peerId, ids);
    // Also when nothing changed: another window may have marked them first.
    open.find(peerId)?.drop(ids);
    if (changed) await list.reloadConversations();
  }

  release(): void {
    this.scope.release();
  }

  private async sync(): Promise<void> {
    const { database, requests, selfChatId, newestIds, readPositions, list, loads } = this.options;
    if (selfChatId.peek() === null) throw new Error(texts.notReady);
    const before = new Set(list.conversations.peek().map(({ peerId }) => peerId));
    newestIds.listAsked();
    const answer = await requests.requestEntryList();
    await list.reloadConversations();
    if (this.scope.released) return;
    const here = new Map(list.conversations.peek().map((row) => [row.peerId, row.lastMessage !== null]));
    // The answer may still list conversations that this window or another one has deleted meanwhile.
    const entries = correctReadPositions(answer, (peerId) => here.get(peerId) === true).filter(
      ({ peerId }) => here.has(peerId) || !before.has(peerId),
    );
    newestIds.takeList(entries);
    readPositions.takeList(entries);
    await database.saveConversationEntries(entries);
    list.askForPeersAgain();
    await list.reloadConversations();
    const cursors = await database.readConversationCursors();
    const shown = new Map(
      list.conversations.peek().map((row) => [row.peerId, row.lastMessage?.serverId ?? 0]),
    );
    for (const { peerId, lastServerId } of entries) {
      if (lastServerId === null) continue;
      const cursor = cursors.get(peerId) ?? 0;
      const newest = Math.max(cursor, shown.get(peerId) ?? 0); // a pushed message may be ahead of the cursor
      if (lastServerId < newest) {
        this.dropRemovedMessages(peerId, newest).catch(() => {}); // opening the conversation tries again
      }
      if (lastServerId === cursor) continue;
      if (lastServerId < cursor) await database.lowerConversationCursor(peerId, lastServerId);
      loads.queueLoadForKey(peerId, lastServerId);
    }
    const listed = new Set(answer.map(({ peerId }) => peerId));
    const unlisted = list.conversations
      .peek()
      .filter(({ peerId }) => !listed.has(peerId) && cursors.has(peerId));
    for (const { peerId } of unlisted.slice(0, MAX_UNLISTED_CHECKS)) {
      this.dropRemovedMessages(peerId, cursors.get(peerId)!).catch(() => {}); // the next sync tries again
    }
    readPositions.reportMissed(entries).catch(() => {}); // the next sync tries again
  }
}
