/*
 * Answers requests about coins, payment, gifts and the bag. Sending a gift and using one from the
 * bag take the same path: the room is resolved first, then the receiver, and nothing is taken
 * before the checks here have passed. What people have received is counted in one map, which lives
 * as long as these answers. Gifts in rooms reach it through the room events, gifts outside a room
 * through `tellReceiver`, and the balance is read from it.
 */
import { GiftSendScene } from '#account/coins/wallet_store.ts';
import {
  giftRequests as gifts,
  ownedItemRequests as owned,
  paymentWire as payment,
  walletWire as wire,
} from '#account/wire.ts';
import { MessageBodyKind } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import { NAME_CARD } from '#data/gifts/owned_item.ts';
import { ownedItemWire } from '#data/gifts/wire.ts';
import { type AnswerCall, type AnswersOf, pageJson } from '../gateway/answers.ts';
import { refuse, WRONG_CALL } from '../gateway/refusal.ts';
import { webPageUrl } from '../web_pages/addresses.ts';
import { type BagItem, LANTERN_PIECE, PIECES_PER_LANTERN } from '../world/bags.ts';
import { coinProducts } from '../world/orders.ts';
import type { Person } from '../world/people.ts';
import type { Gift } from '../world/rooms.ts';
import { giftJson } from './account.ts';
import { checkedName } from './checked_name.ts';
import { isMember } from './profile_json.ts';

/**
 * The presence of a note is what makes an item featured. An item without an expiry keeps
 * `expiresAt` undefined.
 */
export const bagItemJson = ({ expiresAt, iconUrl, note, ...item }: BagItem) => ({
  [ownedItemWire.id]: item.id,
  [ownedItemWire.name]: item.name,
  [ownedItemWire.imageUrl]: iconUrl,
  [ownedItemWire.kind]: item.kind,
  [ownedItemWire.count]: item.count,
  [ownedItemWire.featured]: note !== undefined,
  [ownedItemWire.note]: note,
  [ownedItemWire.expiresAt]: expiresAt?.toISOString(),
});

