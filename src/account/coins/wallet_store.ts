import { joinPending } from '#core/async_cache.ts';
import type { Events } from '#core/emitter.ts';
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, readJsonList, requiredInt } from '#core/json.ts';
import { END_OF_LIST, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { unlessAborted } from '#core/unless_aborted.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { holdWindowLock } from '#core/window_lock.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { RoomId, UserId } from '#data/ids.ts';
import { ask, askOnce, type Gateway, isRefusal, isUndone } from '#net/gateway.ts';
import type { Lifecycle } from '#platform/platform.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { recordTexts } from '#telemetry/wire.ts';
import type { MaterialCatalogStore } from '../material_catalog_store.ts';
import { followSession, type Session } from '../session/follow_session.ts';
import { SessionRecord } from '../session/session_record.ts';
import { texts } from '../texts.ts';
import { giftRequests, walletWire as wire } from '../wire.ts';
import { PriceChangedError } from './price_changed.ts';

/** A combo ends when no other gift follows within this time. */
const COMBO_MS = 800;
const FRESH_MS = 5 * 60_000;
const LATE_PAYMENT_MS = 5000;

export interface WalletBalance {
  readonly coins: number;
  readonly secondBalance: number;
}

/** A number of coins with its price. */
export interface CoinProduct {
  /** The price in hundredths of the currency unit. */
  readonly priceCents: number;
  readonly coins: number;
}

/** The place where a gift is given. */
export const GiftSendScene = enumeration('GiftSendScene', { room: { code: 0 }, person: { code: 2 } });
export type GiftSendScene = MemberOf<typeof GiftSendScene>;

export interface GiftSendRequest {
  readonly scene: GiftSendScene;
  readonly item: ContentItem;
  readonly count: number;
  readonly receiverIds: readonly UserId[];
  /** Gifts in quick succession in a room count as one combo. */
  readonly combo: boolean;
  readonly roomId?: RoomId;
}

/** A payment that unlocks something. Its price may be in coins, tickets or cards. */
interface Payment {
  /** Identifies the thing that is paid for. */
  readonly key: string;
  /** Identifies what it is a part of, if that is sold as well. Only one payment for it and its parts runs at a time. */
  readonly whole?: string;
  /** The price that the person has seen. */
  readonly shownPrice: number;
  /** Aborted when the view with the price closes: who leaves before anything was paid pays nothing. */
  readonly signal: AbortSignal;
  /**
   * Asks the service for the present price, which the view then shows. `paid` when the thing is already unlocked, null
   * when it cannot be bought this way any more.
   */
  presentPrice(): Promise<number | 'paid' | null>;
  pay(): Promise<void>;
}

interface WalletOptions {
  readonly restored?: Events;
  readonly lifecycle?: Lifecycle;
  readonly holdWindowLock?: typeof holdWindowLock;
  readonly catalogue?: Pick<MaterialCatalogStore, 'presentPriceOf' | 'markStale'>;
}

interface ComboWindow {
  readonly timer: () => void;
  /** Reports the combo's end to the service. */
  readonly end: () => void;
}

/** The signed-in person's wallet: the coin balance, coin products, payments and gifts. */
export class WalletStore {
  private readonly scope = new Scope();
  private readonly record: SessionRecord<WalletBalance>;
  private readonly spendingHolder = new ValueHolder(0);
  private readonly hasSpentHolder = new ValueHolder(false);
  /** The latest running purchase of each number of coins. */
  private readonly purchases = new Map<number, TrackRun<'purchase'>>();
  private readonly runningPayments = new Map<string, Promise<boolean>>();
  private lastCoins: number | null = null;
  private pendingCombo: ComboWindow | null = null;

  readonly balance: ReadonlySignal<WalletBalance | null>;

  /** What a number of coins costs now. */
  readonly products = this.scope.own(
    new PagedList<CoinProduct>({
      load: async (_, signal) => ({ items: await this.requestProducts(signal), next: END_OF_LIST }),
      freshMs: FRESH_MS,
    }),
  );

  /** The coins for gifts that are on their way: the balance does not show them yet. */
  readonly spending: ReadonlySignal<number> = this.spendingHolder;

  /** The person has spent coins since they signed in. */
  readonly hasSpent: ReadonlySignal<boolean> = this.hasSpentHolder;

  constructor(
    session: Session,
    private readonly gateway: Gateway,
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
    private readonly options: WalletOptions = {},
  ) {
    const { restored, lifecycle } = options;
    this.record = this.scope.own(
      new SessionRecord(session, gateway, {
        path: wire.balancePath,
        read: readWalletBalance,
        restored,
        freshMs: FRESH_MS,
      }),
    );
    this.balance = this.record.value;
    this.scope.own(this.balance.subscribe((balance) => this.trackCoins(balance)));
    this.scope.own(followSession(session, { onOut: () => this.forget() }));
    if (lifecycle) this.scope.own(this.reloadOnReturn(lifecycle));
  }

  /** Reloads the balance, after a gift, a purchase or any other change. On failure the last one stays. */
  async reloadAndNotify(): Promise<void> {
    await this.record.refresh().catch((error) => console.warn('the balance could not be loaded', error));
  }

  /** Reloads the balance twice, because the service may learn of a payment a little later. */
  async reloadForPayment(): Promise<void> {
    await this.reloadAndNotify();
    if (this.purchases.size > 0) this.scope.after(LATE_PAYMENT_MS, () => void this.reloadAndNotify());
  }

  /** Reloads the balance unless it is recent, for views that show it. */
  refreshIfStale(): Promise<void> {
    return this.record.refreshIfStale();
  }

  /** Marks the balance as outdated, after something else than a payment here has changed it. */
  markStale(): void {
    this.record.markStale();
  }

  /**
   * Takes a price only if it is the one that the person has seen, and never twice: it asks the service for the present
   * price before each payment. A second call joins a running payment, in another window it waits for its end. Resolves
   * to whether this payment was needed. Fails with the service's refusal, or with a `PriceChangedError`.
   */
  payOnce(payment: Payment): Promise<boolean> {
    const { key, whole = key } = payment;
    return joinPending(this.runningPayments, key, async () => {
      const paying = new AbortController();
      try {
        return await this.pay(payment, this.options.holdWindowLock?.(`pay ${whole}`, paying.signal));
      } finally {
        paying.abort();
        void this.reloadAndNotify(); // also after a refusal: the balance on screen was too high
      }
    });
  }

  /**
   * Starts a purchase and its telemetry; the run's key identifies it. No event reports a successful payment:
   * the run ends when the balance grows by exactly its coins. If nothing can be paid, the caller ends it with a
   * failure.
   */
  beginPurchase({ priceCents, coins }: CoinProduct, paymentMethod: string): TrackRun<'purchase'> {
    const fields = { payment: priceCents / 100, currency: recordTexts.currency, coins, paymentMethod };
    const run = this.telemetry.openTrackRun('purchase', { fields });
    this.purchases.set(coins, run);
    run.reportStep('start');
    return run;
  }

  /**
   * Sends a gift, unless its price turns out to have risen. `source` is where it was sent from, for telemetry.
   * `onComboEnd` is called when the gift was part of a combo and the service knows that no other follows.
   */
  async sendGift(gift: GiftSendRequest, source: string, onComboEnd = () => {}): Promise<void> {
    const { scene, item, count, receiverIds, roomId = null } = gift;
    const [receiverId] = receiverIds;
    if (receiverId === undefined) throw new Error(texts.giftForNobody);
    const combo = gift.combo && scene === GiftSendScene.room;
    const fields = {
      giftId: item.id,
      giftPrice: item.price,
      giftCount: count,
      priceKind: item.priceKind.name,
      roomId,
      receiverCount: receiverIds.length,
      scene: scene.name,
      source,
    };
    const params = {
      [giftRequests.scene]: scene.code,
      [giftRequests.giftId]: item.id,
      [giftRequests.count]: count,
      [giftRequests.receiverIds]: receiverIds.join(','),
      [giftRequests.combo]: combo,
      [giftRequests.roomId]: roomId,
    };
    const signal = this.record.signedIn?.signal;
    const coins = item.priceKind.name === 'coins' ? item.price * count : 0;
    this.spendingHolder.update((sum) => sum + coins);
    try {
      const price = await this.options.catalogue?.presentPriceOf(item);
      if (price !== undefined && price > item.price) throw new PriceChangedError(price);
      await measureLoadTime(this.telemetry.openTrackRun('gift', { fields }), () =>
        askOnce(this.gateway, { path: giftRequests.sendPath, params, signal }),
      );
    } finally {
      // Also after a failure: perhaps only the answer was lost, or the balance on screen was too high.
      const reloaded = item.price > 0 ? this.reloadAndNotify() : Promise.resolve();
      void reloaded.then(() => this.spendingHolder.update((sum) => sum - coins));
    }
    this.endCombo();
    if (combo) this.beginCombo(item, receiverId, roomId, onComboEnd);
  }

  release(): void {
    this.scope.release();
  }

  private async pay(
    { shownPrice, signal, presentPrice, pay }: Payment,
    otherWindows?: Promise<void>,
  ): Promise<boolean> {
    const { signedIn } = this.record;
    if (otherWindows) await unlessAborted(otherWindows, signal);
    const price = await unlessAborted(presentPrice(), signal); // ends at once, so that a new payment can begin
    signal.throwIfAborted(); // the view may have closed right after the answer
    signedIn?.signal.throwIfAborted(); // somebody else may have signed in meanwhile
    if (price === 'paid') return false;
    if (price !== shownPrice) throw new PriceChangedError(price);
    try {
      await pay();
    } catch (error) {
      const neverSent = isUndone(error) && !isRefusal(error);
      // It may have been paid: by this payment, whose answer was lost, or by an earlier one that arrived late, so that
      // this one was refused.
      if (neverSent || (await presentPrice().catch(() => price)) !== 'paid') throw error;
    }
    return true;
  }

  private requestProducts(signal: AbortSignal): Promise<readonly CoinProduct[]> {
    const userId = this.record.signedIn?.userId;
    if (!userId) throw new Error(texts.signInToPay);
    const params = { [wire.userId]: userId };
    const call = { kind: 'plain', method: 'GET', path: wire.productsPath, params, signal } as const;
    return ask(this.gateway, call, readCoinProducts);
  }

  /** Reloads the balance when the person returns to the application: payments are made outside of it. */
  private reloadOnReturn({ state }: Lifecycle): () => void {
    let away = false;
    return state.subscribe((present) => {
      const here = present === 'resumed';
      if (here && away && this.purchases.size > 0) void this.reloadForPayment();
      away = !here;
    });
  }

  private beginCombo(
    item: ContentItem,
    receiverId: UserId,
    roomId: RoomId | null,
    onComboEnd: () => void,
  ): void {
    const params = {
      [giftRequests.giftId]: item.id,
      [giftRequests.receiverId]: receiverId,
      [giftRequests.roomId]: roomId,
    };
    const signal = this.record.signedIn?.signal;
    this.pendingCombo = {
      timer: this.scope.after(COMBO_MS, () => this.endCombo()),
      end: () => {
        askOnce(this.gateway, { path: giftRequests.comboEndPath, params, signal }).then(onComboEnd, (error) =>
          console.warn('the end of a combo was not told', error),
        );
      },
    };
  }

  private endCombo(): void {
    const combo = this.pendingCombo;
    this.dropCombo();
    combo?.end();
  }

  private dropCombo(): void {
    if (this.pendingCombo) this.scope.drop(this.pendingCombo.timer);
    this.pendingCombo = null;
  }

  private forget(): void {
    this.dropCombo();
    this.purchases.clear();
    this.runningPayments.clear();
    this.hasSpentHolder.value = false;
    this.products.reset();
  }

  private trackCoins(balance: WalletBalance | null): void {
    const grownBy = balance && this.lastCoins !== null ? balance.coins - this.lastCoins : 0;
    this.lastCoins = balance?.coins ?? null;
    if (grownBy < 0) this.hasSpentHolder.value = true;
    // By the known prices, the gifts on their way cost less: these prices may have risen.
    if (-grownBy > this.spending.peek()) this.options.catalogue?.markStale();
    this.purchases.get(grownBy)?.finish('success');
    this.purchases.delete(grownBy);
  }
}

function readWalletBalance(data: unknown): WalletBalance {
  const map = decodeJsonMap(data);
  return {
    coins: requiredInt(map, wire.coins),
    secondBalance: requiredInt(map, wire.secondBalance),
  };
}

function readCoinProducts(data: unknown): CoinProduct[] {
  return readJsonList(decodeJsonMap(data)[wire.products], (item) => {
    const map = decodeJsonMap(item);
    return { priceCents: requiredInt(map, wire.priceCents), coins: requiredInt(map, wire.coins) };
  });
}
