/*
 * Feeds server updates to a room and compares the order of the listed ids after people are added,
 * replaced and removed.
 */
import { expect, test } from 'vitest';
import { newUserInfoFromProfile, type UserInfo } from '#data/people/user_info.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { roomEventPayloadWire as wire } from '#data/rooms/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { RoomUserListModel } from './room_user_list_model.ts';

const user = (id: string, more: Partial<UserInfo> = {}) => ({
  ...newUserInfoFromProfile(newUserProfile({ id })),
  ...more,
});

test('lists each person once, by rank, until they leave or are removed', async () => {
  const { room, receive } = new TestRoom();
  releaseAfterTest(room);
  const { users } = releaseAfterTest(new RoomUserListModel(room));
  const order = () => users.value.map(({ id }) => id).join('');
  room.start();
  // Waiting one macrotask lets promise callbacks that are already queued run before the first
  // update arrives.
  await new Promise((resolve) => setTimeout(resolve));

  receive({ audience: [user('a'), user('b', { priorityScore: 5 })] });
  receive({ arrivals: [user('c'), user('d', { grade: 9 })] });
  // `b` leads by priority and `d` follows by grade; `a` and `c` tie, so they keep the order in
  // which they came.
  expect(order()).toBe('bdac');
  receive({ audience: [user('c', { rank: { level: 1, points: 0, bonus: 0, lasting: null } })] });
  expect(order()).toBe('cbda');
  // `x` was never listed, so its departure changes nothing.
  receive({ departures: ['b', 'x'] });
  const removal = { [wire.userId]: 'd', [wire.notice]: '' };
  // The empty payload names nobody and is skipped, while the removal of `d` beside it still takes
  // effect.
  receive({
    events: [
      { kind: 'removal', payload: {} },
      { kind: 'removal', payload: removal },
    ],
  });
  expect(order()).toBe('ca');
});
