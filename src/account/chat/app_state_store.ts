import { computed, effect, untracked } from '@preact/signals-core';
import { decodeJsonMap } from '#core/json.ts';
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
import type { ConversationRow } from '#data/chat/conversation.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import type { ChatId, UserId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Platform } from '#platform/platform.ts';
import { type PushedMessages, pushKinds } from '#realtime/pushed_messages.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import type { OpenDraft } from '../drafts.ts';
import type { ProfileCache } from '../people/profile_cache.ts';
import type { Session } from '../session/follow_session.ts';
import { ChatRequests } from './chat_requests.ts';
import type { ConversationHolder, ConversationServices } from './conversation_holder.ts';
import { ConversationList } from './conversation_list.ts';
import { ConversationSync } from './conversation_sync.ts';
import { LoadQueue } from './load_queue.ts';
import { MessageIntake } from './message_intake.ts';
import { MessageLocks, type WindowLocks } from './message_locks.ts';
import { MessageSender } from './message_sender.ts';
import { NewestIds } from './newest_ids.ts';
import { OpenConversations } from './open_conversations.ts';
import { ReadPositions } from './read_positions.ts';
import { texts } from './texts.ts';
import { UnsentPictures, type UploadPicture } from './unsent_pictures.ts';
import { chatRequests as wire } from './wire.ts';

interface AppStateStoreOptions {
  readonly userId: UserId;
  readonly session: Pick<Session, 'session'>;
  readonly account: Pick<AccountStateStore, 'accountRecord'>;
  readonly profiles: Pick<ProfileCache, 'findByAlias' | 'fetchUserProfilesByIds'>;
  readonly gateway: Gateway;
  readonly envelopeKeys: EnvelopeKeys;
  readonly pushes: PushedMessages;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
  readonly platform: Pick<Platform, 'database' | 'connectivity' | 'lifecycle' | 'files'>;
  readonly uploadPicture: UploadPicture;
  readonly windowLocks: WindowLocks;
  /** What the person is writing, by peer. */
  readonly drafts: OpenDraft<Map<ChatId, ValueHolder<string>>>;
  onGiftReceived(): void;
  /** Server time in milliseconds since the epoch. */
  serverTime(): number;
}

/**
 * The signed-in person's conversations: private chats, stored on the device and synchronized with the service.
 * Exists only while somebody is signed in: views get it with `useOptionalHolder(AppStateStore)`.
 */
export class AppStateStore {
  private readonly scope = new Scope();
  private readonly noticeHolder = new ValueHolder<string | null>(null);
  private readonly drafts: AppStateStoreOptions['drafts']['content'];
  private readonly open = new OpenConversations();
  private readonly list: ConversationList;
  private readonly intake: MessageIntake;
  private readonly loads: LoadQueue;
  private readonly sync: ConversationSync;
  private readonly services: ConversationServices;

  /** The person's own chat id, known after the first answer. */
  private readonly selfChatId = computed(() => {
    const { userId, account } = this.options;
    const record = account.accountRecord.value;
    return (record?.id === userId && record.aliasId) || null;
  });

  /** A notice for the person about the stored chats, until `noticeTold` is called. */
  readonly notice: ReadonlySignal<string | null> = this.noticeHolder;

  constructor(private readonly options: AppStateStoreOptions) {
    const { userId, gateway, envelopeKeys, session, profiles, telemetry, serverTime } = options;
    this.drafts = this.scope.own(options.drafts).content;
    const { lifecycle, files } = options.platform;
    const database = this.scope.own(
      new ChatDatabase(options.platform.database, userId, {
        tell: (text) => {
          this.noticeHolder.value = text;
        },
        onReplaced: () => this.reloadEverything(),
      }),
    );
    const requests = new ChatRequests(gateway, envelopeKeys, this.scope.signal);
    const pictures = new UnsentPictures(userId, files, options.uploadPicture, this.scope.signal);
    this.list = this.scope.own(new ConversationList(database, profiles));
    const shared = {
      database,
      requests,
      list: this.list,
      selfChatId: this.selfChatId,
      readPositions: new ReadPositions(database, requests),
      newestIds: new NewestIds(),
    };
    const onSettled = (message: ChatMessage) => this.settle(message);
    const onDeleted = ({ peerId }: ChatMessage) => void this.open.find(peerId)?.refresh();
    const sender = new MessageSender({
      ...shared,
      pictures,
      session,
      telemetry,
      serverTime,
      onSettled,
      onDeleted,
    });
    this.intake = this.scope.own(
      new MessageIntake({
        ...shared,
        sender,
        isConversationActive: (peerId) => this.open.find(peerId)?.active.peek() ?? false,
        onStored: (messages) => this.mergeIntoConversations(messages),
        onPushed: (message) => this.followPushed(message),
      }),
    );
    this.loads = this.scope.own(
      new LoadQueue(this.intake.loadConversation, () => void this.list.reloadIfDue()),
    );
    this.scope.own(this.open);
    this.sync = this.scope.own(new ConversationSync({ ...shared, open: this.open, loads: this.loads }));
    this.services = {
      ...shared,
      sender,
      locks: new MessageLocks(options.windowLocks),
      pictures,
      lifecycle,
      profiles,
      telemetry,
      serverTime,
      loadMissing: (peerId) => this.loads.loadOncePerKey(peerId),
      dropRemovedMessages: (peerId, newestId) => this.sync.dropRemovedMessages(peerId, newestId),
      mergeIntoConversations: (messages) => this.mergeIntoConversations(messages),
    };

    void this.failUnfinishedMessages();
    database
      .loadUnsentContents(MessageBodyKind.picture)
      .then((contents) => pictures.removeAllBut(contents))
      .catch(() => {});
    this.followEvents();
  }

