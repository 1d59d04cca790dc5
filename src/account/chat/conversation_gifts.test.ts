/*
 * Runs `ConversationGifts` against a mocked wallet, a fake gateway and a profile lookup that knows
 * the peer or nobody. `open` builds a fresh set for each test and collects the emitted events, so
 * a test can compare what was sent with what was announced.
 */
import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { readAccountUserFromMap } from '#data/people/account_record.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { profileWire } from '#data/people/wire.ts';
import { FakeGateway, refusal } from '#testing/fake_gateway.ts';
import { newGift } from '#testing/gifts.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { GiftSendScene } from '../coins/wallet_store.ts';
import { ownedItemRequests as wire } from '../wire.ts';
import { ConversationGifts } from './conversation_gifts.ts';

const rose = newGift();
const umbrella: OwnedItem = {
  id: 5,
  name: '油纸伞',
  imageUrl: '',
  kind: 1,
  count: 3,
  featured: false,
  note: null,
  expiresAt: null,
};
const self = readAccountUserFromMap({ [profileWire.userId]: '1' });
/**
 * The two ids differ on purpose: a receiver of `c7` instead of `7` would make the tests fail.
 */
const peer = newUserProfile({ id: '7', aliasId: 'c7' });

/**
 * With `known` false the lookup resolves to an empty map instead of rejecting.
 */
function open(known: boolean) {
  const sendGift = vi.fn(async (_: object, _source: string) => {});
  const gateway = new FakeGateway({ [wire.usePath]: null });
  const gifts = releaseAfterTest(
    new ConversationGifts('c7', {
      wallet: { sendGift },
      gateway,
      profiles: { fetchUserProfilesByIds: async () => new Map(known ? [['c7', peer]] : []) },
      account: { accountRecord: new ValueHolder(self) },
    }),
  );
  const events: unknown[] = [];
  gifts.events.listen((event) => events.push(event));
  return { gifts, gateway, sendGift, events };
}

test('sends a gift to the peer, and adds a line once it was given', async () => {
  const { gifts, sendGift, events } = open(true);
  // Refuses the first call only; the second falls back to the mock that resolves, so the same
  // arguments cover both outcomes.
  sendGift.mockRejectedValueOnce(refusal(16002));
  await expect(gifts.sendItemToPeer(rose, 2, 'chat')).rejects.toThrow();
  expect(events).toEqual([]);
  await gifts.sendItemToPeer(rose, 2, 'chat');
  const gift = { scene: GiftSendScene.person, item: rose, count: 2, receiverIds: ['7'], combo: false };
  expect(sendGift).toHaveBeenLastCalledWith(gift, 'chat');
  // One event after two tries: the refused one has added none.
  expect(events).toEqual([{ giftId: 1, giftCount: 2, sender: self }]);
});

test('sends an item from the bag to the peer', async () => {
  const { gifts, gateway } = open(true);
  await gifts.submitPeerRequest(umbrella, 2);
  // The array must also match in length, so this proves that exactly one request went out.
  expect(gateway.paramsOf(wire.usePath)).toMatchObject([
    { [wire.itemId]: 5, [wire.count]: 2, [wire.receiverId]: '7' },
  ]);
});

test('sends nothing to an unknown person', async () => {
  const { gifts, sendGift } = open(false);
  await expect(gifts.sendItemToPeer(rose, 1, 'chat')).rejects.toThrow('找不到这个人');
  // The receiver is looked up before the wallet is called, so a failed lookup costs nothing.
  expect(sendGift).not.toHaveBeenCalled();
});
