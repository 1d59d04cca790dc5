import type { WalletStore } from '#account/wallet_store.ts';
import { itemRequests as wire } from '#account/wire.ts';
import type { AsyncCache } from '#core/async_cache.ts';
import { Scope } from '#core/scope.ts';
import { fillText } from '#core/text_table.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import { type OpenedItem, readOpenedItem, type UnlockOffer } from '#data/labeled_item.ts';
import { type Gateway, GatewayError } from '#net/gateway.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { texts } from './texts.ts';

export type OpenedItems = AsyncCache<string, OpenedItem>;

export function requestViewerItem(gateway: Pick<Gateway, 'request'>, itemId: string): Promise<OpenedItem> {
  const params = { [wire.itemId]: itemId };
  return gateway.request({ kind: 'signed', path: wire.openPath, params, repeatable: true }, readOpenedItem);
}

interface ItemViewerServices {
  readonly gateway: Pick<Gateway, 'request'>;
  readonly telemetry: Pick<Telemetry, 'openTrackRun' | 'reportEventIfEnabled'>;
  readonly wallet: Pick<WalletStore, 'reloadAndNotify'>;
  /** Shared by the pages of one pager: an item that was seen is there at once. */
  readonly items: OpenedItems;
}

/** One item on its own page: what is behind its cover, or what that costs. */
export class ItemViewer {
  private readonly scope = new Scope();
  private readonly known: ValueHolder<OpenedItem | null>;
  private readonly waiting = new ValueHolder(false);

  readonly opened: ReadonlySignal<OpenedItem | null>;
  readonly loading: ReadonlySignal<boolean> = this.waiting;

  constructor(
    private readonly itemId: string,
    private readonly services: ItemViewerServices,
  ) {
    this.known = new ValueHolder(services.items.peek(itemId) ?? null);
    this.opened = this.known;
  }

  start(): void {
    if (!this.known.peek()) void this.load();
  }

  /** A failure leaves the cover as it is. */
  async load(): Promise<void> {
    this.waiting.value = true;
    const opened = await this.services.items.get(this.itemId).catch(() => null);
    if (this.scope.released) return;
    this.waiting.value = false;
    if (!opened) return;
    this.known.value = opened;
    if (!opened.offer) return;
    this.services.telemetry.reportEventIfEnabled('offerShown', {
      contentKind: 'replay',
      contentId: this.itemId,
      price: opened.offer.price,
    });
  }

  async unlock({ price }: UnlockOffer): Promise<void> {
    await this.pay('coins', price, wire.unlockPath);
    void this.services.wallet.reloadAndNotify();
  }

  async unlockWithTickets({ ticketCost, ownTickets }: UnlockOffer): Promise<void> {
    const missing = (ticketCost ?? 0) - (ownTickets ?? 0);
    try {
      await this.pay('tickets', ticketCost ?? 0, wire.unlockWithTicketsPath);
    } catch (error) {
      const refused = error instanceof GatewayError && error.kind === 'refused';
      if (refused && missing > 0) throw new Error(fillText(texts.missingTickets, { count: missing }));
      throw error;
    }
  }

  release(): void {
    this.scope.release();
    this.known.release();
    this.waiting.release();
  }

  private async pay(unlockKind: string, price: number, path: string): Promise<void> {
    const { gateway, telemetry, items } = this.services;
    const fields = { contentKind: 'replay', contentId: this.itemId, unlockKind, price } as const;
    await measureLoadTime(telemetry.openTrackRun('unlock', { fields }), () =>
      gateway.request({ kind: 'signed', path, params: { [wire.itemId]: this.itemId } }, () => {}),
    );
    items.forget(this.itemId);
    await this.load();
  }
}
