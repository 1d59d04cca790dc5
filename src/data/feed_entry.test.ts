/*
 * Checks the readers of room records, both for the values they produce and for the field name in
 * the error when a value does not fit.
 */
import { expect, test } from 'vitest';
import { readFeedEntry } from './feed_entry.ts';
import { readPinnedState } from './room_events.ts';
import { readNumberedText, readRoomMode } from './room_lists.ts';
import { profileWire, roomEventPayloadWire, roomListWire, feedEntryWire as wire } from './wire.ts';

/**
 * The host's id lies in the same flat record as the fields of the room.
 */
const entry = { [wire.roomId]: '9001', [profileWire.userId]: '7', [wire.kind]: 1 };

test('reads a room in a list', () => {
  expect(readFeedEntry(entry)).toMatchObject({
    id: '9001',
    host: { id: '7' },
    kind: { name: 'voice' },
    inCall: false,
    hasBoxes: false,
    tagged: null,
  });
  expect(() => readFeedEntry({ ...entry, [wire.kind]: 5 })).toThrow(wire.kind);
});

test('reads the small records of a room', () => {
  const { goal, reached, state } = roomEventPayloadWire;
  const pinned = { [goal]: 9, [reached]: 4 };
  expect([1, 2].map((value) => readPinnedState({ ...pinned, [state]: value }).active)).toEqual([false, true]);
  // An unlisted mode such as 77 is accepted as `unknown`, whereas the unlisted room kind 5 above
  // throws.
  expect(readRoomMode({ [roomListWire.mode]: 77 }).name).toBe('unknown');
  const numbered = { [roomListWire.code]: 1, [roomListWire.label]: 'a', [roomListWire.unit]: 2 };
  expect(() => readNumberedText(numbered)).toThrow(roomListWire.unit);
});
