import { computed, effect, untracked } from '@preact/signals-core';
import { decodeJsonMap } from '#core/json.ts';
import { LruMap } from '#core/lru_map.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { EnvelopeKeys } from '#data/app_config.ts';
import { ChatDatabase } from '#data/chat/chat_database.ts';
import {
  type ChatMessage,
  ChatMessageStatus,
  composeChatMessage,
  isOutgoing,
} from '#data/chat/chat_message.ts';
import type { ConversationEntry, ConversationRow } from '#data/chat/conversation.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Platform } from '#platform/platform.ts';
import { type PushedMessages, pushKinds } from '#realtime/pushed_messages.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import type { ProfileCache } from '../people/profile_cache.ts';
import type { Session } from '../session/follow_session.ts';
import { ChatRequests } from './chat_requests.ts';
import { ConversationHolder, type ConversationServices } from './conversation_holder.ts';
import { LoadQueue } from './load_queue.ts';
import { MessageIntake } from './message_intake.ts';
import { MessageSender } from './message_sender.ts';
import { correctReadPositions, NewestIds } from './newest_ids.ts';
import { texts } from './texts.ts';
import { UnsentPictures, type UploadPicture } from './unsent_pictures.ts';
import { chatRequests as wire } from './wire.ts';

/** How many closed conversations keep their messages in memory. */
const MAX_CLOSED_CONVERSATIONS = 3;
/**
 * The service does not list conversations without messages: perhaps all were taken back. This many of the
 * latest unlisted ones are checked at each sync.
 */
const MAX_UNLISTED_CHECKS = 10;
/** How long the list may lag behind loaded pages. Reading it takes time, and a first sync loads hundreds. */
const LIST_LAG_MS = 1000;

interface AppStateStoreOptions {
  readonly userId: string;
  readonly session: Pick<Session, 'session'>;
  readonly account: Pick<AccountStateStore, 'accountRecord'>;
  readonly profiles: Pick<ProfileCache, 'findByAlias' | 'fetchUserProfilesByIds'>;
  readonly gateway: Pick<Gateway, 'request'>;
  readonly envelopeKeys: EnvelopeKeys;
  readonly pushes: PushedMessages;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
  readonly platform: Pick<Platform, 'database' | 'connectivity' | 'lifecycle' | 'files'>;
  readonly uploadPicture: UploadPicture;
  /** Server time in milliseconds since the epoch. */
  serverTime(): number;
}

/**
 * The signed-in person's conversations: private chats, stored on the device and synchronized with the service.
 * Exists only while somebody is signed in: views get it with `useOptionalHolder(AppStateStore)`.
 */
export class AppStateStore {
  private readonly scope = new Scope();
  private readonly conversationsHolder = new ValueHolder<readonly ConversationRow[]>([]);
  private readonly errorHolder = new ValueHolder<unknown>(null);
  private readonly noticeHolder = new ValueHolder<string | null>(null);
  /** The person's own chat id, known after the first answer. */
  private readonly selfChatId: ReadonlySignal<string | null>;
  /** For each peer, the last message read on any device. */
  private readonly readPositions = new Map<string, number>();
  /** Peers whose last report of a read position failed. */
  private readonly unreported = new Set<string>();
  private readonly newestIds = new NewestIds();
  /** Peers whose profiles were requested since the last sync. */
  private readonly askedPeers = new Set<string>();
  /** Peers whose conversations were deleted since the last sync began. Its answer may still list them. */
  private readonly deletedPeers = new Set<string>();
  private readonly drafts = new Map<string, ValueHolder<string>>();
  private readonly database: ChatDatabase;
  private readonly requests: ChatRequests;
  private readonly intake: MessageIntake;
  private readonly loads: LoadQueue;
  private readonly services: ConversationServices;
  /** Open and recently closed conversations, by peer. */
  private readonly holders = new Map<string, ConversationHolder>();
  private readonly releasedHolders = new LruMap<string, ConversationHolder>(
    MAX_CLOSED_CONVERSATIONS,
    (peerId, left) => {
      this.holders.delete(peerId);
      left.end();
    },
  );
  private syncing: Promise<void> | undefined;
  private reloading: Promise<void> | undefined;
  private reloadAgain = false;
  /** Cancels the read of the list that follows loaded pages. */
  private reloadDue: (() => void) | undefined;

  private readonly peers = computed(
    () => new Map(this.conversationsHolder.value.map(({ peerId, peer }) => [peerId, peer])),
  );

  /** All conversations, latest first. Available offline. */
  readonly conversations: ReadonlySignal<readonly ConversationRow[]> = this.conversationsHolder;

  /** The error of reading the stored chats, with a message for the person. */
  readonly error: ReadonlySignal<unknown> = this.errorHolder;

