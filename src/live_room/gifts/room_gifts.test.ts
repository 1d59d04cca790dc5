/*
 * Checks how gifts given to a room's host reach the room, the gateway and the private chat. Each
 * test builds a RoomGifts on a TestRoom and looks at what it left behind: notices collected in an
 * array or a mock, parameters that the gateway recorded, or the arguments of a spied send. The
 * clock is fake, so the pause that ends a row of gifts passes only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ownedItemRequests as wire } from '#account/wire.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { giftSources } from '#gifts/wire.ts';
import { newGift } from '#testing/gifts.ts';
import { TestRoom } from '#testing/test_room.ts';
import { RoomGifts } from './room_gifts.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('gifts in a row add one line to the private chat with the host, also when the person leaves', async () => {
  const { room, gateway, commands } = new TestRoom({ aliasId: 'h7' });
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  const told: unknown[] = [];
  const gifts = new RoomGifts(room, gateway, {
    addGiftNotice: async (peerId, { name }, count) => void told.push([peerId, name, count]),
  });
  for (const count of [1, 1, 10]) await gifts.giveGift(newGift(), count);
  await gifts.giveGift(newGift({ id: 2, name: '廊灯', tab: 11 }), 1); // only gifts outside the contest tab get a line
  expect(told).toEqual([]);
  // The pause runs out here, and 1 + 1 + 10 make the 12 of a single line. The contest gift given
  // last has neither joined the row nor ended it.
  vi.advanceTimersByTime(3000);
  expect(told).toEqual([['h7', '玫瑰', 12]]);
  await gifts.giveGift(newGift({ id: 3, name: '糖果' }), 2);
  // Three sends of the first gift, one of the contest gift and one of the third make five.
  expect(commands.filter((command) => command === 'refresh')).toHaveLength(5); // each gift refreshes the room
  // Not awaited, so that the release below comes while this send is still under way. Release tells
  // of the open row of two first. The last gift then finds the scope released and is told of at
  // once, without a pause.
  const last = gifts.giveGift(newGift({ id: 4, name: '灯火' }), 1);
  gifts.release();
  room.release();
  await last;
  expect(told.slice(1)).toEqual([
    ['h7', '糖果', 2],
    ['h7', '灯火', 1],
  ]);
});

test('an owned item goes to the host, with the room in which it is given', async () => {
  const { room, gateway } = new TestRoom();
  gateway.answer(wire.usePath, null);
  const gifts = new RoomGifts(room, gateway, undefined);
  await gifts.giveOwnedItem({ id: 5 } as OwnedItem, 2);
  expect(gateway.paramsOf(wire.usePath)).toEqual([
    expect.objectContaining({
      [wire.itemId]: 5,
      [wire.count]: 2,
      [wire.receiverId]: room.host.peek().id,
      [wire.roomId]: room.roomId,
    }),
  ]);
  gifts.release();
  room.release();
});

test('gifts in a call are reported as such, and add no line for a person whom it would name', async () => {
  const olderProfile = async (id: string) => newUserProfile({ id, aliasId: 'h7' });
  const { room, gateway } = new TestRoom({ aliasId: 'h7', masked: true }, olderProfile, { isCall: true });
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  const addGiftNotice = vi.fn(async () => {});
  const gifts = new RoomGifts(room, gateway, { addGiftNotice }, true);
  const send = vi.spyOn(room, 'sendWithAck');
  // The source passed here must lose against the one for calls, which the last constructor
  // argument turns on.
  await gifts.giveGift(newGift(), 1, giftSources.roomRanking);
  expect(send).toHaveBeenCalledWith(newGift(), 1, giftSources.privateCall);
  // Release ends the open row, so a notice would be due now if the host were not masked.
  gifts.release();
  expect(addGiftNotice).not.toHaveBeenCalled();
  room.release();
});
