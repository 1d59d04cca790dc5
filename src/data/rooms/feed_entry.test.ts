import { expect, test } from 'vitest';
import { profileWire } from '../people/wire.ts';
import { readFeedEntry } from './feed_entry.ts';
import { feedEntryWire as wire } from './wire.ts';

const entry = { [wire.roomId]: '9001', [profileWire.userId]: '7', [wire.kind]: 1 };

test('reads a live room of a list', () => {
  expect(readFeedEntry(entry)).toMatchObject({
    id: '9001',
    host: { id: '7' },
    kind: { name: 'voice' },
    inContest: false,
    hasBoxes: false,
    tagged: null,
  });
  expect(() => readFeedEntry({ ...entry, [wire.kind]: 5 })).toThrow(wire.kind);
});
