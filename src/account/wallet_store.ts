import type { Events } from '#core/emitter.ts';
import { decodeJsonMap, readJsonList, requiredInt } from '#core/json.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { Gateway } from '#net/gateway.ts';
import type { Telemetry } from '#telemetry/telemetry.ts';
import type { TrackRun } from '#telemetry/track_run.ts';
import { recordTexts } from '#telemetry/wire.ts';
import { followSession, type Session } from './follow_session.ts';
import { SessionRecord } from './session_record.ts';
import { walletWire as wire } from './wire.ts';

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

/** What the signed-in person owns, what more costs, and the purchases that are on their way. */
export class WalletStore {
  private readonly scope = new Scope();
  private readonly record: SessionRecord<WalletBalance>;
  private readonly offered = new ValueHolder<readonly CoinProduct[]>([]);
  private readonly spent = new ValueHolder(false);
  /** By the coins that they bring: the latest of so many. */
  private readonly purchases = new Map<number, TrackRun<'purchase'>>();
  private lastCoins: number | null = null;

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
  ) {
    const options = { path: wire.balancePath, read: readWalletBalance, restored };
    this.record = this.scope.own(new SessionRecord(session, gateway, options));
    this.balance = this.record.value;
    this.scope.own(this.balance.subscribe((balance) => this.compare(balance)));
    this.scope.own(followSession(session, { onOut: () => this.forget() }));
  }

  /** After whatever changes the balance: a gift, a purchase. A failure leaves it as it is. */
  async reloadAndNotify(): Promise<void> {
    await this.record.refresh().catch((error) => console.warn('the balance could not be loaded', error));
  }

  /** A failure leaves the list as it is. */
  async reloadProducts(): Promise<void> {
    const { signedIn } = this.record;
    if (!signedIn) return;
    const { userId, signal } = signedIn;
    const call = { kind: 'plain', method: 'GET', path: wire.productsPath, signal } as const;
    const params = { [wire.userId]: userId };
    const products = await this.gateway.request({ ...call, params }, readCoinProducts).catch(() => null);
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

  release(): void {
    this.scope.release();
  }

  private forget(): void {
    this.purchases.clear();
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
