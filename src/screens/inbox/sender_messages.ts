/*
 * Adapts a PagedList to the ListSource that a list view drives, for the notices of one sender.
 * Each load asks the gateway for a page of 20 and turns its entries into MessageEntry values with
 * readMessageEntry, while state, loadMore, refreshIfStale and release pass straight through to the
 * list.
 */
import type { InboxStore } from '#account/lists/inbox_store.ts';
import { type LoadOutcome, PagedList } from '#core/paged_list.ts';
import type { Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import type { ListSource } from '#ui_kit/lists/list_ends.ts';
import { type MessageEntry, readMessageEntry } from './message_entry.ts';
import { senderMessageWire as wire } from './wire.ts';

const PAGE_SIZE = 20;

/** The messages of one sender of notices to the signed-in person, the latest first. */
export class SenderMessages implements ListSource<MessageEntry> {
  private readonly list: PagedList<MessageEntry>;

  readonly state;
  readonly loadMore: () => Promise<LoadOutcome>;
  readonly refreshIfStale: () => Promise<LoadOutcome>;

  constructor(senderId: number, gateway: Gateway, inbox: Pick<InboxStore, 'clearUnreadFor'>) {
    this.list = new PagedList({
      async load(position, signal) {
        const page = await requestPageWithSize(gateway, {
          path: wire.path,
          position,
          size: PAGE_SIZE,
          readItem: readMessageEntry,
          params: { [wire.senderId]: senderId },
          signal,
        });
        // Runs after the await, so a request that fails leaves the unread count as it was. Later
        // pages have another position and an aborted load is skipped, so neither clears it.
        if (position === 0 && !signal.aborted) inbox.clearUnreadFor(senderId);
        return page;
      },
      keyOf: ({ id }) => id,
      freshMs: 30_000,
    });
    this.state = this.list.state;
    this.loadMore = () => this.list.loadMore();
    this.refreshIfStale = () => this.list.refreshIfStale();
  }

  /** Available only while the list is empty: loaded messages do not change. */
  get refresh(): (() => Promise<LoadOutcome>) | undefined {
    // Evaluated at each access, so the action disappears once items have arrived.
    return this.state.peek().items.length === 0 ? () => this.list.refresh() : undefined;
  }

  release(): void {
    this.list.release();
  }
}
