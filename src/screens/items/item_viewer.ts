/*
 * Loads one item, publishes its state as a signal and carries out the payments that unlock it.
 * Viewers of one pager share a cache, which lets a new viewer start with an item that was opened
 * before. Whenever the current truth matters, the cached entry is forgotten first and then fetched
 * again: before a payment, after it, and when a locked item comes back into view. Asynchronous
 * results are written only if the viewer is still in use and, for plain loads, if no newer load
 * has begun.
 */
import { untracked } from '@preact/signals-core';
import type { WalletStore } from '#account/coins/wallet_store.ts';
import { itemRequests as wire } from '#account/wire.ts';
import { AsyncCache } from '#core/async_cache.ts';
import { decodeJsonMap } from '#core/json.ts';
import { LatestOnly } from '#core/latest_only.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { fillText } from '#core/text_table.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import {
  type ItemOrigin,
  type OpenedItem,
  readOpenedItem,
  type UnlockOffer,
} from '#data/posts/labeled_item.ts';
import { itemWire } from '#data/posts/wire.ts';
import { ask, askOnce, type Gateway, GatewayError, isRefusal, type ShortCall } from '#net/gateway.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import { texts } from './texts.ts';

/** The items that the pages of one pager have opened: an item seen before shows at once. */
export class OpenedItems extends AsyncCache<string, OpenedItem> {
  /** The items whose price was reported as seen. */
  readonly reported = new Set<string>();

  /**
   * The cache calls this for an item it doesn't hold. To get fresh data, a caller must forget the
   * item first.
   */
  constructor(gateway: Gateway) {
    super((itemId) =>
      ask(gateway, { path: wire.openPath, params: { [wire.itemId]: itemId } }, readOpenedItem),
    );
  }
}

const TRIES = 5;

interface ItemViewerServices {
  readonly gateway: Gateway;
  readonly telemetry: Pick<Telemetry, 'openTrackRun' | 'reportEventIfEnabled'>;
  readonly wallet: Pick<WalletStore, 'payOnce'>;
  readonly items: OpenedItems;
  readonly origin: ItemOrigin;
}

type ViewedItem =
  | { readonly kind: 'loading' }
  /** The first try has failed, others follow. */
  | { readonly kind: 'retrying'; readonly error: unknown }
  | { readonly kind: 'failed'; readonly error: unknown }
  | { readonly kind: 'opened'; readonly opened: OpenedItem };

/** A way to unlock an item. */
interface Unlocking {
  /** Null when the offer no longer includes this way. */
  presentPrice(offer: UnlockOffer): number | null;
  /**
   * Must reject if the item was not unlocked, since a normal return counts as paid.
   */
  pay(): Promise<void>;
}

/** One item's page: its content, or the price to unlock it. */
export class ItemViewer {
  private readonly scope = new Scope();
  /**
   * Starting a load makes the one before it outdated, so a late result can't overwrite a newer
   * one.
   */
  private readonly loads = this.scope.own(new LatestOnly());
  private readonly current: ValueHolder<ViewedItem>;

  readonly item: ReadonlySignal<ViewedItem>;

  constructor(
    private readonly itemId: string,
    private readonly services: ItemViewerServices,
  ) {
    // Only looks into the cache and starts no request, so a viewer can be built before its page is
    // in use.
    const opened = services.items.peek(itemId);
    this.current = this.scope.own(
      new ValueHolder<ViewedItem>(opened ? { kind: 'opened', opened } : { kind: 'loading' }),
    );
    this.item = this.current;
  }

  start(): void {
    // An item taken from the cache is already opened and isn't requested again.
    if (this.current.peek().kind === 'loading') void this.load();
  }

  /** Loads an item that is still missing, without waiting for the next try. A locked one may have been paid elsewhere. */
  async refreshIfStale(): Promise<void> {
    // Read once, before any waiting, so an item that the first branch has just loaded isn't
    // fetched again by the second.
    const viewed = this.current.peek();
    // Keeps signals that the load reads from becoming dependencies of an effect that may be
    // calling this.
    if (viewed.kind === 'failed' || viewed.kind === 'retrying') await untracked(() => this.load());
    if (viewed.kind === 'opened' && viewed.opened.offer) await untracked(() => this.lookForPayment());
  }

  /** Call when the page with the price comes into sight. */
  offerSeen(): void {
    const viewed = this.current.peek();
    const { reported } = this.services.items;
    // The item is marked in the shared cache, so each price is reported once per pager, even if
    // its viewer is built anew.
    if (viewed.kind !== 'opened' || !viewed.opened.offer || reported.has(this.itemId)) return;
    reported.add(this.itemId);
    this.services.telemetry.reportEventIfEnabled('offerShown', {
      contentKind: 'replay',
      contentId: this.itemId,
      price: viewed.opened.offer.price,
      priceKind: 'coins',
      source: this.services.origin.name,
    });
  }

