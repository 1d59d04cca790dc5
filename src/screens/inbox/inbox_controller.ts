import { computed } from '@preact/signals-core';
import type { AccountStateStore } from '#account/account_state_store.ts';
import type { AppStateStore } from '#account/chat/app_state_store.ts';
import type { InboxStore } from '#account/lists/inbox_store.ts';
import { END_OF_LIST, LoadOutcome, type PagedItems } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { ChatId } from '#data/ids.ts';
import type { ListSource } from '#ui_kit/lists/list_ends.ts';

export interface InboxControllerOptions {
  readonly account: Pick<AccountStateStore, 'accountRecord' | 'refreshCurrentUser'>;
  readonly inbox: Pick<InboxStore, 'refresh' | 'refreshIfStale'>;
  /** Null while nobody is signed in. */
  readonly chats:
    | Pick<AppStateStore, 'conversations' | 'error' | 'syncConversations' | 'deleteConversation'>
    | undefined;
  /** Opens a conversation; resolves when its page has closed. */
  readonly open: (peerId: ChatId) => Promise<unknown>;
}

/** The browser reports a tap shortly after the finger has lifted. */
const TAP_MS = 60;

/** The list of conversations in the inbox: order, refresh, opening and deleting. */
export class InboxController implements ListSource<ConversationRow> {
  private readonly scope = new Scope();
  private readonly firstLoad = new ValueHolder<Pick<PagedItems<never>, 'loaded' | 'error'>>({
    loaded: false,
  });
  private readonly touched = new ValueHolder(false);
  private readonly revealedPeerHolder = new ValueHolder<ChatId | null>(null);
  private readonly openPeerHolder = new ValueHolder<ChatId | null>(null);
  private lastShown: readonly ConversationRow[] = [];
  private untouch = () => {};
  private aimedAt: ChatId | undefined;

  /** Frozen while a finger is on the list, so that rows do not move under it. */
  readonly conversations = computed(() => {
    if (!this.touched.value) this.lastShown = this.options.chats?.conversations.value ?? [];
    return this.lastShown;
  });

  /** Error of reading the chats stored on the device; null when they are readable. */
  readonly unreadable = computed(() => this.options.chats?.error.value ?? null);

  readonly state = computed<PagedItems<ConversationRow>>(() => {
    const items = this.conversations.value;
    if (this.unreadable.value !== null) return { items, next: END_OF_LIST, loaded: true }; // loading would not help
    const { loaded, error } = this.firstLoad.value;
    return { items, next: END_OF_LIST, loaded: loaded || items.length > 0, error };
  });

  /** The row whose action is revealed. */
  readonly revealedPeer: ReadonlySignal<ChatId | null> = this.revealedPeerHolder;
  /** The conversation that is opening or open. */
  readonly openPeer: ReadonlySignal<ChatId | null> = this.openPeerHolder;

  constructor(private readonly options: InboxControllerOptions) {
    for (const holder of [this.firstLoad, this.touched, this.revealedPeerHolder, this.openPeerHolder])
      this.scope.own(holder);
  }

  /** On failure the loaded conversations stay. */
  readonly refresh = async (): Promise<LoadOutcome> => {
    const { account, inbox, chats } = this.options;
    const syncChats = async () => {
      // The service finds chats by the chat id in the account record.
      if (!account.accountRecord.peek()) await account.refreshCurrentUser();
      await chats?.syncConversations();
    };
    this.firstLoad.update(({ loaded }) => ({ loaded }));
    try {
      await Promise.all([inbox.refresh(), syncChats()]);
      this.firstLoad.value = { loaded: true };
      return LoadOutcome.success;
    } catch (error) {
      this.firstLoad.update(({ loaded }) => ({ loaded, error }));
      return LoadOutcome.failure;
    }
  };

  /** Tries again after a failure. */
  refreshIfStale(): void {
    const { inbox, chats } = this.options;
    if (this.firstLoad.peek().error !== undefined) {
      void this.refresh();
      return;
    }
    void inbox.refreshIfStale();
    chats?.syncConversations().catch(() => {}); // nothing announces a message that was taken back
  }

  /**
   * Call when a finger touches the list. `aimedAt` is the conversation that has just been there, if another one may have
   * taken its place: a tap is meant for that one.
   */
  touch(aimedAt?: ChatId): void {
    this.aimedAt = aimedAt;
    this.scope.drop(this.untouch);
    this.touched.value = true;
  }

  /** Call when the finger has lifted, or has begun to scroll. */
  letGo({ scrolls = false } = {}): void {
    if (scrolls) this.aimedAt = undefined;
    this.scope.drop(this.untouch);
    this.untouch = this.scope.after(TAP_MS, () => {
      this.touched.value = false;
    });
  }

  /** Reveals the action of one row and hides that of any other; null hides it. */
  reveal(peerId: ChatId | null): void {
    this.revealedPeerHolder.value = peerId;
  }

  /** Opens the pressed conversation, or the one aimed at. Ignores further taps while it opens. */
  async openConversation(pressed: ChatId): Promise<void> {
    const peerId = this.aimedAt ?? pressed;
    this.aimedAt = undefined;
    if (this.openPeerHolder.peek() !== null) return;
    this.reveal(null);
    this.openPeerHolder.value = peerId;
    try {
      await this.options.open(peerId);
    } finally {
      this.openPeerHolder.value = null;
    }
  }

  async deleteConversation(peerId: ChatId): Promise<void> {
    await this.options.chats?.deleteConversation(peerId);
    this.firstLoad.value = { loaded: true }; // the service answers, so an empty list is really empty
    this.reveal(null);
  }

  release(): void {
    this.scope.release();
  }
}
