/*
 * Checks how a person in a live room is read from the room server's keys, who counts as notable
 * and how people are sorted. Most cases add a few members to a map that holds just a user id and
 * compare only the members they name, so defaults fill in the rest.
 */
import { expect, test } from 'vitest';
import { roomMessageWire } from '../rooms/wire.ts';
import { compareUserRank, isNotableUser, newUserInfoFromProfile, readUserInfoFromJson } from './user_info.ts';
import { newUserProfile } from './user_profile.ts';
import { roomUserWire as wire } from './wire.ts';

const noItems = { labelId: null, badgeId: null, avatarFrameId: null, bubbleId: null };

test('the keys of a person and of room messages are all different', () => {
  const keys = [...Object.values(wire), ...Object.values(roomMessageWire)];
  const shared = new Set([wire.noLabel, roomMessageWire.officialId]); // values, not keys
  // `indexOf` finds the first place of a key, so a key at a later place is a repeated one.
  expect(keys.filter((key, at) => keys.indexOf(key) !== at && !shared.has(key as '0'))).toEqual([]);
});

test('reads a person of whom the room server sends only the id', () => {
  // The label is -1 because a missing label key differs from `noLabel`, which the reader takes as
  // a label worn but not known.
  const person = newUserInfoFromProfile(newUserProfile({ id: '7', equipped: { ...noItems, labelId: -1 } }));
  expect(readUserInfoFromJson({ [wire.userId]: '7' })).toEqual(person);
  expect(person).toMatchObject({ priorityScore: 0, rank: { level: 0, points: 0, bonus: 0 } });
});

/**
 * The first has another kind and the second no id, so the search passes over both and ends at 7.
 */
const frames = [
  { [wire.wornKind]: 2, [wire.wornId]: 5 },
  { [wire.wornKind]: 1 },
  { [wire.wornKind]: 1, [wire.wornId]: 7 },
];

test.each([
  ['the second name of a key', { [wire.picture]: 'a.webp' }, { avatarUrl: 'a.webp' }],
  ['numbers written as texts', { [wire.nameDecorationId]: '12' }, { nameDecorationId: 12 }],
  ['the score as a text', { [wire.priorityScore]: '12' }, { priorityScore: 12 }],
  ['the first frame that is worn', { [wire.worn]: frames }, { equipped: { avatarFrameId: 7 } }],
  ['no label', { [wire.label]: wire.noLabel }, { equipped: { labelId: null } }],
  ['points that are none', { [wire.rankPoints]: '5' }, { rank: { points: 0 } }],
  ['a banner', { [wire.entrance]: { [wire.bannerId]: 3 } }, { bannerId: 3 }],
  ['a banner that is no map', { [wire.entrance]: 3 }, { bannerId: null }],
])('reads for a person in a room %s', (_, members, expected) => {
  expect(readUserInfoFromJson({ [wire.userId]: '7', ...members })).toMatchObject(expected);
});

test.each([wire.rankLevel, wire.rankBonus, wire.displayName])('rejects %s of the wrong type', (key) => {
  // The error must name the key, which `toThrow` looks for within its message.
  expect(() => readUserInfoFromJson({ [wire.userId]: '7', [key]: true })).toThrow(key);
});

// The second case stays just below the limits, with grade 2 of 3 and level 1 of 2, and shows that
// `vip` does not count.
test.each([
  [false, {}],
  [false, { [wire.grade]: 2, [wire.rankLevel]: 1, [wire.vip]: true }],
  [true, { [wire.grade]: 3 }],
  [true, { [wire.hidden]: true }],
  [true, { [wire.rankLevel]: 2 }],
  [true, { [wire.rankBonus]: 1 }],
  [true, { [wire.honorCount]: 1 }],
  [true, { [wire.secondEffectId]: 1 }],
])('is notable: %s for %j', (notable, members) => {
  expect(isNotableUser(readUserInfoFromJson({ [wire.userId]: '7', ...members }))).toBe(notable);
});

test('of people with the same rank and grade, members come first, whether or not they hide who they are', () => {
  const [masked, higher, member] = [{ masked: true }, { level: 5 }, { vip: true }].map((more, at) =>
    newUserInfoFromProfile(newUserProfile({ id: `${at}`, ...more })),
  );
  // The three tie on rank, score and grade, so `vip` decides before the level of 5 is compared;
  // being masked is no criterion.
  expect([masked!, higher!, member!].sort(compareUserRank)).toEqual([member, higher, masked]);
});
