import { delay } from '#core/delay.ts';
import { ErrorForPeople } from '#core/error_for_people.ts';
import { fillText } from '#core/text_table.ts';
import { texts } from '../texts.ts';

/** How long the new price stands in sight before the person can tap again. */
const NOTICED_MS = 500;

/** Nothing was paid, because the price is no longer the one that the person saw. */
export class PriceChangedError extends ErrorForPeople {
  override readonly name = 'PriceChangedError';
  readonly cancelled = false;

  /** `price` is null when the thing cannot be bought this way any more. */
  constructor(price: number | null) {
    super(price === null ? texts.offerGone : fillText(texts.priceChanged, { price }));
  }
}

/**
 * Fails with a `PriceChangedError`. Call it when the view shows the new price and still blocks touches: a second tap
 * that was meant for the old price must not pay the new one.
 */
export async function refuseChangedPrice(price: number | null): Promise<never> {
  await delay(NOTICED_MS);
  throw new PriceChangedError(price);
}
