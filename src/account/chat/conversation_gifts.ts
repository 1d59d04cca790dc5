/*
 * Sends wallet gifts and owned items to one peer, who is given by chat id. Both ways first turn
 * that id into a user id through the profile cache, and reject without sending if no profile is
 * found. Only a wallet gift is announced through `events`, once the wallet call has resolved.
 */
import { Emitter, type Events } from '#core/emitter.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import type { ChatId, UserId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { Gateway } from '#net/gateway.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import { submitUserRequest } from '../coins/owned_items.ts';
import { GiftSendScene, type WalletStore } from '../coins/wallet_store.ts';
import type { ProfileCache } from '../people/profile_cache.ts';
import { texts } from './texts.ts';

interface ItemSentEvent {
  readonly giftId: number;
  /**
   * The count of this one call, not a running total.
   */
  readonly giftCount: number;
  readonly sender: UserProfile;
}

interface ConversationGiftServices {
  readonly wallet: Pick<WalletStore, 'sendGift'>;
  readonly gateway: Gateway;
  readonly profiles: Pick<ProfileCache, 'fetchUserProfilesByIds'>;
  readonly account: Pick<AccountStateStore, 'accountRecord'>;
}

/** Sends gifts and owned items to the peer of a private chat. */
export class ConversationGifts {
  private readonly eventsEmitter = new Emitter<ItemSentEvent>();
  readonly events: Events<ItemSentEvent> = this.eventsEmitter;

  constructor(
    private readonly peerId: ChatId,
    private readonly services: ConversationGiftServices,
  ) {}

  /** Sends a gift. `source` is where it was sent from, for telemetry. */
  async sendItemToPeer(item: ContentItem, count: number, source: string): Promise<void> {
    // Read before the first await, so the event names the account that started the sending.
    const sender = this.services.account.accountRecord.peek();
    if (!sender) throw new Error(texts.notReady);
    const receiverIds = [await this.findPeerUserId()];
    const gift = { scene: GiftSendScene.person, item, count, receiverIds, combo: false };
    await this.services.wallet.sendGift(gift, source);
    // A rejected `sendGift` skips this and reaches the caller, so listeners never hear of a gift
    // that failed.
    this.eventsEmitter.emit({ giftId: item.id, giftCount: count, sender });
  }

  /** Sends an item that the person owns. */
  async submitPeerRequest(item: OwnedItem, count: number): Promise<void> {
    // The receiver is awaited while the argument is built, so an unknown peer rejects before
    // `submitUserRequest` is called.
    await submitUserRequest(this.services.gateway, { item, count, receiverId: await this.findPeerUserId() });
  }

  /** Finds the peer's user id: gifts need that one instead of the chat id. */
  async findPeerUserId(): Promise<UserId> {
    const { peerId } = this;
    // The map is keyed by the chat id that was asked for, not by the user id: `c7` leads to a
    // profile whose id is `7`.
    const peer = (await this.services.profiles.fetchUserProfilesByIds([peerId])).get(peerId);
    if (!peer) throw new Error(texts.peerUnknown);
    return peer.id;
  }

  release(): void {
    this.eventsEmitter.release();
  }
}
