import { type Age, ageFromNow, neverYet } from '#core/age.ts';
import { joinPending } from '#core/async_cache.ts';
import type { Events } from '#core/emitter.ts';
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, readJsonList, requiredInt } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { ContentItem } from '#data/content_item.ts';
import { ask, askOnce, type Gateway, isUndone } from '#net/gateway.ts';
import type { Lifecycle } from '#platform/platform.ts';
import { measureLoadTime } from '#telemetry/reports.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { recordTexts } from '#telemetry/wire.ts';
import { followSession, type Session } from './follow_session.ts';
import { SessionRecord } from './session_record.ts';
import { texts } from './texts.ts';
import { giftRequests, walletWire as wire } from './wire.ts';

/** Without another gift for so long, a combo is over. */
const COMBO_MS = 800;
const FRESH_MS = 5 * 60_000;
const LATE_PAYMENT_MS = 5000;

export interface WalletBalance {
  readonly coins: number;
  readonly secondBalance: number;
}

/** So many coins for so much money. */
export interface CoinProduct {
  /** In hundredths of the currency unit. */
  readonly priceCents: number;
  readonly coins: number;
}

/** Where a gift is given. */
export const GiftSendScene = enumeration('GiftSendScene', { room: { code: 0 }, person: { code: 2 } });
export type GiftSendScene = MemberOf<typeof GiftSendScene>;

export interface GiftSendRequest {
  readonly scene: GiftSendScene;
  readonly item: ContentItem;
  readonly count: number;
  readonly receiverIds: readonly string[];
  /** In a room, gifts that follow each other closely count as one combo. */
  readonly combo: boolean;
  readonly roomId?: string;
}

/** Something that is open to the person once they have paid for it. */
interface Payment {
  /** Names what is paid for. */
  readonly key: string;
  pay(): Promise<void>;
  /** Asks the service whether it is open to the person. */
  isOpen(): Promise<boolean>;
}

interface ComboWindow {
  readonly timer: () => void;
  /** Tells the service. */
  readonly end: () => void;
}

/** What the signed-in person owns, what more costs, and the purchases that are on their way. */
export class WalletStore {
  private readonly scope = new Scope();
  private readonly record: SessionRecord<WalletBalance>;
  private readonly offered = new ValueHolder<readonly CoinProduct[]>([]);
  private readonly spent = new ValueHolder(false);
  /** By the coins that they bring: the latest of so many. */
  private readonly purchases = new Map<number, TrackRun<'purchase'>>();
  /** The keys of payments that the service may have taken. */
  private readonly sentPayments = new Set<string>();
  private readonly runningPayments = new Map<string, Promise<void>>();
  private lastCoins: number | null = null;
  private age: Age = neverYet;
  private pendingCombo: ComboWindow | null = null;

  readonly balance: ReadonlySignal<WalletBalance | null>;

  /** Empty until `reloadProducts` brought them. */
  readonly products: ReadonlySignal<readonly CoinProduct[]> = this.offered;

  /** The person has paid for something with coins since they came. */
  readonly hasSpent: ReadonlySignal<boolean> = this.spent;

  constructor(
    session: Session,
    private readonly gateway: Pick<Gateway, 'request'>,
    private readonly telemetry: Pick<Telemetry, 'openTrackRun'>,
    restored?: Events,
    lifecycle?: Lifecycle,
  ) {
    this.record = this.scope.own(
      new SessionRecord(session, gateway, {
        path: wire.balancePath,
        read: readWalletBalance,
        restored,
        onLoaded: () => {
          this.age = ageFromNow();
        },
      }),
    );
    this.balance = this.record.value;
    this.scope.own(this.balance.subscribe((balance) => this.compare(balance)));
    this.scope.own(followSession(session, { onOut: () => this.forget() }));
    if (lifecycle) this.scope.own(this.reloadOnReturn(lifecycle));
  }

  /** After whatever changes the balance: a gift, a purchase. A failure leaves it as it is. */
  async reloadAndNotify(): Promise<void> {
    await this.record.refresh().catch((error) => console.warn('the balance could not be loaded', error));
  }

