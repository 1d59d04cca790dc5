/*
 * Sends gifts and owned items to a room's host, and gathers equal gifts into one notice for the
 * private chat. A gift joins the open row only after the room has acknowledged it, and restarts
 * the row's timer. A row ends by the pause, by a different gift or by release. All three go
 * through the same method, which empties the row before it tells of it, so that no row is told
 * twice.
 */
import type { AppStateStore } from '#account/chat/app_state_store.ts';
import { submitUserRequest } from '#account/coins/owned_items.ts';
import { Scope } from '#core/scope.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import type { GiftRecipient } from '#gifts/panel/gift_panel_sheet.tsx';
import { CONTEST_TAB } from '#gifts/panel/gift_rules.ts';
import { giftSources } from '#gifts/wire.ts';
import type { Gateway } from '#net/gateway.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';

/** The private chat gets one line for all gifts given in a row. The row ends after this pause. */
const QUIET_MS = 3000;

/** Sends gifts to a room's host, and notes them in the private chat with them. */
export class RoomGifts implements GiftRecipient {
  private readonly scope = new Scope();
  /**
   * The open row: its gift, the sum of its counts and the handle that cancels its timer. Undefined
   * between rows.
   */
  private given: { gift: ContentItem; count: number; wait: () => void } | undefined;

  constructor(
    private readonly room: Pick<RoomStateHolder, 'host' | 'roomId' | 'sendWithAck' | 'worker'>,
    private readonly gateway: Gateway,
    private readonly chats: Pick<AppStateStore, 'addGiftNotice'> | undefined,
    private readonly isCall = false,
  ) {
    // A row that is still open at release gets its notice then, as its timer will not end it any
    // more.
    this.scope.own(() => this.addNotice());
  }

  /**
   * If the send fails, the error goes to the caller and the gift does not enter the row.
   */
  async giveGift(gift: ContentItem, count: number, source: string = giftSources.roomPanel): Promise<void> {
    await this.room.sendWithAck(gift, count, this.isCall ? giftSources.privateCall : source);
    if (gift.tab === CONTEST_TAB) return;
    this.remember(gift, count);
    if (this.scope.released) this.addNotice(); // the person has left the room meanwhile
  }

  async giveOwnedItem(item: OwnedItem, count: number): Promise<void> {
    const { host, roomId, worker } = this.room;
    await submitUserRequest(this.gateway, { item, count, receiverId: host.peek().id, roomId });
    worker.refresh();
  }

  release(): void {
    this.scope.release();
  }

  private remember(gift: ContentItem, count: number): void {
    // A different gift ends the row first, which also makes the sum below start from 0. So 2 of
    // one gift and then 1 of another give two lines.
    if (this.given && this.given.gift.id !== gift.id) this.addNotice();
    if (this.given) this.scope.drop(this.given.wait);
    const wait = this.scope.after(QUIET_MS, () => this.addNotice());
    this.given = { gift, count: (this.given?.count ?? 0) + count, wait };
  }

  private addNotice(): void {
    const { given } = this;
    // The host is read when the row ends, not when the gifts were given.
    const { aliasId, masked } = this.room.host.peek();
    this.given = undefined;
    if (!given) return;
    this.scope.drop(given.wait);
    if (masked) return; // the private chat has their name
    if (aliasId) this.chats?.addGiftNotice(aliasId, given.gift, given.count).catch(() => {});
  }
}
