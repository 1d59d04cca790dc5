import { computed, effect, untracked } from '@preact/signals-core';
import { decodeJsonMap } from '#core/json.ts';
import { LruMap } from '#core/lru_map.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { EnvelopeKeys } from '#data/app_config.ts';
import { ChatDatabase } from '#data/chat/chat_database.ts';
import { type ChatMessage, ChatMessageStatus, composeChatMessage } from '#data/chat/chat_message.ts';
import type { ConversationEntry, ConversationRow } from '#data/chat/conversation.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import type { UserProfile } from '#data/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Platform } from '#platform/platform.ts';
import { type PushedMessages, pushKinds } from '#realtime/pushed_messages.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import type { Session } from '../follow_session.ts';
import type { ProfileCache } from '../profile_cache.ts';
import { ChatRequests } from './chat_requests.ts';
import { ConversationHolder, type ConversationServices } from './conversation_holder.ts';
import { LoadQueue } from './load_queue.ts';
import { MessageIntake } from './message_intake.ts';
import { MessageSender } from './message_sender.ts';
import { correctReadPositions, NewestIds } from './newest_ids.ts';
import { texts } from './texts.ts';
import { UnsentPictures, type UploadPicture } from './unsent_pictures.ts';
import { chatRequests as wire } from './wire.ts';

/** Conversations that keep their messages after their page has gone. */
const KEPT_CONVERSATIONS = 3;
/**
 * The service does not list a conversation without messages: all that were in it may have been taken back. Of so
 * many, the latest, it is asked.
 */
const MOST_UNLISTED = 10;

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
  /** Milliseconds since 1970 by the service's clock. */
  serverTime(): number;
}

/**
 * The private chats of the signed-in person, kept on the device and in step with the service. There is one
 * for as long as somebody is signed in: views take it with `useOptionalHolder(AppStateStore)`.
 */
export class AppStateStore {
  private readonly scope = new Scope();
  private readonly rows = new ValueHolder<readonly ConversationRow[]>([]);
  private readonly failure = new ValueHolder<unknown>(null);
  private readonly trouble = new ValueHolder<string | null>(null);
  /** By which the service knows the person; the first answer after the start tells it. */
  private readonly selfChatId: ReadonlySignal<string | null>;
  /** Per peer up to which message the conversation was read, on whatever device. */
  private readonly readPositions = new Map<string, number>();
  private readonly newestIds = new NewestIds();
  /** Whose profiles were asked for since the last sync. */
  private readonly askedPeers = new Set<string>();
  /** Whose conversations were deleted since the last sync began: its answer may still tell of them. */
  private readonly deletedPeers = new Set<string>();
  private readonly database: ChatDatabase;
  private readonly requests: ChatRequests;
  private readonly intake: MessageIntake;
  private readonly loads: LoadQueue;
  private readonly services: ConversationServices;
  /** By peer: those that are open, and those that were left last. */
  private readonly holders = new Map<string, ConversationHolder>();
  private readonly releasedHolders = new LruMap<string, ConversationHolder>(
    KEPT_CONVERSATIONS,
    (peerId, left) => {
      this.holders.delete(peerId);
      left.end();
    },
  );
  private syncing: Promise<void> | undefined;
  private reloading: Promise<void> | undefined;
  private reloadAgain = false;

  private readonly peers = computed(() => new Map(this.rows.value.map(({ peerId, peer }) => [peerId, peer])));

  /** The latest first. It is there without a network too. */
  readonly conversations: ReadonlySignal<readonly ConversationRow[]> = this.rows;

  /** Why the device's own chats cannot be read: an error with a message for the person. */
  readonly error: ReadonlySignal<unknown> = this.failure;

  /** What the person should know of the device's own chats, until `noticeTold` is called. */
  readonly notice: ReadonlySignal<string | null> = this.trouble;

  /** Over all conversations, for badges. */
  readonly unreadTotal = computed(() =>
    this.rows.value.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
  );

