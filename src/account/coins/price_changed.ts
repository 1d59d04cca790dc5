import { ErrorForPeople } from '#core/error_for_people.ts';
import { texts } from '../texts.ts';

/** Nothing was paid, because the price is no longer the one that the person saw. */
export class PriceChangedError extends ErrorForPeople {
  override readonly name = 'PriceChangedError';
  readonly cancelled = false;

  constructor() {
    super(texts.priceChanged);
  }
}