  /** A notice for the person about the stored chats, until `noticeTold` is called. */
  readonly notice: ReadonlySignal<string | null> = this.noticeHolder;

  /** The number of unread messages in all conversations, for badges. */
  readonly unreadTotal = computed(() =>
    this.conversationsHolder.value.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
  );

  constructor(private readonly options: AppStateStoreOptions) {
    const { userId, session, account, gateway, envelopeKeys, pushes, platform } = options;
    const { profiles, telemetry, serverTime } = options;
    const { connectivity, database, lifecycle, files } = platform;
    this.scope.own(this.conversationsHolder);
    this.database = this.scope.own(
      new ChatDatabase(database, userId, {
        tell: (text) => {
          this.noticeHolder.value = text;
        },
        onReplaced: () => this.reloadEverything(),
      }),
    );
    this.requests = new ChatRequests(gateway, envelopeKeys, this.scope.signal);
    this.selfChatId = computed(() => {
      const record = account.accountRecord.value;
      return (record?.id === userId && record.aliasId) || null;
    });
    const pictures = new UnsentPictures(userId, files, options.uploadPicture, this.scope.signal);
    this.intake = this.scope.own(
      new MessageIntake({
        database: this.database,
        requests: this.requests,
        selfChatId: this.selfChatId,
        newestIds: this.newestIds,
        isUnderWay: (message) => this.services.sender.isUnderWay(message),
        readUpTo: (peerId) => this.readPositions.get(peerId) ?? 0,
        reportRead: (messageId, peerId) => this.reportRead(messageId, peerId),
        isConversationActive: (peerId) => this.holders.get(peerId)?.active.peek() ?? false,
        onLoaded: (messages) => {
          for (const conversation of this.holders.values()) conversation.merge(messages);
          this.reloadDue ??= this.scope.after(LIST_LAG_MS, () => void this.reloadConversations());
        },
        onStored: (messages) => this.mergeIntoConversations(messages),
        onPushed: (message) => {
          const { peerId, serverId } = message;
          this.loads.queueLoadForKey(peerId, serverId ?? 0);
          if (!isOutgoing(message)) this.holders.get(peerId)?.checkIfLocked();
        },
      }),
    );
    this.loads = this.scope.own(new LoadQueue(this.intake.loadConversation, () => void this.reloadIfDue()));
    this.services = {
      database: this.database,
      requests: this.requests,
      sender: new MessageSender({
        database: this.database,
        requests: this.requests,
        pictures,
        session,
        telemetry,
        onSettled: (message) => this.settle(message),
      }),
      pictures,
      selfChatId: this.selfChatId,
      newestIds: this.newestIds,
      lifecycle,
      profiles,
      telemetry,
      serverTime,
      loadMissing: (peerId) => this.loads.loadOncePerKey(peerId),
      dropRemovedMessages: (peerId, newestId) => this.dropRemovedMessages(peerId, newestId),
      mergeIntoConversations: (messages) => this.mergeIntoConversations(messages),
      markRead: (peerId) => this.markRead(peerId),
      reportRead: (messageId, peerId) => this.reportRead(messageId, peerId),
      onLeft: (conversation) => this.releasedHolders.set(conversation.peerId, conversation),
    };
    this.scope.own(() => {
      for (const conversation of this.holders.values()) conversation.end();
    });

    this.failUnfinishedMessages(); // before anything new is sent
    this.database
      .loadUnsentContents(MessageBodyKind.picture)
      .then((contents) => pictures.removeAllBut(contents))
      .catch(() => {});
    // Also when the person returns: another window may have changed the stored chats.
    this.scope.own(lifecycle.state.subscribe(() => void this.reloadConversations()));
    this.scope.own(
      pushes.listen(
        pushKinds.chatMessage,
        (pushed) => this.intake.readPushed(decodeJsonMap(pushed[wire.message])),
        this.intake.takePushed,
      ),
    );
    this.scope.own(pushes.missed.listen(() => void this.syncAgain()));
    this.scope.own(connectivity.restored.listen(() => this.resume()));
    this.scope.own(
      effect(() => {
        if (this.selfChatId.value) untracked(() => this.resume());
      }),
    );
  }

  /**
   * Opens the conversation with a person, by their chat id. Call it once for each page, and release the result:
   * `useController(() => store.openConversation(peerId))`. Pages of the same conversation share it. The last
   * three closed ones keep their messages.
   */
  openConversation(peerId: string): ConversationHolder {
    const conversation = this.holders.get(peerId) ?? new ConversationHolder(peerId, this.services);
    this.holders.set(peerId, conversation);
    this.releasedHolders.delete(peerId);
    return conversation.enter();
  }

