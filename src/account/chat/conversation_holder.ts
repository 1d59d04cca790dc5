import { batch, computed, effect, untracked } from '@preact/signals-core';
import { maxWithOptional } from '#core/json.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ChatDatabase, MessageCursor, MessagePage } from '#data/chat/chat_database.ts';
import {
  type ChatMessage,
  ChatMessageStatus,
  composeChatMessage,
  withoutEarlyCopies,
} from '#data/chat/chat_message.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { mergeChatMessagesSorted } from '#data/chat/message_order.ts';
import type { ChatId } from '#data/ids.ts';
import type { Lifecycle } from '#platform/platform.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { ProfileCache } from '../people/profile_cache.ts';
import { type ChatAccess, ChatAccessCheck } from './chat_access.ts';
import type { ChatRequests } from './chat_requests.ts';
import type { ConversationList } from './conversation_list.ts';
import type { MessageLocks } from './message_locks.ts';
import type { MessageSender } from './message_sender.ts';
import type { NewestIds } from './newest_ids.ts';
import type { ReadPositions } from './read_positions.ts';
import { texts } from './texts.ts';
import type { ChatPicture, UnsentPictures } from './unsent_pictures.ts';

/** The loaded part of a conversation's messages. */
export interface MessageHistory {
  /** Oldest first. A changed message is a new object with the same `messageKey`. */
  readonly messages: readonly ChatMessage[];
  /** The first page is loading. */
  readonly loading: boolean;
  readonly loadingOlder: boolean;
  /** There are older messages. */
  readonly hasOlder: boolean;
  /** The error of the last load; loaded messages stay. */
  readonly error: unknown;
}

/** A message was neither sent nor added to the list: the input gets its text back. */
export class NothingSentError extends Error {
  override readonly name = 'NothingSentError';
}

/** The services that conversations share. */
export interface ConversationServices {
  readonly database: ChatDatabase;
  readonly requests: ChatRequests;
  readonly sender: MessageSender;
  readonly locks: MessageLocks;
  readonly pictures: Pick<UnsentPictures, 'keep' | 'forget'>;
  readonly selfChatId: ReadonlySignal<ChatId | null>;
  readonly list: Pick<ConversationList, 'markRead' | 'findPeer'>;
  readonly readPositions: Pick<ReadPositions, 'report'>;
  readonly newestIds: NewestIds;
  readonly lifecycle: Pick<Lifecycle, 'state'>;
  readonly profiles: Pick<ProfileCache, 'fetchUserProfilesByIds'>;
  readonly telemetry: Pick<Telemetry, 'reportEventIfEnabled'>;
  /** Server time in milliseconds since the epoch. */
  serverTime(): number;
  /** Loads messages that the device does not have. */
  loadMissing(peerId: ChatId): Promise<void>;
  /** Removes messages that the service no longer has, up to the id `newestId`. */
  dropRemovedMessages(peerId: ChatId, newestId: number): Promise<void>;
  /** Updates messages in all open conversations. */
  mergeIntoConversations(messages: readonly ChatMessage[]): void;
}

/** The local id of a message that is not stored yet. It comes after all others of the same second. */
const LAST = Number.MAX_SAFE_INTEGER;
const FORGET_TRIES = 10;

const NOTHING_YET: MessageHistory = {
  messages: [],
  loading: true,
  loadingOlder: false,
  hasOlder: true,
  error: null,
};

/**
 * One private conversation: its messages, sending, and whether the person may write. Shared by all pages that
 * show it.
 */
export class ConversationHolder {
  private readonly scope = new Scope();
  private readonly messages = new ValueHolder(NOTHING_YET);
  private readonly pagesInFront = new ValueHolder(0);
  private readonly pageLoads = new LatestOnly();
  /** Repeats a load of missing messages that has failed. */
  private readonly repeats = new LatestOnly();
  /**
   * Where the next page of older messages begins. It may differ from the oldest message in the list: a new one
   * can have a time long ago.
   */
  private olderFrom: MessageCursor | null = null;
  private pages = 0;

