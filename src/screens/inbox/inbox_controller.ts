import { computed } from '@preact/signals-core';
import type { AccountStateStore } from '#account/account_state_store.ts';
import type { AppStateStore } from '#account/chat/app_state_store.ts';
import type { InboxStore } from '#account/inbox_store.ts';
import type { Events } from '#core/emitter.ts';
import { END_OF_LIST, LoadOutcome, type PagedItems } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ConversationRow } from '#data/chat/conversation.ts';
import type { ListSource } from '#ui_kit/list_ends.ts';

export interface InboxControllerOptions {
  readonly account: Pick<AccountStateStore, 'accountRecord' | 'refreshCurrentUser'>;
  readonly inbox: Pick<InboxStore, 'refreshInboxEntries'>;
  /** None while nobody is signed in. */
  readonly chats:
    | Pick<AppStateStore, 'conversations' | 'error' | 'syncConversations' | 'deleteConversation'>
    | undefined;
  /** The network is back. */
  readonly restored: Events;
  /** Opens a conversation; done when its page has closed. */
  readonly open: (peerId: string) => Promise<unknown>;
  /** Told why the person's refresh failed. */
  readonly onFailure: (error: unknown) => void;
}

/** A finger lets go a moment before the browser decides what was tapped. */
const TAP_MS = 60;

/** The conversations as the list shows them, and what the person does with them. */
export class InboxController implements ListSource<ConversationRow> {
  private readonly scope = new Scope();
  private readonly firstLoad = new ValueHolder<Pick<PagedItems<never>, 'loaded' | 'error'>>({
    loaded: false,
  });
  private readonly touched = new ValueHolder(false);
  private readonly revealed = new ValueHolder<string | null>(null);
  private readonly openedPeer = new ValueHolder<string | null>(null);
  private lastShown: readonly ConversationRow[] = [];
  private untouch = () => {};

  /** Nothing changes its place below a finger. */
  readonly conversations = computed(() => {
    if (!this.touched.value) this.lastShown = this.options.chats?.conversations.value ?? [];
    return this.lastShown;
  });

  /** Why the device's own chats cannot be read, null when they can. */
  readonly unreadable = computed(() => this.options.chats?.error.value ?? null);

  readonly state = computed<PagedItems<ConversationRow>>(() => {
    const items = this.conversations.value;
    if (this.unreadable.value !== null) return { items, next: END_OF_LIST, loaded: true }; // loading is no help
    const { loaded, error } = this.firstLoad.value;
    return { items, next: END_OF_LIST, loaded: loaded || items.length > 0, error };
  });

  /** The row whose action is in sight. */
  readonly revealedPeer: ReadonlySignal<string | null> = this.revealed;
  /** The conversation that is being opened, or lies over the list. */
  readonly openPeer: ReadonlySignal<string | null> = this.openedPeer;

  constructor(private readonly options: InboxControllerOptions) {
    for (const holder of [this.firstLoad, this.touched, this.revealed, this.openedPeer])
      this.scope.own(holder);
    const loadIfMissing = () => void (this.firstLoad.peek().loaded || this.load());
    this.scope.own(options.restored.listen(loadIfMissing));
  }

  start(): void {
    void this.load();
  }

  /** For a pull at the list. */
  readonly refresh = async (): Promise<LoadOutcome> => {
    const error = await this.load();
    if (this.scope.released) return LoadOutcome.nothing;
    if (error === undefined) return LoadOutcome.success;
    this.options.onFailure(error);
    return LoadOutcome.failure;
  };

  /** A finger is on the list. */
  touch(): void {
    this.scope.drop(this.untouch);
    this.touched.value = true;
  }

  letGo(): void {
    this.scope.drop(this.untouch);
    this.untouch = this.scope.after(TAP_MS, () => {
      this.touched.value = false;
    });
  }

  /** Shows the action of one row, which hides that of any other; null hides it. */
  reveal(peerId: string | null): void {
    this.revealed.value = peerId;
  }

  /** A second tap while the conversation comes in opens nothing. */
  async openConversation(peerId: string): Promise<void> {
    if (this.openedPeer.peek() !== null) return;
    this.reveal(null);
    this.openedPeer.value = peerId;
    try {
      await this.options.open(peerId);
    } finally {
      this.openedPeer.value = null;
    }
  }

  async deleteConversation(peerId: string): Promise<void> {
    await this.options.chats?.deleteConversation(peerId);
    this.firstLoad.value = { loaded: true }; // the service answers: if nothing is left, there is nothing
    this.reveal(null);
  }

  release(): void {
    this.scope.release();
  }

  /** Gives what went wrong. What is here stays. */
  private async load(): Promise<unknown> {
    const { account, inbox, chats } = this.options;
    const syncChats = async () => {
      // The service knows the person's chats by an id that stands in their record.
      if (!account.accountRecord.peek()) await account.refreshCurrentUser();
      await chats?.syncConversations();
    };
    try {
      await Promise.all([inbox.refreshInboxEntries(), syncChats()]);
      this.firstLoad.value = { loaded: true };
      return undefined;
    } catch (error) {
      this.firstLoad.update(({ loaded }) => ({ loaded, error }));
      return error;
    }
  }
}
