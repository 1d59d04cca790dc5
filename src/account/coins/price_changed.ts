import { ErrorForPeople } from '#core/error_for_people.ts';
import { fillText } from '#core/text_table.ts';
import { texts } from '../texts.ts';

/** Nothing was paid, because the price is no longer the one that the person saw. */
export class PriceChangedError extends ErrorForPeople {
  override readonly name = 'PriceChangedError';
  readonly cancelled = false;

  /** `price` is null when the thing cannot be bought this way any more. */
  constructor(price: number | null) {
    super(price === null ? texts.offerGone : fillText(texts.priceChanged, { price }));
  }
}