  readonly history: ReadonlySignal<MessageHistory> = computed(() => {
    const history = this.messages.value;
    const messages = withoutEarlyCopies(history.messages);
    return messages === history.messages ? history : { ...history, messages };
  });
  readonly accessCheck: ChatAccessCheck;
  /** The messages are on screen: new ones count as read. */
  readonly active = computed(
    () =>
      this.pagesInFront.value > 0 &&
      this.services.lifecycle.state.value === 'resumed' &&
      !this.messages.value.loading,
  );

  constructor(
    readonly peerId: ChatId,
    private readonly services: ConversationServices,
    /** Called when the last page of the conversation closes. */
    private readonly onLeft: (conversation: ConversationHolder) => void,
  ) {
    this.scope.own(this.messages);
    this.accessCheck = this.scope.own(new ChatAccessCheck(peerId, services));
    this.scope.own(this.pageLoads);
    this.scope.own(this.repeats);
    this.scope.own(
      effect(() => {
        if (this.active.value) untracked(() => this.markConversationRead().catch(() => {}));
      }),
    );
  }

  get access(): ReadonlySignal<ChatAccess> {
    return this.accessCheck.access;
  }

  /** Counts another page that shows the conversation. */
  enter(): this {
    this.pages++;
    return this;
  }

  /** Loads the stored messages, then the missing ones from the service. */
  start(): void {
    this.services.telemetry.reportEventIfEnabled('chatOpened');
    void this.refresh();
  }

  /** Call this once for each `openConversation`. */
  release(): void {
    this.pages--;
    if (this.pages !== 0) return;
    this.repeats.cancel();
    this.onLeft(this);
  }

  /**
   * The page is in front: new messages count as read until the returned function is called, except while the
   * application is hidden.
   */
  show(): () => void {
    this.pagesInFront.update((count) => count + 1);
    let shown = true;
    return () => {
      if (shown) this.pagesInFront.update((count) => count - 1);
      shown = false;
    };
  }

  /** Loads the stored messages, then missing ones from the service. Also called when the network is back. */
  async refresh(): Promise<void> {
    this.accessCheck.checkIfLocked();
    if (this.messages.peek().loading) await this.loadPage();
    if (this.scope.released) return;
    const known = this.storedMessages();
    try {
      await this.services.loadMissing(this.peerId);
      this.change({ error: null });
      this.repeats.cancel();
    } catch (error) {
      this.change({ error });
      if (this.pages > 0 && !this.scope.released) this.refreshOnceAnswered();
    }
    await this.followStorage(known).catch(() => {}); // the next refresh tries again
    // The service may have missed what was read while the network was away.
    if (this.active.peek()) this.markConversationRead().catch(() => {});
    this.syncRemovedMessages().catch(() => {}); // the next refresh tries again
  }

  /** The service can also have been away without the network: then nothing else tells that it is back. */
  refreshOnceAnswered(): void {
    const { signal } = this.repeats.begin();
    const load = () => this.services.loadMissing(this.peerId);
    const refresh = () => (signal.aborted ? undefined : this.refresh());
    retryLoad(load, { signal }).then(refresh, () => {}); // fails once the page has closed
  }

  async loadOlderMessages(): Promise<void> {
    const { loading, loadingOlder, hasOlder } = this.messages.peek();
    if (loading || loadingOlder || !hasOlder) return;
    this.change({ loadingOlder: true, error: null });
    await this.loadPage();
  }

  /**
   * Adds the text to the list as `sending` and sends it. Errors have a message for the person. The text stays
   * in the list as `failed` or `blocked`, unless the error is a `NothingSentError`.
   */
  async sendText(text: string): Promise<void> {
    const content = text.trim();
    if (content) await this.send(MessageBodyKind.text, content);
  }

  /** Adds the picture to the list, uploads and sends it. Fails like `sendText`. */
  async sendPicture(picture: ChatPicture): Promise<void> {
    await this.send(MessageBodyKind.picture, await this.services.pictures.keep(picture));
  }

