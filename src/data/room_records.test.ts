/*
 * Feeds small hand-made maps to the readers of a room's detail, entry reply, pinned goal and list
 * rows. Keys come from the wire tables, so a renamed key does not break the tests. They fix which
 * gaps read as null or empty and which throw an error that names the key.
 */
import { expect, test } from 'vitest';
import { readPinnedGoal, readRoomDetail, readRoomEntryReply } from './room_detail.ts';
import { readCategoryUserEntry, readNumberedText, readRoomMode } from './room_lists.ts';
import { roomListWire as listed, profileWire, roomDetailWire as wire } from './wire.ts';

test('a room with no more than its id and host', () => {
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  const bare = { boxes: null, notices: [], wishes: [], qrText: null, coverUrl: null };
  expect(readRoomDetail(map)).toEqual({ id: '5', server: { host: '', port: '' }, ...bare });
  expect(() => readRoomDetail({ [wire.roomId]: '5' })).toThrow(profileWire.userId);
  // An optional text may be missing, but a number in its place is refused, not turned into text.
  expect(() => readRoomDetail({ ...map, [wire.port]: 80 })).toThrow(wire.port);
});

test('boxes are told whole or not at all', () => {
  // Lacks the id, so `readRoomBoxes` throws and `readOrNull` turns that into null; the room itself
  // can still be read.
  const boxes = { [wire.title]: '宝箱', [wire.opensAt]: 0, [wire.count]: 1, [wire.coins]: 20 };
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  expect(readRoomDetail({ ...map, [wire.boxes]: boxes }).boxes).toBeNull();
  expect(readRoomDetail({ ...map, [wire.boxes]: { ...boxes, [wire.id]: 3 } }).boxes?.coins).toBe(20);
});

test('reads what a room sends to someone who comes in', () => {
  expect(readRoomEntryReply({})).toEqual({ lines: null, effectsOff: false, chatOff: false });
  // A line may be JSON text or no map at all: 5 becomes an empty map and keeps its place in the
  // list. The flag is accepted as text, in capitals too.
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

test("reads the rows of a room's lists", () => {
  const choice = { [listed.code]: 3, [listed.label]: '骚扰', [listed.unit]: '' };
  expect(readNumberedText(choice)).toEqual({ code: 3, label: '骚扰' });
  // The unit is not part of the result, yet a wrong type in it still refuses the row.
  expect(() => readNumberedText({ ...choice, [listed.unit]: 5 })).toThrow(listed.unit);
  const ranked = { [listed.user]: { [profileWire.userId]: '7' }, [listed.place]: 1, [listed.score]: 90 };
  expect(readCategoryUserEntry(ranked)).toMatchObject({ user: { id: '7' }, place: 1, score: 90 });
  // Code 4 has a member; 9 has none and falls back instead of throwing.
  expect([4, 9].map((mode) => readRoomMode({ [listed.mode]: mode }).name)).toEqual(['goal', 'unknown']);
});
