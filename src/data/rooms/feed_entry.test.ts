import { expect, test } from 'vitest';
import { profileWire, roomEventPayloadWire, roomListWire, feedEntryWire as wire } from '../wire.ts';
import { readFeedEntry } from './feed_entry.ts';
import { readCallOfferChange } from './room_events.ts';
import { readNumberedText, readRoomMode } from './room_lists.ts';

const entry = { [wire.roomId]: '9001', [profileWire.userId]: '7', [wire.kind]: 1 };

test('reads a live room of a list', () => {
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

test('reads the small records that belong to a room', () => {
  const { calleeId, price, state } = roomEventPayloadWire;
  const offer = { [calleeId]: 9, [price]: 4 };
  const changes = [1, 2].map((value) => readCallOfferChange({ ...offer, [state]: value }));
  expect(changes).toEqual([null, { calleeId: 9, price: 4 }]);
  expect(readRoomMode({ [roomListWire.mode]: 77 }).name).toBe('unknown');
  const numbered = { [roomListWire.code]: 1, [roomListWire.label]: 'a', [roomListWire.unit]: 2 };
  expect(() => readNumberedText(numbered)).toThrow(roomListWire.unit);
});