  constructor(private readonly options: AppStateStoreOptions) {
    const { userId, session, account, gateway, envelopeKeys, pushes, platform } = options;
    const { profiles, telemetry, serverTime } = options;
    const { connectivity, database, lifecycle, files } = platform;
    this.scope.own(this.rows);
    this.database = this.scope.own(
      new ChatDatabase(database, userId, {
        tell: (text) => {
          this.trouble.value = text;
        },
        onReplaced: () => this.beginAnew(),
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
        isConversationActive: (peerId) => this.holders.get(peerId)?.active.peek() ?? false,
        onStored: (messages) => this.mergeIntoConversations(messages),
        onPushed: (peerId, messageId) => this.loads.queueLoadForKey(peerId, messageId),
      }),
    );
    this.loads = this.scope.own(new LoadQueue(this.intake.loadConversation));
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
      mergeIntoConversations: (messages) => this.mergeIntoConversations(messages),
      reloadConversations: () => this.reloadConversations(),
      onLeft: (conversation) => this.releasedHolders.set(conversation.peerId, conversation),
    };
    this.scope.own(() => {
      for (const conversation of this.holders.values()) conversation.end();
    });

    this.failUnfinishedMessages(); // first of all, before anything new is sent
    this.database
      .loadUnsentContents(MessageBodyKind.picture)
      .then((contents) => pictures.removeAllBut(contents))
      .catch(() => {});
    void this.reloadConversations();
    this.scope.own(
      pushes.listen(
        pushKinds.chatMessage,
        (pushed) => this.intake.readPushed(decodeJsonMap(pushed[wire.message])),
        this.intake.takePushed,
      ),
    );
    this.scope.own(pushes.missed.listen(() => void this.syncOnceMore()));
    this.scope.own(connectivity.restored.listen(() => this.comeBack()));
    this.scope.own(
      effect(() => {
        if (this.selfChatId.value) untracked(() => this.comeBack());
      }),
    );
  }

  /**
   * The conversation with a person, by their chat id, for one page:
   *
   *     const conversation = useController(() => store.openConversation(peerId));
   *
   * Pages of the same conversation share it. The three that were left last keep their messages.
   */
  openConversation(peerId: string): ConversationHolder {
    const conversation = this.holders.get(peerId) ?? new ConversationHolder(peerId, this.services);
    this.holders.set(peerId, conversation);
    this.releasedHolders.delete(peerId);
    return conversation.enter();
  }

  /** Who the other is, as far as it is known: without a network too. */
  findPeer(peerId: string): UserProfile | undefined {
    return this.options.profiles.findByAlias(peerId) ?? this.peers.value.get(peerId) ?? undefined;
  }

  /**
   * Asks the service what is new, as at the start: for a pull at the list. It is done when the list is up
   * to date; the messages follow.
   */
  syncConversations(): Promise<void> {
    this.syncing ??= this.sync().finally(() => {
      this.syncing = undefined;
    });
    return this.syncing;
  }

  /** Here and at the service; the peer keeps theirs. */
  async deleteConversation(peerId: string): Promise<void> {
    await this.requests.deleteConversationOnServer(peerId);
    this.deletedPeers.add(peerId);
    this.services.sender.dropUnsent(peerId);
    // What is on its way here may be deleted there by now.
    await this.intake.storePushed();
    await this.loads.settled(peerId);
    await this.database.deleteConversation(peerId);
    this.holders.get(peerId)?.clear();
    await this.reloadConversations();
    this.loads.loadOncePerKey(peerId).catch(() => {}); // what came in the meantime
  }

  /** A line in the conversation with someone who was given a gift elsewhere. */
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
    this.trouble.value = null;
  }

  release(): void {
    this.scope.release();
  }

  private async sync(): Promise<void> {
    if (this.selfChatId.peek() === null) throw new Error(texts.notReady);
    this.deletedPeers.clear();
    this.newestIds.listAsked();
    const answer = await this.requests.requestEntryList();
    await this.reloading;
    if (this.scope.released) return;
    const here = new Set(this.rows.peek().flatMap((row) => (row.lastMessage ? row.peerId : [])));
    const entries = correctReadPositions(answer, (peerId) => here.has(peerId)).filter(
      ({ peerId }) => !this.deletedPeers.has(peerId),
    );
    this.newestIds.takeList(entries);
    for (const { peerId, readUpTo } of entries) this.readPositions.set(peerId, readUpTo ?? 0);
    await this.database.saveConversationEntries(entries);
    this.askedPeers.clear();
    await this.reloadConversations();
    const cursors = await this.database.readConversationCursors();
    const shown = new Map(this.rows.peek().map((row) => [row.peerId, row.lastMessage?.serverId ?? 0]));
    for (const { peerId, lastServerId } of entries) {
      if (lastServerId === null) continue;
      const cursor = cursors.get(peerId) ?? 0;
      const newest = Math.max(cursor, shown.get(peerId) ?? 0); // a pushed message may be ahead of the cursor
      if (lastServerId < newest) {
        this.takeOutRemoved(peerId, newest).catch(() => {}); // the conversation asks too when it is opened
      }
      if (lastServerId === cursor) continue;
      if (lastServerId < cursor) await this.database.lowerConversationCursor(peerId, lastServerId);
      this.loads.queueLoadForKey(peerId, lastServerId);
    }
    const listed = new Set(answer.map(({ peerId }) => peerId));
    const unlisted = this.rows.peek().filter(({ peerId }) => !listed.has(peerId) && cursors.has(peerId));
    for (const { peerId } of unlisted.slice(0, MOST_UNLISTED)) {
      this.takeOutRemoved(peerId, cursors.get(peerId)!).catch(() => {}); // the next sync asks again
    }
    this.tellWhatWasRead(entries).catch(() => {}); // the next sync tells it
  }

  /** The service no longer has the latest message, most likely because it was taken back. */
  private async takeOutRemoved(peerId: string, newestId: number): Promise<void> {
    const ids = await this.requests.fetchRemovedMessageIds(peerId, newestId);
    if (await this.database.markMessagesRemoved(peerId, ids)) await this.reloadConversations();
  }

  /** The service may not have heard of it while the network was away. */
  private async tellWhatWasRead(entries: readonly ConversationEntry[]): Promise<void> {
    const behind = entries.filter(({ lastServerId, readUpTo }) => (lastServerId ?? 0) > (readUpTo ?? 0));
    const positions = await this.database.loadReadPositions(behind.map(({ peerId }) => peerId));
    for (const { peerId, lastServerId, readUpTo } of behind) {
      const position = positions.get(peerId) ?? 0;
      if (position <= (readUpTo ?? 0) || position > lastServerId!) continue;
      this.requests.requestWithIdAndCount(position, peerId).catch(() => {});
    }
  }

  /** What the running sync was told may be out of date already. */
  private async syncOnceMore(): Promise<void> {
    await this.syncing?.catch(() => {});
    await this.syncConversations().catch(() => {});
  }

  /** Nothing is left on the device: the service has the messages. */
  private beginAnew(): void {
    for (const conversation of this.holders.values()) conversation.clear();
    void this.syncOnceMore();
    this.refreshOpenConversations();
  }

  /** The network is back, or the service has told who the person is. */
  private comeBack(): void {
    this.failUnfinishedMessages();
    this.syncConversations().catch(() => {});
    this.refreshOpenConversations();
  }

  /** Also those whose failure could not be kept, because the host was away. */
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
    // Perhaps only the answer was lost: then the message is among those that the service brings.
    if (message.status === ChatMessageStatus.failed) {
      this.loads.loadOncePerKey(message.peerId).catch(() => {});
    }
  }

  private mergeIntoConversations(messages: readonly ChatMessage[]): void {
    for (const conversation of this.holders.values()) conversation.merge(messages);
    void this.reloadConversations();
  }

  /** Done when the list shows what is stored by now, whoever else asks meanwhile. */
  private reloadConversations(): Promise<void> {
    this.reloadAgain = true;
    this.reloading ??= this.readConversations();
    return this.reloading;
  }

  private async readConversations(): Promise<void> {
    try {
      while (this.reloadAgain) {
        this.reloadAgain = false;
        const rows = await this.database.loadConversationRows();
        if (!sameValue(rows, this.rows.peek())) this.rows.value = rows;
      }
      this.failure.value = null;
    } catch (error) {
      this.failure.value = error;
      return;
    } finally {
      this.reloading = undefined; // at once: who asks from now on needs another reading
    }
    void this.loadPeers();
  }

  /** Keeps the names and pictures of the people in the list. */
  private async loadPeers(): Promise<void> {
    const unasked = this.rows.peek().flatMap(({ peerId }) => (this.askedPeers.has(peerId) ? [] : peerId));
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