  /**
   * Sends a `failed` message again. It arrives only once, even if the service already had it, or if another window
   * is sending it.
   */
  async resendFailedMessage(message: ChatMessage): Promise<void> {
    const { database, selfChatId, sender, locks, loadMissing, serverTime } = this.services;
    const isHere = (one: ChatMessage) => this.messages.peek().messages.includes(one);
    if (!isHere(message) || message.status !== ChatMessageStatus.failed) return;
    if (selfChatId.peek() === null) throw new Error(texts.notReady); // loading needs it
    const statusTime = new Date(serverTime());
    const sending = {
      ...message,
      time: Math.floor(statusTime.getTime() / 1000), // the peer sees it after all that was written meanwhile
      status: ChatMessageStatus.sending,
      statusNote: null,
      statusTime,
    };
    this.merge([sending]);
    await locks.hold(message, async () => {
      let stored: ChatMessage | null;
      try {
        await loadMissing(this.peerId);
        if (!isHere(sending)) return; // it had already arrived, or was deleted
        stored = await database.updateMessageDelivery(message, sending);
      } catch (error) {
        if (isHere(sending)) this.merge([message]);
        throw error;
      }
      if (stored?.serverId === null) await sender.sendStoredMessage(stored);
      else if (stored) this.merge([stored]);
    });
  }

  /** Adds or updates those of the messages that belong to this conversation. */
  merge(messages: readonly ChatMessage[]): void {
    const own = messages.filter(({ peerId }) => peerId === this.peerId);
    if (own.length === 0) return;
    this.change({ messages: mergeChatMessagesSorted(this.messages.peek().messages, own) });
  }

  /** Removes messages from the list, by their server ids. */
  drop(serverIds: readonly number[]): void {
    const removed = new Set<number | null>(serverIds);
    this.hide(({ serverId }) => removed.has(serverId));
  }

  /** Empties the list after the conversation was deleted. */
  clear(): void {
    this.pageLoads.cancel();
    this.messages.value = { ...NOTHING_YET, loading: false, hasOlder: false };
  }

  /** Releases the conversation for good; called by `OpenConversations`. */
  end(): void {
    this.scope.release();
  }

  private async send(kind: MessageBodyKind, content: string): Promise<void> {
    const { locks, sender } = this.services;
    const nothingSent = (cause: Error) => {
      throw new NothingSentError(cause.message, { cause });
    };
    const message = await this.compose(kind, content).catch(nothingSent);
    // Another window would take a stored message without a lock for an interrupted one.
    await locks.hold(message, async () => {
      await sender.sendStoredMessage(await this.store(message).catch(nothingSent));
    });
  }

  /** Composes a message if the person may write. It shows at once: storing takes long while the host is away. */
  private async compose(kind: MessageBodyKind, content: string): Promise<ChatMessage> {
    const { selfChatId, serverTime } = this.services;
    if (this.access.peek().availability !== 'allowed') {
      const { allowed, message } = await this.accessCheck.checkAvailability();
      if (!allowed) throw new Error(message || texts.mayNotWrite);
    }
    const senderId = selfChatId.peek();
    if (senderId === null || this.scope.released) throw new Error(texts.notReady);
    const message = composeChatMessage({ senderId, peerId: this.peerId, kind, content, time: serverTime() });
    this.merge([{ ...message, localId: LAST }]);
    return message;
  }

  private async store(message: ChatMessage): Promise<ChatMessage> {
    const { database, mergeIntoConversations } = this.services;
    try {
      const stored = await database.storeChatMessages([message]);
      mergeIntoConversations(stored);
      return stored[0]!;
    } catch (error) {
      const hide = () => this.hide(({ messageKey }) => messageKey === message.messageKey);
      hide();
      // The host may have stored the message before it went away, but the input has its text back.
      const forget = () => database.deleteUnsentMessage(message).then(hide);
      retryLoad(forget, { signal: this.scope.signal, tries: FORGET_TRIES }).catch(() => {});
      throw error;
    }
  }

  /** Loads the newest stored messages, then with each call those before. */
  private async loadPage(): Promise<void> {
    const turn = this.pageLoads.begin();
    try {
      const page = await this.readPage(this.olderFrom);
      if (!turn.current) return;
      this.olderFrom = page.nextCursor;
      batch(() => {
        this.merge(page.messages);
        this.change({ hasOlder: page.nextCursor !== null, loading: false, loadingOlder: false });
      });
    } catch (error) {
      if (turn.current) this.change({ error, loading: false, loadingOlder: false });
    }
  }