  unlock({ price }: UnlockOffer): Promise<void> {
    return this.pay('coins', price, {
      presentPrice: (offer) => offer.price,
      pay: () => this.request({ path: wire.unlockPath }),
    });
  }

  async unlockWithTickets({ ticketCost, ownTickets }: UnlockOffer): Promise<void> {
    // A cost of 3 with 2 tickets gives 1 missing. Unknown values count as 0, and a result of 0 or
    // less means that there were enough.
    const missing = (ticketCost ?? 0) - (ownTickets ?? 0);
    try {
      await this.pay('tickets', ticketCost ?? 0, {
        // An offer that has stopped taking tickets yields null, even if it still names a cost.
        presentPrice: (offer) => (offer.takesTickets ? offer.ticketCost : null),
        pay: async () => {
          const call = { path: wire.unlockWithTicketsPath, kind: 'plain', method: 'GET' } as const;
          const unlocked = await this.request(call, readActionReply);
          // The call itself can succeed without the tickets being taken. Raising a refusal here
          // keeps that from passing as a payment and lets the catch below recognise it.
          if (!unlocked) throw new GatewayError('refused', texts.notUnlocked);
        },
      });
    } catch (error) {
      // Only a refusal is explained by missing tickets. A lost connection keeps its own error,
      // even if the person has too few.
      if (isRefusal(error) && missing > 0)
        throw new Error(fillText(texts.missingTickets, { count: missing }));
      throw error;
    }
  }

  release(): void {
    this.scope.release();
  }

  /**
   * Settles without rejecting, because success and failure both become a state. Each failed try
   * shows as retrying, and after the last one the state is failed.
   */
  private async load(): Promise<void> {
    const turn = this.loads.begin();
    this.current.value = { kind: 'loading' };
    const open = async () => {
      try {
        return await this.services.items.get(this.itemId);
      } catch (error) {
        // Shows the failure while further tries follow. The error is thrown on, since the retry
        // helper needs it to know that this try failed.
        if (turn.current) this.current.value = { kind: 'retrying', error };
        throw error;
      }
    };
    const next = await retryLoad(open, { signal: turn.signal, tries: TRIES }).then(
      (opened): ViewedItem => ({ kind: 'opened', opened }),
      (error): ViewedItem => ({ kind: 'failed', error }),
    );
    if (turn.current) this.current.value = next;
  }

  /** Shows the item if it is open by now. A new price waits for the next payment: it must not change under the finger. */
  private async lookForPayment(): Promise<void> {
    const { items } = this.services;
    items.forget(this.itemId);
    // A failed request counts as no news: the locked item stays on display with the price it had.
    const opened = await items.get(this.itemId).catch(() => null);
    if (opened?.offer === null && !this.scope.released) this.current.value = { kind: 'opened', opened };
  }

  /**
   * Three steps in a fixed order: fetch the present offer, pay, fetch the item again. The first
   * step finds out whether the item was paid for already, for instance when an earlier answer was
   * lost, and the last one brings the content. The whole run is measured under the given kind and
   * price.
   */
  private async pay(unlockKind: string, price: number, { presentPrice, pay }: Unlocking): Promise<void> {
    const { telemetry, wallet } = this.services;
    const fields = { contentKind: 'replay', contentId: this.itemId, unlockKind, price } as const;
    await measureLoadTime(telemetry.openTrackRun('unlock', { fields }), async () => {
      // The key depends on the item alone, so coins and tickets count as payments for the same
      // thing.
      await wallet.payOnce({
        key: `item ${this.itemId}`,
        shownPrice: price,
        signal: this.scope.signal,
        presentPrice: async () => {
          const { offer } = await this.reload();
          // No offer means that the item is open, so there is nothing left to pay.
          return offer ? presentPrice(offer) : 'paid';
        },
        pay,
      });
      // At this point the payment has gone through, so a failure to load gets a message of its
      // own, with the real error as its cause. The person can then try again without taking it for
      // a failed payment.
      await this.reload().catch((cause) => {
        throw new Error(texts.unlockedNotHere, { cause });
      });
    });
  }

  private request<T = void>(call: ShortCall, read?: (data: unknown) => T): Promise<T> {
    return askOnce(this.services.gateway, { ...call, params: { [wire.itemId]: this.itemId } }, read);
  }

  /** Loads the item's current state. */
  private async reload(): Promise<OpenedItem> {
    const { items } = this.services;
    // Without this the cache would answer with the old offer, and a price check would compare the
    // price with itself.
    items.forget(this.itemId);
    const opened = await items.get(this.itemId);
    // The state is not written after release, but the caller still gets the item, since a payment
    // in progress needs it.
    if (!this.scope.released) this.current.value = { kind: 'opened', opened };
    return opened;
  }
}

/** Whether the service has taken the tickets. */
function readActionReply(data: unknown): boolean {
  // Only a literal true counts, so an answer without the field is treated as not unlocked.
  return decodeJsonMap(data)[itemWire.unlocked] === true;
}
