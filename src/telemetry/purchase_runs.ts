import type { Telemetry } from './telemetry.ts';
import type { TrackRun } from './track_run.ts';
import { recordTexts } from './wire.ts';

interface Product {
  readonly priceCents: number;
  readonly coins: number;
}

/** A purchase on its way: under its token it is found again when the coins arrive. */
export interface PurchaseAttempt {
  readonly token: string;
  readonly paymentMethod: string;
}

export function openPurchaseRun(
  telemetry: Pick<Telemetry, 'openTrackRun'>,
  { token, paymentMethod }: PurchaseAttempt,
  { priceCents, coins }: Product,
): TrackRun<'purchase'> {
  const fields = { payment: priceCents / 100, currency: recordTexts.currency, coins, paymentMethod };
  return telemetry.openTrackRun('purchase', { key: token, fields });
}

/**
 * Nobody tells the application that a payment went through: a balance that grew by exactly the coins of
 * one product does.
 */
export function settlePurchase(
  telemetry: Pick<Telemetry, 'openTrackRun'>,
  attempt: PurchaseAttempt,
  grownBy: number,
  products: readonly Product[],
): void {
  const product = products.find(({ coins }) => coins === grownBy);
  if (product) openPurchaseRun(telemetry, attempt, product).finish('success');
}