export const walletAnswers: AnswersOf = ({ world, deployment, switches }) => {
  const { bags, chats, orders, people, rooms } = world;

  /** The value of the gifts a person received, in coins. They earn half of it. */
  const received = new Map(rooms.all.map(({ host, coins }) => [host, coins]));
  // People who host no room start at 0, so two gifts of 30 coins bring them to 60.
  const receive = (person: Person, { price }: Gift, count: number) =>
    received.set(person, (received.get(person) ?? 0) + price * count);
  rooms.happened.listen((event) => {
    if (event.kind === 'gift') receive(event.to, event.gift, event.count);
  });

  // No room id means a gift outside a room, which is allowed. With an id, the receiver must be one
  // of those who take gifts in that room.
  const roomFor = (roomId: string | null, receiver: string) => {
    if (roomId === null) return undefined;
    const room = rooms.find(roomId);
    if (!room) throw refuse(404, '直播已经结束');
    if (!rooms.takersIn(room).some(({ id }) => id === receiver)) {
      throw refuse(WRONG_CALL, 'gifts in a room are for its host');
    }
    return room;
  };

  const receiverOf = (id: string, giver: Person) => {
    const receiver = people.find(id);
    // Giving to oneself is refused in the same way as giving to an unknown person.
    if (!receiver || receiver === giver) throw refuse(404, '找不到这个人');
    if (people.blocks(receiver, giver)) throw refuse(13107, '对方设置了不接收你的礼物');
    return receiver;
  };

  // No room event reports a gift outside a room, so this has to count it as well as send the
  // message.
  const tellReceiver = (from: Person, to: Person, gift: Gift, count: number) => {
    const content = {
      [contentWire.giftId]: gift.id,
      [contentWire.name]: gift.name,
      [contentWire.imageUrl]: gift.iconUrl,
      [contentWire.count]: count,
    };
    chats.send(from, to, JSON.stringify(content), MessageBodyKind.gift.code);
    receive(to, gift, count);
  };

  const createOrder = ({ params, person }: AnswerCall) => ({
    [payment.orderId]: orders.create(person, params.int(payment.price)),
  });
  const findPage = ({ params }: AnswerCall) => ({
    [payment.status]: 1,
    [payment.address]: `${webPageUrl(deployment, 'payment')}?${payment.orderId}=${params.text(payment.orderId)}`,
  });

  return {
    // Half is rounded down: 25 coins received show as 12.
    [wire.balancePath]: ({ person }) => ({
      [wire.coins]: person.coins,
      [wire.secondBalance]: Math.floor((received.get(person) ?? 0) / 2),
    }),

    [wire.productsPath]: () => ({
      [wire.products]: coinProducts(switches.presentPrice(1)).map(({ priceCents, coins }) => ({
        [wire.priceCents]: priceCents,
        [wire.coins]: coins,
      })),
    }),

    [payment.cardOrderPath]: createOrder,
    [payment.scanOrderPath]: createOrder,
    [payment.cardAddressPath]: findPage,
    [payment.scanAddressPath]: findPage,

    [gifts.sendPath]({ params, person }) {
      const usual = rooms.gifts.find(({ id }) => id === params.int(gifts.giftId));
      // The copy carries the present price, so the balance check, the deduction and the receiver's
      // count agree, while the entry in `rooms.gifts` keeps its usual price.
      const gift = usual && { ...usual, price: switches.presentPrice(usual.price) };
      const count = params.int(gifts.count);
      const [receiverId = '', ...others] = params.texts(gifts.receiverIds);
      if (!gift || count < 1 || others.length > 0) throw refuse(WRONG_CALL, 'no such gift');
      if (gift.details?.rank && !isMember(person)) throw refuse(13108, `会员才能送出“${gift.name}”`);
      const inRoom = params.int(gifts.scene) === GiftSendScene.room.code;
      const room = roomFor(inRoom ? params.text(gifts.roomId) : null, receiverId);
      const receiver = receiverOf(receiverId, person);
      if (person.coins < gift.price * count) throw refuse(16002, '余额不足');
      // The listener above counts gifts given in a room. Calling `receive` in this branch too
      // would count them twice.
      if (room) {
        rooms.give(room, person, gift, count, { combo: params.flag(gifts.combo), to: receiver });
      } else {
        person.coins -= gift.price * count;
        tellReceiver(person, receiver, gift, count);
      }
    },

    [gifts.comboEndPath]: () => null,

    [gifts.quickPath]: () => rooms.gifts.slice(0, 4).map((gift) => giftJson(gift, switches)),

    [owned.listPath]: ({ params, person }) => pageJson(params, bags.of(person), bagItemJson),

    [owned.usePath]({ params, person }) {
      const receiverId = params.text(owned.receiverId);
      const [itemId, count] = [params.int(owned.itemId), params.int(owned.count)];
      // Kept as a function so that each branch can finish its own checks first. A refusal before
      // the call leaves the bag as it was.
      const take = () => {
        if (!bags.take(person, itemId, count)) throw refuse(404, '背包里没有这么多了');
      };
      if (bags.ofKind(person, NAME_CARD)?.id === itemId) {
        if (receiverId !== person.id) throw refuse(WRONG_CALL, 'not for others');
        // The name is checked before the card is taken, so a name that is refused costs no card.
        const name = checkedName(params.text(owned.text), person, people);
        take();
        person.name = name;
        return;
      }
      // Pieces cannot be given away or used one by one; the refusal says how many are still
      // lacking.
      const pieces = bags.ofKind(person, LANTERN_PIECE);
      if (pieces?.id === itemId)
        throw refuse(13109, `还差 ${PIECES_PER_LANTERN - pieces.count} 片，就能拼成一盏廊灯`);
      const room = roomFor(params.optionalText(owned.roomId), receiverId);
      const receiver = receiverOf(receiverId, person);
      const gift = rooms.gifts.find(({ id }) => id === itemId);
      if (!gift) throw refuse(WRONG_CALL, 'nothing to give away');
      // The item itself pays for the gift, so this method checks and takes no coins. Outside a
      // room the receiver is still credited with the usual price.
      take();
      if (room) rooms.show(room, person, gift, count, { to: receiver });
      else tellReceiver(person, receiver, gift, count);
    },
  };
};
