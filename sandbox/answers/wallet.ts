import { giftRequests as gifts, walletWire as wire } from '#account/wire.ts';
import type { AnswersOf } from '../gateway/answers.ts';
import { refuse, WRONG_CALL } from '../gateway/refusal.ts';

/** Price in hundredths, and the coins for it. */
const products = [
  [600, 60],
  [1800, 180],
  [3000, 300],
  [6800, 700],
  [12_800, 1340],
  [32_800, 3500],
] as const;

export const walletAnswers: AnswersOf = ({ world: { rooms } }) => ({
  [wire.balancePath]: ({ person }) => ({ [wire.coins]: person.coins, [wire.secondBalance]: 0 }),

  [wire.productsPath]: () => ({
    [wire.products]: products.map(([priceCents, coins]) => ({
      [wire.priceCents]: priceCents,
      [wire.coins]: coins,
    })),
  }),

  [gifts.sendPath]({ params, person }) {
    const room = rooms.find(params.text(gifts.roomId));
    if (!room) throw refuse(404, '直播已经结束');
    const gift = rooms.gifts.find(({ id }) => id === params.int(gifts.giftId));
    const count = params.int(gifts.count);
    const [receiverId, ...others] = params.texts(gifts.receiverIds);
    if (!gift || count < 1 || receiverId !== room.host.id || others.length > 0) {
      throw refuse(WRONG_CALL, 'no such gift, or not for the host of the room');
    }
    if (!rooms.give(room, person, gift, count)) throw refuse(16002, '余额不足');
  },

  [gifts.comboEndPath]: () => null,
});
