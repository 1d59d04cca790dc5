import { expect, test } from 'vitest';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { findCalleeVideo } from './callee_video.ts';

test.each([
  ['their own film', { videoUrl: 'film' }, 'room', { key: 'film', address: 'film' }, []],
  ['otherwise their room', {}, 'room', { key: 'room', address: 'stream' }, [[7, true]]],
  ['nothing when they hide who they are', { owner: { id: 'a', masked: true } }, 'room', null, []],
  ['nothing when the room has closed, and updates the list', {}, null, null, [[7, false]]],
])('shows for a person who takes calls: %s', async (_, about, roomId, place, updates) => {
  const entry = { id: 7, owner: { id: 'a' }, videoUrl: null, ...about } as CallEntryRecord;
  const calls: unknown[] = [];
  const found = await findCalleeVideo(
    entry,
    {
      findOrFetchById: async () => roomId,
      fetchCachedRecord: async (id) => ({ id, streamUrl: 'stream', entryPrice: null }) as never,
    },
    { replaceListItemById: (...change) => void calls.push(change) },
  );
  expect([found, calls]).toEqual([place, updates]);
});