  /** The text that the person is writing to a peer. It outlives the page. */
  draftOf(peerId: string): ValueHolder<string> {
    const draft = this.drafts.get(peerId) ?? new ValueHolder('');
    this.drafts.set(peerId, draft);
    return draft;
  }

  /** The peer's profile, if known. Works offline. */
  findPeer(peerId: string): UserProfile | undefined {
    return this.options.profiles.findByAlias(peerId) ?? this.peers.value.get(peerId) ?? undefined;
  }

  /**
   * Synchronizes the list of conversations with the service. Resolves when the list is up to date; the messages
   * follow.
   */
  syncConversations(): Promise<void> {
    this.syncing ??= this.sync().finally(() => {
      this.syncing = undefined;
    });
    return this.syncing;
  }

  /** Deletes a conversation on the device and at the service. The peer keeps their copy. */
  async deleteConversation(peerId: string): Promise<void> {
    await this.requests.deleteConversationOnServer(peerId);
    this.deletedPeers.add(peerId);
    this.drafts.delete(peerId);
    this.services.sender.dropUnsent(peerId);
    // First store messages that are still arriving: the service may have deleted them already.
    await this.intake.storePushed();
    await this.loads.settled(peerId);
    await this.database.deleteConversation(peerId);
    this.holders.get(peerId)?.clear();
    await this.reloadConversations();
    this.loads.loadOncePerKey(peerId).catch(() => {}); // new messages since then
  }

  /** Adds a line about a gift that was given outside the conversation. */
  async addGiftNotice(peerId: string, gift: { id: number; name: string }, count: number): Promise<void> {
    const senderId = this.selfChatId.peek();
    if (senderId === null) throw new Error(texts.notReady);
    const content = {
      [contentWire.giftId]: gift.id,
      [contentWire.name]: gift.name,
      [contentWire.count]: count,
    };
    const stored = await this.database.storeChatMessages([
      composeChatMessage({
        senderId,
        peerId,
        kind: MessageBodyKind.notice,
        content: JSON.stringify(content),
        time: this.options.serverTime(),
        status: ChatMessageStatus.sent,
      }),
    ]);
    this.mergeIntoConversations(stored);
  }

  noticeTold(): void {
    this.noticeHolder.value = null;
  }

  release(): void {
    this.scope.release();
  }

  private async sync(): Promise<void> {
    if (this.selfChatId.peek() === null) throw new Error(texts.notReady);
    this.deletedPeers.clear();
    this.newestIds.listAsked();
    const answer = await this.requests.requestEntryList();
    await this.reloadIfDue();
    if (this.scope.released) return;
    const here = new Set(
      this.conversationsHolder.peek().flatMap((row) => (row.lastMessage ? row.peerId : [])),
    );
    const entries = correctReadPositions(answer, (peerId) => here.has(peerId)).filter(
      ({ peerId }) => !this.deletedPeers.has(peerId),
    );
    this.newestIds.takeList(entries);
    for (const { peerId, readUpTo } of entries) this.readPositions.set(peerId, readUpTo ?? 0);
    await this.database.saveConversationEntries(entries);
    this.askedPeers.clear();
    await this.reloadConversations();
    const cursors = await this.database.readConversationCursors();
    const shown = new Map(
      this.conversationsHolder.peek().map((row) => [row.peerId, row.lastMessage?.serverId ?? 0]),
    );
    for (const { peerId, lastServerId } of entries) {
      if (lastServerId === null) continue;
      const cursor = cursors.get(peerId) ?? 0;
      const newest = Math.max(cursor, shown.get(peerId) ?? 0); // a pushed message may be ahead of the cursor
      if (lastServerId < newest) {
        this.dropRemovedMessages(peerId, newest).catch(() => {}); // opening the conversation tries again
      }
      if (lastServerId === cursor) continue;
      if (lastServerId < cursor) await this.database.lowerConversationCursor(peerId, lastServerId);
      this.loads.queueLoadForKey(peerId, lastServerId);
    }
    const listed = new Set(answer.map(({ peerId }) => peerId));
    const unlisted = this.conversationsHolder
      .peek()
      .filter(({ peerId }) => !listed.has(peerId) && cursors.has(peerId));
    for (const { peerId } of unlisted.slice(0, MAX_UNLISTED_CHECKS)) {
      this.dropRemovedMessages(peerId, cursors.get(peerId)!).catch(() => {}); // the next sync tries again
    }
    this.reportReadPositions(entries).catch(() => {}); // the next sync tries again
  }

  /** Removes messages that the service no longer has, most likely because they were taken back. */
  private async dropRemovedMessages(peerId: string, newestId: number): Promise<void> {
    const ids = await this.requests.fetchRemovedMessageIds(peerId, newestId);
    const changed = await this.database.markMessagesRemoved(peerId, ids);
    // Also when nothing changed: another window may have marked them first.
    this.holders.get(peerId)?.drop(ids);
    if (changed) await this.reloadConversations();
  }

