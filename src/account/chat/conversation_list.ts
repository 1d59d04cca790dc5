import { computed } from '@preact/signals-core';
import { type Age, ageFromNow, neverYet } from '#core/age.ts';
import { sameValue } from '#core/same_value.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ChatDatabase } from '#data/chat/chat_database.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { ChatId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { ProfileCache } from '../people/profile_cache.ts';

/** How long the list may lag behind stored messages. Reading it takes time, and a first sync loads hundreds. */
const LIST_LAG_MS = 300;
/** Names and pictures older than this are requested again, also those in the cache. */
const PEERS_FRESH_MS = 5 * 60_000;
/** After a failure, names and pictures are requested again this much later. */
const PEERS_RETRY_MS = 10_000;

/** The list of conversations as last read from the database, with the people in it. */
export class ConversationList {
  private readonly scope = new Scope();
  private readonly conversationsHolder = new ValueHolder<readonly ConversationRow[]>([]);
  private readonly errorHolder = new ValueHolder<unknown>(null);
  /** People in the list whose profiles were requested. */
  private askedPeers = new Set<ChatId>();
  private peersAge: Age = neverYet;
  private peersRetry: (() => void) | undefined;
  private reloading: Promise<void> | undefined;
  private reloadAgain = false;
  /** Cancels the read of the list that follows stored messages. */
  private reloadDue: (() => void) | undefined;

  private readonly peers = computed(
    () => new Map(this.conversationsHolder.value.map(({ peerId, peer }) => [peerId, peer])),
  );

  /** Latest first. */
  readonly conversations: ReadonlySignal<readonly ConversationRow[]> = this.conversationsHolder;

  /** The error of the last read, with a message for the person. */
  readonly error: ReadonlySignal<unknown> = this.errorHolder;

  readonly unreadTotal = computed(() =>
    this.conversationsHolder.value.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
  );

  constructor(
    private readonly database: Pick<
      ChatDatabase,
      'loadConversationRows' | 'markConversationRead' | 'savePeers'
    >,
    private readonly profiles: Pick<ProfileCache, 'findByAlias' | 'fetchUserProfilesByIds'>,
  ) {
    this.scope.own(this.conversationsHolder);
  }

  /** The peer's profile, if known. Works offline. */
  findPeer(peerId: ChatId): UserProfile | undefined {
    return this.profiles.findByAlias(peerId) ?? this.peers.value.get(peerId) ?? undefined;
  }

  /** Reads the list from the database. Resolves when it includes everything stored before the call. */
  reloadConversations(): Promise<void> {
    if (this.reloadDue) this.scope.drop(this.reloadDue);
    this.reloadDue = undefined;
    this.reloadAgain = true;
    this.reloading ??= this.readConversations();
    return this.reloading;
  }

  /** Reads the list a little later, once for all messages stored until then. */
  reloadSoon(): void {
    this.reloadDue ??= this.scope.after(LIST_LAG_MS, () => void this.reloadConversations());
  }

  /** Resolves when the list includes the messages stored before the call. */
  async reloadIfDue(): Promise<void> {
    await (this.reloadDue ? this.reloadConversations() : this.reloading);
  }

  /** Marks a conversation as read. Reads the list again only if that changes it: it may be long. */
  async markRead(peerId: ChatId): Promise<void> {
    const changed = await this.database.markConversationRead(peerId);
    // Another window may have marked the messages first.
    const isShownUnread = this.conversationsHolder
      .peek()
      .some((row) => row.peerId === peerId && row.unreadCount > 0);
    if (changed || isShownUnread) void this.reloadConversations();
  }

  /** The next read requests the profiles of all peers again, unless they are fresh. */
  askForPeersAgain(): void {
    if (this.peersAge() >= PEERS_FRESH_MS) this.askedPeers.clear();
  }

  release(): void {
    this.scope.release();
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
    const rows = this.conversationsHolder.peek();
    const unasked = rows.flatMap(({ peerId }) => (this.askedPeers.has(peerId) ? [] : peerId));
    // Forgets those who have left the list: their stored profiles are gone too.
    this.askedPeers = new Set(rows.map(({ peerId }) => peerId));
    if (unasked.length === 0) return;
    try {
      const anew = this.peersAge() >= PEERS_FRESH_MS;
      const found = await this.profiles.fetchUserProfilesByIds(unasked, { anew });
      if (anew && unasked.length === rows.length) this.peersAge = ageFromNow();
      await this.database.savePeers(found);
      await this.reloadConversations();
    } catch {
      for (const peerId of unasked) this.askedPeers.delete(peerId);
      this.peersRetry ??= this.scope.after(PEERS_RETRY_MS, () => {
        this.peersRetry = undefined;
        void this.loadPeers();
      });
    }
  }
}