  /**
   * Takes over what other windows have changed: `loadMissing` only brings later messages. Goes back to the first page
   * with a message of `known`, so that nothing is missing in between. Those that are no longer stored have been
   * deleted with the conversation.
   */
  private async followStorage(known: readonly ChatMessage[]): Promise<void> {
    const missing = new Map(known.map((message) => [message.messageKey, message]));
    let cursor: MessageCursor | null = null;
    do {
      const page = await this.readPage(cursor);
      if (this.scope.released) return;
      const shown = new Map(this.messages.peek().messages.map((message) => [message.messageKey, message]));
      this.merge(page.messages.filter((stored) => this.isNews(stored, shown.get(stored.messageKey))));
      for (const { messageKey } of page.messages) missing.delete(messageKey);
      cursor = page.nextCursor;
    } while (cursor && known.length > 0 && missing.size === known.length);
    const readFrom = cursor;
    const isRead = ({ time }: ChatMessage) => !readFrom || time > readFrom.time;
    const deleted = new Set([...missing.values()].filter(isRead));
    this.hide((message) => deleted.has(message));
  }

  private async readPage(cursor: MessageCursor | null): Promise<MessagePage> {
    const page = await this.services.database.loadMessagePage(this.peerId, cursor);
    const sending = page.messages.filter(({ status }) => status === ChatMessageStatus.sending);
    for (const message of sending) this.awaitOtherWindow(message).catch(() => {}); // the next refresh tries again
    return page;
  }

  /** Shows how a message has ended that another window was sending. It has failed if that window has closed. */
  private async awaitOtherWindow(message: ChatMessage): Promise<void> {
    const { database, locks } = this.services;
    if (locks.has(message)) return;
    await locks.hold(message, async () => {
      const underWay = (await locks.findKeys()).filter((key) => key !== message.messageKey);
      await database.failUnfinishedMessages(texts.interrupted, underWay);
    });
    if (this.scope.released) return;
    await this.followStorage(this.storedMessages());
    const ended = this.storedMessages().find(({ messageKey }) => messageKey === message.messageKey);
    if (ended?.status === ChatMessageStatus.failed) this.refreshOnceAnswered(); // perhaps only the answer was lost
  }

  private storedMessages(): readonly ChatMessage[] {
    return this.messages.peek().messages.filter(({ localId }) => localId !== LAST);
  }

  /** Whether another window has added the stored message, has sent it or failed to, or knows its time. */
  private isNews(stored: ChatMessage, shown: ChatMessage | undefined): boolean {
    if (!shown) return true;
    if (this.services.locks.has(shown)) return false;
    if (stored.serverId !== null) return shown.serverId !== stored.serverId || shown.time !== stored.time;
    const { sending } = ChatMessageStatus;
    return shown.status === sending && stored.status !== sending;
  }

  private hide(isHidden: (message: ChatMessage) => boolean): void {
    const { messages } = this.messages.peek();
    const left = messages.filter((message) => !isHidden(message));
    if (left.length < messages.length) this.change({ messages: left });
  }

  private change(changes: Partial<MessageHistory>): void {
    this.messages.update((history) => ({ ...history, ...changes }));
  }

  private async markConversationRead(): Promise<void> {
    const { newestIds, list, readPositions } = this.services;
    await list.markRead(this.peerId);
    const latest = this.latestServerId(newestIds.of(this.peerId));
    if (latest !== null) readPositions.report(latest, this.peerId);
  }

  private async syncRemovedMessages(): Promise<void> {
    const latest = this.latestServerId();
    if (latest !== null) await this.services.dropRemovedMessages(this.peerId, latest);
  }

  private latestServerId(limit = Number.POSITIVE_INFINITY): number | null {
    const { messages } = this.messages.peek();
    return messages.reduce<number | null>(
      (latest, { serverId }) =>
        serverId === null || serverId > limit ? latest : maxWithOptional(latest, serverId),
      null,
    );
  }
}
