import { expect, test } from 'vitest';
import { readPinnedGoal, readRoomDetail, readRoomEntryReply } from './room_detail.ts';
import { readRoomUserProfile } from './room_user_profile.ts';
import { newUserProfile } from './user_profile.ts';
import { profileWire, roomUserWire, roomDetailWire as wire } from './wire.ts';

test('a room with no more than its id and host', () => {
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  const bare = { boxes: null, notices: [], wishes: [], qrText: null, coverUrl: null };
  expect(readRoomDetail(map)).toEqual({ id: '5', server: { host: '', port: '' }, ...bare });
  expect(() => readRoomDetail({ [wire.roomId]: '5' })).toThrow(profileWire.userId);
  expect(() => readRoomDetail({ ...map, [wire.port]: 80 })).toThrow(wire.port);
});

test('boxes are told whole or not at all', () => {
  const boxes = { [wire.title]: '宝箱', [wire.opensAt]: 0, [wire.count]: 1, [wire.coins]: 20 };
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  expect(readRoomDetail({ ...map, [wire.boxes]: boxes }).boxes).toBeNull();
  expect(readRoomDetail({ ...map, [wire.boxes]: { ...boxes, [wire.id]: 3 } }).boxes?.coins).toBe(20);
});

test('reads what a room sends to someone who comes in', () => {
  expect(readRoomEntryReply({})).toEqual({ lines: null, effectsOff: false, chatOff: false });
  expect(readRoomEntryReply({ [wire.lines]: ['{"a":1}', 5], [wire.effectsOff]: 'TRUE' })).toEqual({
    lines: [{ a: 1 }, {}],
    effectsOff: true,
    chatOff: false,
  });
  expect(readPinnedGoal({ [wire.pinned]: { [wire.goal]: 9 } })).toBeNull();
  expect(readPinnedGoal({ [wire.pinned]: { [wire.goal]: 9, [wire.reached]: 4 } })).toEqual({
    goal: 9,
    reached: 4,
  });
});

test('no two members of a person in a room share a key', () => {
  const keys = Object.values(roomUserWire);
  expect(new Set(keys).size).toBe(keys.length);
});

test('reads a person in a room', () => {
  const { userId, picture, label, noLabel, worn, wornKind, wornId, nameDecorationId } = roomUserWire;
  const noItems = { labelId: null, badgeId: null, avatarFrameId: null, bubbleId: null };
  expect(readRoomUserProfile({ [userId]: '7' })).toEqual(
    newUserProfile({ id: '7', equipped: { ...noItems, labelId: -1 } }),
  );
  const frames = [{ [wornKind]: 2, [wornId]: 5 }, { [wornKind]: 1 }, { [wornKind]: 1, [wornId]: 7 }];
  expect(
    readRoomUserProfile({
      [userId]: '7',
      [picture]: 'a.webp',
      [label]: noLabel,
      [worn]: frames,
      [nameDecorationId]: '12',
    }),
  ).toEqual(
    newUserProfile({
      id: '7',
      avatarUrl: 'a.webp',
      nameDecorationId: 12,
      equipped: { ...noItems, avatarFrameId: 7 },
    }),
  );
});
