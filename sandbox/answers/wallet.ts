import { walletWire as wire } from '#account/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';

/** Price in hundredths, and the coins for it. */
const products = [
  [600, 60],
  [1800, 180],
  [3000, 300],
  [6800, 700],
  [12_800, 1340],
  [32_800, 3500],
] as const;

export const walletAnswers: AnswersOf = () => ({
  [wire.balancePath]: ({ person }) => ({ [wire.coins]: person.coins, [wire.secondBalance]: 0 }),

  [wire.productsPath]: () => ({
    [wire.products]: products.map(([priceCents, coins]) => ({
      [wire.priceCents]: priceCents,
      [wire.coins]: coins,
    })),
  }),
});
