/*
 * Checks the readers of room details, entry replies, call offers and list rows with small maps.
 * `readRoomDetail` takes the host's profile from the same map as the room, so the rooms that
 * should be readable carry a user id too. Parts are left out or spoiled to show which become null
 * or empty and which make the whole read throw.
 */
import { expect, test } from 'vitest';
import { profileWire } from '../people/wire.ts';
import { readCallOffer, readRoomDetail, readRoomEntryReply } from './room_detail.ts';
import { readCallOfferChange } from './room_events.ts';
import { readCategoryUserEntry, readRoomMode } from './room_lists.ts';
import { roomListWire as listed, roomEventPayloadWire, roomDetailWire as wire } from './wire.ts';

test('reads a room that has only an id and a host', () => {
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  const bare = {
    boxes: null,
    promoEntries: [],
    toolEntries: [],
    qrText: null,
    coverUrl: null,
    fans: new Map(),
  };
  expect(readRoomDetail(map)).toEqual({ id: '5', server: { host: '', port: '' }, ...bare });
  // The profile is read just to be checked, and its failure rejects the room.
  expect(() => readRoomDetail({ [wire.roomId]: '5' })).toThrow(profileWire.userId);
  // A missing port becomes an empty text, but one of the wrong type throws.
  expect(() => readRoomDetail({ ...map, [wire.port]: 80 })).toThrow(wire.port);
});

test('ignores incomplete boxes', () => {
  // Lacks the id, so `readRoomBoxes` throws and `readOrNull` turns that into null; the rest of the
  // room is still read.
  const boxes = { [wire.title]: '宝箱', [wire.opensAt]: 0, [wire.count]: 1, [wire.coins]: 20 };
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  expect(readRoomDetail({ ...map, [wire.boxes]: boxes }).boxes).toBeNull();
  expect(readRoomDetail({ ...map, [wire.boxes]: { ...boxes, [wire.id]: 3 } }).boxes?.coins).toBe(20);
});

test('reads the badges of a room’s fans', () => {
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  // Person 9 has level 0 and the text of person 10 counts as 0, so both fall below 1 and only 8
  // keeps a badge.
  const fans = { [wire.label]: '小满家', [wire.tier]: 2, [wire.levels]: { 8: 3, 9: 0, 10: 'x' } };
  const badges = new Map([['8', { label: '小满家', tier: 2, level: 3 }]]);
  expect(readRoomDetail({ ...map, [wire.fans]: fans }).fans).toEqual(badges);
  expect(readRoomDetail({ ...map, [wire.fans]: { ...fans, [wire.label]: '' } }).fans.size).toBe(0);
});

test('reads the pictures at both edges of a room, with their link and report id', () => {
  const map = { [wire.roomId]: '5', [profileWire.userId]: '7' };
  const entry = { [wire.iconUrl]: 'a.webp', [wire.link]: 'https://a.example' };
  const detail = readRoomDetail({
    ...map,
    [wire.promoEntries]: [{ ...entry, [wire.id]: 'fair' }],
    [wire.toolEntries]: [{ ...entry, [wire.number]: 3 }],
  });
  const read = { iconUrl: 'a.webp', link: 'https://a.example' };
  expect([detail.promoEntries, detail.toolEntries]).toEqual([
    [{ ...read, entryId: 'fair' }],
    [{ ...read, entryId: 'tool_3' }],
  ]);
});

test('reads what the room server sends to someone who enters', () => {
  expect(readRoomEntryReply({})).toEqual({ lines: null, effectsOff: false, chatOff: false });
  // A line may be JSON text; the 5 becomes an empty map and is not dropped.
  expect(readRoomEntryReply({ [wire.lines]: ['{"a":1}', 5], [wire.effectsOff]: 'TRUE' })).toEqual({
    lines: [{ a: 1 }, {}],
    effectsOff: true,
    chatOff: false,
  });
  expect(readCallOffer({ [wire.callOffer]: { [wire.calleeId]: 9 } })).toBeNull();
  expect(readCallOffer({ [wire.callOffer]: { [wire.calleeId]: 9, [wire.price]: 4 } })).toEqual({
    calleeId: 9,
    price: 4,
  });
});

test('reads whether the host takes calls now', () => {
  const { calleeId, price, state } = roomEventPayloadWire;
  // State 2 means that calls are taken; 1 gives null although both numbers are present.
  const changes = [1, 2].map((value) => readCallOfferChange({ [calleeId]: 9, [price]: 4, [state]: value }));
  expect(changes).toEqual([null, { calleeId: 9, price: 4 }]);
});

test("reads the rows of a room's lists", () => {
  const ranked = { [listed.user]: { [profileWire.userId]: '7' }, [listed.place]: 1, [listed.score]: 90 };
  expect(readCategoryUserEntry(ranked)).toMatchObject({ user: { id: '7' }, place: 1, score: 90 });
  // No mode has code 9, so it falls back to `unknown`.
  expect([4, 9].map((mode) => readRoomMode({ [listed.mode]: mode }).name)).toEqual(['finds', 'unknown']);
});