  private reportRead(messageId: number, peerId: string): void {
    this.unreported.delete(peerId);
    this.requests.requestWithIdAndCount(messageId, peerId).catch(() => this.unreported.add(peerId));
  }

  /**
   * The service may have missed what was read while the network was away. If it does not say how far a
   * conversation was read, only a failed report is repeated.
   */
  private async reportReadPositions(entries: readonly ConversationEntry[]): Promise<void> {
    const behind = entries.filter(({ peerId, lastServerId, readUpTo }) =>
      readUpTo === null ? this.unreported.has(peerId) : (lastServerId ?? 0) > readUpTo,
    );
    const positions = await this.database.loadReadPositions(behind.map(({ peerId }) => peerId));
    for (const { peerId, lastServerId, readUpTo } of behind) {
      const position = positions.get(peerId) ?? 0;
      if (position <= (readUpTo ?? 0) || position > (lastServerId ?? 0)) continue;
      this.reportRead(position, peerId);
    }
  }

  /** Marks a conversation as read. Reads the list again only if that changes it: it may be long. */
  private async markRead(peerId: string): Promise<void> {
    const changed = await this.database.markConversationRead(peerId);
    // Another window may have marked the messages first.
    const isShownUnread = this.conversationsHolder
      .peek()
      .some((row) => row.peerId === peerId && row.unreadCount > 0);
    if (changed || isShownUnread) void this.reloadConversations();
  }

  /** Syncs again after the running sync, whose answer may be outdated. */
  private async syncAgain(): Promise<void> {
    await this.syncing?.catch(() => {});
    await this.syncConversations().catch(() => {});
  }

  /** The stored chats are lost: loads everything again from the service. */
  private reloadEverything(): void {
    this.intake.startOver();
    for (const conversation of this.holders.values()) conversation.clear();
    void this.syncAgain();
    this.refreshOpenConversations();
  }

  /** The network is back, or the person's chat id is known. */
  private resume(): void {
    this.failUnfinishedMessages();
    this.syncConversations().catch(() => {});
    this.refreshOpenConversations();
  }

  /**
   * Marks interrupted messages as failed, also those whose failure could not be stored because the host was
   * away.
   */
  private failUnfinishedMessages(): void {
    const { keysUnderWay } = this.services.sender;
    this.database.failUnfinishedMessages(texts.interrupted, keysUnderWay).catch(() => {});
  }

  private refreshOpenConversations(): void {
    for (const [peerId, conversation] of this.holders) {
      if (!this.releasedHolders.has(peerId)) void conversation.refresh();
    }
  }

  private settle(message: ChatMessage): void {
    this.mergeIntoConversations([message]);
    // Perhaps only the answer was lost: then loading the conversation finds the message.
    if (message.status === ChatMessageStatus.failed) {
      this.loads.loadOncePerKey(message.peerId).catch(() => {});
    }
  }

  private mergeIntoConversations(messages: readonly ChatMessage[]): void {
    for (const conversation of this.holders.values()) conversation.merge(messages);
    void this.reloadConversations();
  }

  /** Reads the list from the database. Resolves when it includes everything stored before the call. */
  private reloadConversations(): Promise<void> {
    if (this.reloadDue) this.scope.drop(this.reloadDue);
    this.reloadDue = undefined;
    this.reloadAgain = true;
    this.reloading ??= this.readConversations();
    return this.reloading;
  }

  /** Resolves when the list includes the pages loaded before the call. */
  private async reloadIfDue(): Promise<void> {
    await (this.reloadDue ? this.reloadConversations() : this.reloading);
  }

  private async readConversations(): Promise<void> {
    try {
      while (this.reloadAgain) {
        this.reloadAgain = false;
        const rows = await this.database.loadConversationRows();
        if (!sameValue(rows, this.conversationsHolder.peek())) this.conversationsHolder.value = rows;
      }
      this.errorHolder.value = null;
    } catch (error) {
      this.errorHolder.value = error;
      return;
    } finally {
      this.reloading = undefined; // synchronously: later calls need another read
    }
    void this.loadPeers();
  }

  /** Loads and stores the names and pictures of the people in the list. */
  private async loadPeers(): Promise<void> {
    const unasked = this.conversationsHolder
      .peek()
      .flatMap(({ peerId }) => (this.askedPeers.has(peerId) ? [] : peerId));
    if (unasked.length === 0) return;
    for (const peerId of unasked) this.askedPeers.add(peerId);
    try {
      const found = await this.options.profiles.fetchUserProfilesByIds(unasked);
      await this.database.savePeers(found);
      await this.reloadConversations();
    } catch {
      for (const peerId of unasked) this.askedPeers.delete(peerId);
    }
  }
}
