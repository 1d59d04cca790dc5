/*
 * Exercises the contest readers on maps put together from shared pieces, so that each case can
 * leave out or spoil just one part. The snapshot reader tolerates a missing result but no broken
 * record; the single readers throw an error that names the offending key.
 */
import { expect, test } from 'vitest';
import { profileWire } from '../people/wire.ts';
import {
  readContestClose,
  readContestEnd,
  readContestStatus,
  readRoomCallSnapshot,
  readRoomOutcome,
  readRoomTally,
} from './room_contest.ts';
import { roomContestWire as wire } from './wire.ts';

const times = { [wire.startsAt]: 1, [wire.turnsAt]: 2, [wire.endsAt]: 3 };
const scores = { [wire.ownScore]: 5, [wire.peerScore]: 8 };
const contest = { [wire.id]: 4, [wire.peerId]: '9', ...times, ...scores };
/**
 * Kept apart from `contest`, because a result can be read only with these two values.
 */
const forfeit = { [wire.needed]: 1, [wire.given]: 0 };

test('a running contest has a result only when all of it can be read', () => {
  const tally = { ownScore: 5, peerScore: 8, ownGivers: [], peerGivers: [{ id: '7' }] };
  // A 3 in place of a list reads as no givers, not as an error.
  const givers = { [wire.ownGivers]: 3, [wire.peerGivers]: [{ [profileWire.userId]: '7' }] };
  const running = { id: 4, peerId: '9', startsAt: 1, turnsAt: 2, endsAt: 3, tally };
  const snapshot = (members: object) =>
    readRoomCallSnapshot({ [wire.contest]: { ...contest, ...givers, ...members } });
  // The outcome alone is not enough: the status lacks `needed` and `given`, so the whole result
  // becomes null while the tally remains.
  expect(snapshot({ [wire.outcome]: 2 })).toMatchObject({ ...running, result: null });
  expect(snapshot({ ...forfeit, [wire.outcome]: 2 })).toMatchObject({
    ...running,
    result: { outcome: { name: 'won' }, tally, status: { id: 4, needed: 1, given: 0 } },
  });
  expect(readRoomCallSnapshot({})).toBeNull();
  // The id is read outside `readOrNull`, so its absence refuses the snapshot.
  expect(() => snapshot({ [wire.id]: null })).toThrow(wire.id);
});

test('an unknown outcome code reads as `unknown`', () => {
  expect(readRoomOutcome({ ...contest, ...forfeit, [wire.outcome]: 7 }).outcome.name).toBe('unknown');
});

// Numbers and booleans sent as text, such as '4' and 'true', are refused, not converted.
test.each([
  ['a tally without its scores', () => readRoomTally({}), wire.ownScore],
  ['a status of no contest', () => readContestStatus({ ...forfeit, [wire.id]: '4' }), wire.id],
  [
    'an end that does not say what follows',
    () => readContestEnd({ [wire.id]: 4, [wire.keepsLayout]: 'true' }),
    wire.keepsLayout,
  ],
  ['a close without a reason', () => readContestClose({ [wire.id]: 4 }), wire.reason],
])('refuses %s', (_, read, key) => {
  expect(read).toThrow(key);
});
