/*
 * Checks which decoration wins for a given profile and situation, and how picture and frame share
 * a square. Both tests are tables: the first runs each profile against one small catalogue and
 * compares a short name of the result, the second compares computed sizes.
 */
import { expect, test } from 'vitest';
import { type CatalogueEntry, DecorationPlace, DecorationReason } from '#data/config_list_bundle.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { type AvatarLook, findAvatarDecoration, fitAvatarSize } from './avatar_decoration.ts';

/**
 * The image address is made of reason and id, so an expected value such as `noble 3` tells which
 * entry was found.
 */
const entry = (reason: DecorationReason, id: number, more: Partial<CatalogueEntry> = {}): CatalogueEntry => ({
  place: DecorationPlace.avatar,
  reason,
  ids: [id],
  imageUrl: `${reason.name} ${id}`,
  movie: null,
  width: 300,
  height: 300,
  forMasked: null,
  ...more,
});
/**
 * Frame 7 has no width and no movie, so it cannot be drawn. Frame 6 is the only one marked for
 * masked people. Noble rank 3 has an entry while 4, 7 and 9 have none, which leads those to the
 * built-in frames and signs.
 */
const decorations = [
  entry(DecorationReason.equipped, 5, { place: DecorationPlace.seat }),
  entry(DecorationReason.equipped, 5),
  entry(DecorationReason.equipped, 6, { forMasked: true }),
  entry(DecorationReason.equipped, 7, { width: 0 }),
  entry(DecorationReason.noble, 3),
  entry(DecorationReason.grade, 120),
  entry(DecorationReason.knight, 2),
  entry(DecorationReason.knightBonus, 1),
];
/**
 * A bonus of 0 matches nothing, since ids below 1 are not looked up.
 */
const knight = (level: number, bonus = 0) => ({ rank: { level, bonus, points: 0, lasting: null } });
const wearing = (avatarFrameId: number) => ({
  equipped: { labelId: null, badgeId: null, bubbleId: null, avatarFrameId },
});

// Ranks above the limit are capped: noble 9 gives `nobleFrame 7`, and knight 5 gives `knightFrame
// 3`. A masked person's frame needs both an entry made for it and `decorationsHidden` being
// exactly false; an unset value is not enough.
test.each<[string, Partial<UserProfile>, AvatarLook, string | null]>([
  ['what was chosen before what was earned', { ...wearing(5), nobleId: 3 }, {}, 'equipped 5'],
  ['a frame without a size is none', { ...wearing(7), nobleId: 3 }, {}, 'noble 3'],
  ['a high noble rank has a frame in any case', { nobleId: 9, grade: 120 }, {}, 'nobleFrame 7'],
  ['a low one has a sign', { nobleId: 4, grade: 120 }, {}, 'nobleBadge 4'],
  [
    'where there are no signs the frame of the grade',
    { nobleId: 4, grade: 120, vip: true },
    { badges: false },
    'grade 120',
  ],
  ['a member has a sign', { vip: true }, {}, 'vipBadge'],
  ['a grade alone has none of its own', { grade: 99 }, {}, null],
  ['in a room: how long a knight', wearing(5), { inRoom: knight(2, 1) }, 'knightBonus 1'],
  ['in a room: a knight', wearing(5), { inRoom: knight(2) }, 'knight 2'],
  ['in a room: a knight in any case', wearing(5), { inRoom: knight(5) }, 'knightFrame 3'],
  ['in a room: none of them', wearing(5), { inRoom: knight(0) }, 'equipped 5'],
  ['in a room: who gave most', {}, { inRoom: { honorCount: 2 } }, 'honorBadge 2'],
  ['on a podium: only the frame of the place', wearing(5), { masked: true, podium: 2 }, 'podiumFrame 2'],
  [
    'masked: only what is made for it',
    { ...wearing(6), decorationsHidden: false },
    { masked: true },
    'equipped 6',
  ],
  ['masked: nothing else', { ...wearing(5), decorationsHidden: false, nobleId: 7 }, { masked: true }, null],
  ['masked: nobody said that it may show', wearing(6), { masked: true }, null],
])('%s', (_, profile, look, expected) => {
  const found = findAvatarDecoration({ decorations }, newUserProfile({ id: '7', ...profile }), look);
  // Other kinds are named by their values, so `{ kind: 'nobleBadge', rank: 4 }` becomes
  // `nobleBadge 4`. Null stays null.
  const name = found?.kind === 'frame' ? found.entry.imageUrl : found && Object.values(found).join(' ');
  expect(name).toBe(expected);
});

// The first frame measures 1 by 1.25 pictures, so its height limits the picture to 100 / 1.25 =
// 80. In the last row 120 / 1.25 = 96 would fit, but the picture does not grow beyond its 40.
test.each([
  [100, 100, { width: 240, height: 300 }, { picture: 80, width: 80, height: 100 }],
  [100, 120, { width: 300, height: 300 }, { picture: 96, width: 120, height: 120 }],
  [40, 120, { width: 300, height: 300 }, { picture: 40, width: 50, height: 50 }],
])('a picture of %d in a place of %d', (size, place, frame, fitted) => {
  expect(fitAvatarSize(size, place, frame)).toEqual(fitted);
});
