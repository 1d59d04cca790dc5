/*
 * Loads the gifts offered for one receiver, keeps the choice among them and sends the chosen one
 * through the wallet. A view reads items, selectedIndex and loadError, writes the index, and
 * passes a gift to sendSelected. Loading and sending share loadError, and both clear it when they
 * begin.
 */
import { PriceChangedError } from '#account/coins/price_changed.ts';
import { GiftSendScene, type WalletStore } from '#account/coins/wallet_store.ts';
import { giftRequests } from '#account/wire.ts';
import { readJsonList } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type ContentItem, readContentItem } from '#data/gifts/content_item.ts';
import type { UserId } from '#data/ids.ts';
import { ask, type Gateway, GatewayError } from '#net/gateway.ts';
import { giftSources } from '../wire.ts';

/** A short list of gifts for one person, to give one of them. */
export class QuickGift {
  private readonly scope = new Scope();
  private readonly itemsHolder = this.scope.own(new ValueHolder<readonly ContentItem[] | null>(null));
  private readonly loadErrorHolder = this.scope.own(new ValueHolder<unknown>(null));

  readonly selectedIndex = this.scope.own(new ValueHolder(0));
  /** Null until loaded. */
  readonly items: ReadonlySignal<readonly ContentItem[] | null> = this.itemsHolder;
  /** The error of loading the list, or of a gift request that got no answer. */
  readonly loadError: ReadonlySignal<unknown> = this.loadErrorHolder;

  constructor(
    private readonly receiverId: UserId,
    private readonly gateway: Gateway,
    private readonly wallet: Pick<WalletStore, 'sendGift'>,
  ) {}

  start(): void {
    void this.load();
  }

  async load(): Promise<void> {
    this.loadErrorHolder.value = null;
    const call = { method: 'GET', path: giftRequests.quickPath, signal: this.scope.signal } as const;
    try {
      const items = await ask(this.gateway, call, (data) => readJsonList(data, readContentItem));
      // Read before the index and the list are replaced, since selected depends on both. The
      // choice follows the id: with gift 2 at index 1, a new list of gifts 2 and 1 moves the index
      // to 0. A first load or a lost gift gives -1, which becomes 0.
      const chosen = this.selected?.id;
      this.selectedIndex.value = Math.max(
        0,
        items.findIndex(({ id }) => id === chosen),
      );
      this.itemsHolder.value = items;
    } catch (error) {
      // The previous list stays when a reload fails.
      this.loadErrorHolder.value = error;
    }
  }

  get selected(): ContentItem | null {
    // Null before loading and also for an empty list, where index 0 has no item.
    return this.itemsHolder.value?.[this.selectedIndex.value] ?? null;
  }

  async sendSelected(item: ContentItem): Promise<void> {
    this.loadErrorHolder.value = null;
    const receiverIds = [this.receiverId];
    const gift = { scene: GiftSendScene.person, item, count: 1, receiverIds, combo: false };
    try {
      await this.wallet.sendGift(gift, giftSources.quickGift);
    } catch (error) {
      // The reload comes before the next line because load clears loadError and would wipe out the
      // error set there. It keeps its own failure to itself, so the original error is still
      // thrown.
      if (error instanceof PriceChangedError) await this.load(); // shows the new price
      // A GatewayError is left to the caller; its absence from loadError is how the sheet tells
      // the two kinds apart.
      if (!(error instanceof GatewayError)) this.loadErrorHolder.value = error;
      throw error;
    }
  }

  release(): void {
    this.scope.release();
  }
}
