/*
 * Reads one minimal list entry and variations of it, to fix the defaults, the fallbacks for empty
 * texts and the refusal of unknown kinds.
 */
import { expect, test } from 'vitest';
import { profileWire } from '../people/wire.ts';
import { readFeedEntry } from './feed_entry.ts';
import { feedEntryWire as wire } from './wire.ts';

/**
 * Room id, host id and a known kind are all that an entry needs.
 */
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
  // Empty texts count as missing here, so nickname and host picture step in.
  const unnamed = { ...entry, [profileWire.displayName]: '', [profileWire.nickname]: '阿灯' };
  const uncovered = { ...unnamed, [wire.coverUrl]: '', [profileWire.avatarUrl]: 'https://a.example/1.webp' };
  expect(readFeedEntry(uncovered)).toMatchObject({
    host: { displayName: '阿灯' },
    coverUrl: 'https://a.example/1.webp',
  });
  expect(() => readFeedEntry({ ...entry, [wire.kind]: 5 })).toThrow(wire.kind);
});