  /** For whoever shows the balance: a recent one is good enough. */
  async refreshIfStale(): Promise<void> {
    if (this.age() >= FRESH_MS) await this.reloadAndNotify();
  }

  /** The balance may have changed in a way that nobody tells of: the next view that shows it asks for it. */
  markStale(): void {
    this.age = neverYet;
  }

  /**
   * Takes the price only once: when no answer comes, and before the same thing is paid for again, the service is
   * asked whether it is open already. Who leaves and comes back joins the payment that is still on its way. Fails
   * with the service's refusal.
   */
  payOnce(payment: Payment): Promise<void> {
    return joinPending(this.runningPayments, payment.key, async () => {
      try {
        await this.pay(payment);
      } finally {
        void this.reloadAndNotify(); // after a refusal, too: the balance shown was too high
      }
    });
  }

  /** A failure leaves the list as it is. */
  async reloadProducts(): Promise<void> {
    const { signedIn } = this.record;
    if (!signedIn) return;
    const { userId, signal } = signedIn;
    const params = { [wire.userId]: userId };
    const call = { kind: 'plain', method: 'GET', path: wire.productsPath, params, signal } as const;
    const products = await ask(this.gateway, call, readCoinProducts).catch(() => null);
    if (products && signedIn.current) this.offered.value = products;
  }

  /**
   * Begins a purchase and its report. The run's key names the purchase. Nobody tells the application that a
   * payment went through: a balance that grew by exactly its coins does, and ends the run. When nothing could
   * be paid, the caller ends it with a failure.
   */
  beginPurchase({ priceCents, coins }: CoinProduct, paymentMethod: string): TrackRun<'purchase'> {
    const fields = { payment: priceCents / 100, currency: recordTexts.currency, coins, paymentMethod };
    const run = this.telemetry.openTrackRun('purchase', { fields });
    this.purchases.set(coins, run);
    run.reportStep('start');
    return run;
  }

  /**
   * Gives a gift. `source` tells the reports what it was sent from; `onComboEnd` is called when the gift was
   * part of a combo, and the service knows that no other follows it.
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
    try {
      await measureLoadTime(this.telemetry.openTrackRun('gift', { fields }), () =>
        askOnce(this.gateway, { path: giftRequests.sendPath, params, signal }),
      );
    } finally {
      // Also after a failure: perhaps only the answer was lost, or the balance shown was too high.
      if (item.price > 0) void this.reloadAndNotify();
    }
    this.endCombo();
    if (combo) this.beginCombo(item, receiverId, roomId, onComboEnd);
  }

  release(): void {
    this.scope.release();
  }

  private async pay({ key, pay, isOpen }: Payment): Promise<void> {
    const sentBefore = this.sentPayments.has(key);
    if (sentBefore && (await isOpen())) return;
    this.sentPayments.add(key);
    try {
      await pay();
    } catch (error) {
      // An earlier payment may have arrived late: its price is gone, and this one is refused.
      const undone = !sentBefore && isUndone(error);
      if (undone) this.sentPayments.delete(key);
      if (undone || !(await isOpen().catch(() => false))) throw error;
    }
  }

  /** Payments are made outside: whoever comes back may have paid, wherever they are in the application now. */
  private reloadOnReturn({ state }: Lifecycle): () => void {
    let away = false;
    return state.subscribe((present) => {
      const here = present === 'resumed';
      if (here && away && this.purchases.size > 0) void this.lookForPayment();
      away = !here;
    });
  }

  /** The service may hear of a payment a little later than the person who comes back from it. */
  private async lookForPayment(): Promise<void> {
    await this.reloadAndNotify();
    if (this.purchases.size > 0) this.scope.after(LATE_PAYMENT_MS, () => void this.reloadAndNotify());
  }

  private beginCombo(
    item: ContentItem,
    receiverId: string,
    roomId: string | null,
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
    this.markStale();
    this.purchases.clear();
    this.sentPayments.clear();
    this.runningPayments.clear();
    this.spent.value = false;
    this.offered.value = [];
  }

  private compare(balance: WalletBalance | null): void {
    const grownBy = balance && this.lastCoins !== null ? balance.coins - this.lastCoins : 0;
    this.lastCoins = balance?.coins ?? null;
    if (grownBy < 0) this.spent.value = true;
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
