/*
 * Checks how raw maps become profiles and how a changed copy counts its followers. The reading
 * table lays a few members over a map with only an id, then compares the whole result with a
 * profile that is null elsewhere, so a value that lands in the wrong member fails too. Some bad
 * values become null, others throw, and separate tables hold the two groups apart.
 */
import { expect, test } from 'vitest';
import {
  copyUserProfile,
  Gender,
  newUserProfile,
  readUserProfileFromMap,
  readUserProfileList,
} from './user_profile.ts';
import { profileWire as wire } from './wire.ts';

/**
 * The id has to be text: the same key with the number 7 is among the rejected maps below.
 */
const mia = { [wire.userId]: '7' };

test('a profile with only an id has no other values', () => {
  expect(readUserProfileFromMap(mia)).toEqual(newUserProfile({ id: '7' }));
  // The reader takes JSON text as well as a map, with the same result.
  expect(readUserProfileFromMap(JSON.stringify(mia))).toEqual(newUserProfile({ id: '7' }));
});

test.each([
  [
    'the second name of a member counts when the first has nothing',
    { [wire.avatarUrl]: null, [wire.headImage]: 'a.webp' },
    { avatarUrl: 'a.webp' },
  ],
  [
    'a name without characters that turn round what stands behind it',
    { [wire.displayName]: '\u202Emia\u2069' },
    { displayName: 'mia' },
  ],
  ['a gender', { [wire.gender]: 'female' }, { gender: Gender.female }],
  ['an unknown gender', { [wire.gender]: 'other' }, { gender: null }],
  ['a birthday is a local day', { [wire.birthday]: '1998-04-12' }, { birthday: new Date(1998, 3, 12) }],
  ['a birthday that is no date', { [wire.birthday]: 'soon' }, { birthday: null }],
  ['a name decoration written as a text', { [wire.nameDecorationId]: '12' }, { nameDecorationId: 12 }],
  ['a card skin with a fraction', { [wire.cardSkinId]: 12.9 }, { cardSkinId: 12 }],
  ['a card skin written as a text', { [wire.cardSkinId]: '12' }, { cardSkinId: null }],
  [
    'one member hides both the person and the decorations',
    { [wire.incognito]: true },
    { masked: true, decorationsHidden: true },
  ],
  [
    'worn things under their third name',
    { [wire.label]: 4 },
    { equipped: { labelId: 4, badgeId: null, avatarFrameId: null, bubbleId: null } },
  ],
])('reads %s', (_, members, expected) => {
  expect(readUserProfileFromMap({ ...mia, ...members })).toEqual({
    ...newUserProfile({ id: '7' }),
    ...expected,
  });
});

// A birthday of 'soon' is text and gives null, but the number 5 throws, because the text is read
// before the date is parsed.
test.each([
  ['no id', {}],
  ['an id that is a number', { [wire.userId]: 7 }],
  ['a birthday that is a number', { ...mia, [wire.birthday]: 5 }],
  ['a name that is a number', { ...mia, [wire.displayName]: 5 }],
])('rejects a profile with %s', (_, map) => {
  expect(() => readUserProfileFromMap(map)).toThrow();
});

// The empty map in the first case has no id, so reading it throws; the list drops that entry and
// keeps the others in order.
test.each([
  ['a list', [mia, {}, { [wire.userId]: '8' }]],
  ['a map around it', { [wire.users]: [mia, { [wire.userId]: '8' }] }],
  ['a map with the other name', { [wire.users]: null, [wire.items]: [mia, { [wire.userId]: '8' }] }],
])('reads the profiles of %s', (_, answer) => {
  expect(readUserProfileList(answer).map(({ id }) => id)).toEqual(['7', '8']);
});

// The count moves only when `followed` goes from one known value to the other: false to true gives
// 5 + 1 = 6. From null it stays at 5, since it is unknown whether that number already includes the
// person. Zero is the floor, so 0 - 1 gives 0, and a null count stays null.
test.each([
  { before: false, count: 5, to: true, after: 6 },
  { before: true, count: 5, to: false, after: 4 },
  { before: true, count: 0, to: false, after: 0 },
  { before: false, count: 0, to: true, after: 1 },
  { before: true, count: 5, to: true, after: 5 },
  { before: null, count: 5, to: true, after: 5 },
  { before: false, count: null, to: true, after: null },
])('changes followed from $before to $to: $count followers become $after', ({ before, count, to, after }) => {
  const profile = newUserProfile({ id: '7', displayName: 'Mia', followed: before, followerCount: count });
  expect(copyUserProfile(profile, { followed: to })).toEqual({
    ...profile,
    followed: to,
    followerCount: after,
  });
  // Without changes, `followed` falls back to its old value and the count moves by 0.
  expect(copyUserProfile(profile, {})).toEqual(profile);
});