  /** All conversations, latest first. Available offline. */
  get conversations(): ReadonlySignal<readonly ConversationRow[]> {
    return this.list.conversations;
  }

  /** The error of reading the stored chats, with a message for the person. */
  get error(): ReadonlySignal<unknown> {
    return this.list.error;
  }

  /** The number of unread messages in all conversations, for badges. */
  get unreadTotal(): ReadonlySignal<number> {
    return this.list.unreadTotal;
  }

  /**
   * Opens the conversation with a person, by their chat id. Call it once for each page, and release the result:
   * `useController(() => store.openConversation(peerId))`. Pages of the same conversation share it. The last
   * three closed ones keep their messages.
   */
  openConversation(peerId: ChatId): ConversationHolder {
    return this.open.enter(peerId, this.services);
  }

  /** The text that the person is writing to a peer. It outlives the page. */
  draftOf(peerId: ChatId): ValueHolder<string> {
    const draft = this.drafts.get(peerId) ?? new ValueHolder('');
    this.drafts.set(peerId, draft);
    return draft;
  }

  /** The peer's profile, if known. Works offline. */
  findPeer(peerId: ChatId): UserProfile | undefined {
    return this.list.findPeer(peerId);
  }

  /**
   * Synchronizes the list of conversations with the service. Resolves when the list is up to date; the messages
   * follow.
   */
  syncConversations(): Promise<void> {
    void this.list.reloadIfDue(); // somebody looks at it
    return this.sync.syncConversations();
  }

  /** Deletes a conversation on the device and at the service. The peer keeps their copy. */
  async deleteConversation(peerId: ChatId): Promise<void> {
    const { database, requests, sender, pictures, newestIds } = this.services;
    await requests.deleteConversationOnServer(peerId);
    this.drafts.delete(peerId);
    sender.dropUnsent(peerId);
    // First store messages that are still arriving: the service may have deleted them already.
    await this.intake.storePushed();
    await this.loads.settled(peerId);
    const unsent = await database.loadUnsettledMessages(peerId);
    await database.deleteConversation(peerId);
    for (const message of unsent) {
      if (message.status === ChatMessageStatus.failed) pictures.forget(message);
    }
    newestIds.forget(peerId);
    this.open.find(peerId)?.clear();
    await this.list.reloadConversations();
    this.loads.loadOncePerKey(peerId).catch(() => {}); // new messages since then
  }

  /** Adds a line about a gift that was given outside the conversation. */
  async addGiftNotice(peerId: ChatId, gift: { id: number; name: string }, count: number): Promise<void> {
    const { database, serverTime } = this.services;
    const senderId = this.selfChatId.peek();
    if (senderId === null) throw new Error(texts.notReady);
    const content = {
      [contentWire.giftId]: gift.id,
      [contentWire.name]: gift.name,
      [contentWire.count]: count,
    };
    const stored = await database.storeChatMessages([
      composeChatMessage({
        senderId,
        peerId,
        kind: MessageBodyKind.notice,
        content: JSON.stringify(content),
        time: serverTime(),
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

  private followEvents(): void {
    const { pushes, platform } = this.options;
    this.scope.own(
      platform.lifecycle.state.subscribe((state) => {
        // Another window may have changed the stored chats, and moved the cursor that all windows share.
        void this.list.reloadConversations();
        if (state !== 'resumed') return;
        void this.failUnfinishedMessages();
        this.open.refresh();
      }),
    );
    this.scope.own(
      pushes.listen(
        pushKinds.chatMessage,
        (pushed) => this.intake.readPushed(decodeJsonMap(pushed[wire.message])),
        this.intake.takePushed,
      ),
    );
    this.scope.own(pushes.missed.listen(() => void this.sync.syncAgain().then(() => this.open.refresh())));
    this.scope.own(platform.connectivity.restored.listen(() => this.resume()));
    this.scope.own(
      effect(() => {
        if (this.selfChatId.value) untracked(() => this.resume());
      }),
    );
  }

  /** The stored chats are lost: loads everything again from the service. */
  private reloadEverything(): void {
    this.intake.startOver();
    this.open.clear();
    void this.sync.syncAgain();
    this.open.refresh();
  }

  /** The network is back, or the person's chat id is known. */
  private resume(): void {
    void this.failUnfinishedMessages();
    this.syncConversations().catch(() => {});
    this.open.refresh();
  }

  /**
   * Marks interrupted messages as failed, also those whose failure could not be stored because the host was
   * away. Those that another window is sending are not interrupted.
   */
  private async failUnfinishedMessages(): Promise<void> {
    const { database, locks } = this.services;
    try {
      const failed = await database.failUnfinishedMessages(texts.interrupted, await locks.findKeys());
      if (failed) void this.list.reloadConversations();
    } catch {} // the next return to the application tries again
  }

  /** Earlier messages may be missing: loads them. */
  private followPushed(message: ChatMessage): void {
    const { peerId, serverId, kind } = message;
    this.loads.queueLoadForKey(peerId, serverId ?? 0);
    this.open.find(peerId)?.accessCheck.checkIfLocked(); // the message may be a gift from another window
    if (isOutgoing(message)) return;
    if (kind === MessageBodyKind.gift.code) this.options.onGiftReceived();
  }

  private settle(message: ChatMessage): void {
    this.mergeIntoConversations([message]);
    if (message.status !== ChatMessageStatus.failed) return;
    // Perhaps only the answer was lost: then loading the conversation finds the message.
    const conversation = this.open.find(message.peerId);
    if (conversation) conversation.refreshOnceAnswered();
    else this.loads.loadOncePerKey(message.peerId).catch(() => {});
  }

  private mergeIntoConversations(messages: readonly ChatMessage[]): void {
    this.open.merge(messages);
    this.list.reloadSoon();
  }
}
