/*
 * Checks which badges `UserBadgeRow` shows, in what order and colours, and which of them are
 * buttons. Most tests share one person who has nearly every badge, and lend a `CurrentUserStore`
 * that knows the person's label. Text is compared as one joined string, so a lost, added or moved
 * badge changes it. Colours and fit are read from the real layout and styles of the browser.
 */
import { expect, test, vi } from 'vitest';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { readCurrentUserProfile } from '#data/people/current_user_profile.ts';
import { Gender, newUserProfile } from '#data/people/user_profile.ts';
import { currentUserWire as wire } from '#data/people/wire.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { texts } from '../texts.ts';
import { UserBadgeRow } from './user_badge_row.tsx';

/**
 * The label's id of 3 matches the person's `labelId`. Without this entry the row would show a star
 * in place of the text.
 */
const settings = readCurrentUserProfile({ [wire.labels]: [{ [wire.id]: 3, [wire.text]: '夜猫子' }] });
const holders = new HolderScope().lend(CurrentUserStore, {
  profile: new ValueHolder(settings),
} as unknown as CurrentUserStore);

/**
 * The birthday is the last day of the year, so that the expected 20 holds on any day: the age is a
 * difference of calendar years. A count of completed years would give 19 until that day.
 */
const person = newUserProfile({
  id: '7',
  gender: Gender.female,
  birthday: new Date(new Date().getFullYear() - 20, 11, 31),
  vip: true,
  vipLevel: 130,
  grade: 120,
  level: 12,
  certified: true,
  equipped: { labelId: 3, badgeId: null, avatarFrameId: null, bubbleId: null },
});

// The first string reads 20, the label, member level 130, grade 99 and Lv.12: a grade of 120 is
// shown as 99. The certified badge adds no text. The fourth row asks for the level before the
// gender, which shows that the order of `kinds` decides.
test.each([
  ['all that the profile has', {}, '20夜猫子13099Lv.12'],
  ['the badge of a room', { fan: { label: '小满家', tier: 3, level: 12 } }, '20夜猫子13099Lv.12小满家'],
  ['no grade', { withoutGrade: true }, '20夜猫子130Lv.12'],
  ['only the requested kinds', { kinds: ['level', 'gender'] as const }, 'Lv.1220'],
  ['none for a masked person', { masked: true }, ''],
])('shows badges: %s', (_, props, shown) => {
  releaseAfterTest(holders);
  const view = render(
    <HolderProvider scope={holders}>
      <UserBadgeRow profile={person} {...props} />
    </HolderProvider>,
  );
  expect(view.element().textContent).toBe(shown);
});

test.each([
  ['#FFC24F', 'rgb(17, 17, 17)'],
  ['#FE2C55', 'rgb(255, 255, 255)'],
])('a readable text colour on %s', (color, ink) => {
  const label = { [wire.id]: 3, [wire.text]: '桂花酒', [wire.color]: color };
  const profile = new ValueHolder(readCurrentUserProfile({ [wire.labels]: [label] }));
  const scope = releaseAfterTest(new HolderScope()).lend(CurrentUserStore, { profile } as never);
  const view = render(
    <HolderProvider scope={scope}>
      <UserBadgeRow profile={person} kinds={['label']} />
    </HolderProvider>,
  );
  expect(getComputedStyle(view.getByText('桂花酒').element()).color).toBe(ink);
});

// 49 and 50 sit on both sides of a change of colours, and 999 tests a very high level. A member
// without a level gets no gradient.
test.each([
  [null, 'none'],
  [49, 'rgb(255, 199, 113), rgb(255, 107, 19)'],
  [50, 'rgb(107, 246, 127), rgb(38, 201, 99)'],
  [130, 'rgb(97, 218, 247), rgb(33, 128, 211)'],
  [999, 'rgb(146, 167, 252), rgb(95, 86, 243)'],
])('a member of level %s has a badge of these colours: %s', (vipLevel, colors) => {
  const view = render(<UserBadgeRow profile={{ ...person, vipLevel }} kinds={['vip']} />);
  // Without a level the badge carries the general member text instead of a number.
  const badge = view.getByText(String(vipLevel ?? texts.vip)).element();
  expect(getComputedStyle(badge).backgroundImage).toContain(colors);
});

test.each([
  [110, ['20', '夜猫子']],
  [20, []],
])('on one line of %s px, the badges that do not fit are left out', (width, fitting) => {
  releaseAfterTest(holders);
  const view = render(
    <HolderProvider scope={holders}>
      <div style={{ width }}>
        <UserBadgeRow profile={person} oneLine />
      </div>
    </HolderProvider>,
  );
  const row = view.element().querySelector('.user-badges')!.getBoundingClientRect();
  // Badges that do not fit are still in the document but lie below the row's lower edge, so their
  // position has to be compared, not their presence.
  const seen = [...view.element().querySelectorAll('.user-badges > *')]
    .filter((badge) => badge.getBoundingClientRect().top < row.bottom)
    .map((badge) => badge.textContent);
  expect(seen).toEqual(fitting);
});

// Of the two kinds shown, gender has no page, so exactly one button is expected even though
// `onPress` is given. Neither kind reads a store, so no holders are lent.
test('a badge that opens a page is a button', async () => {
  const onPress = vi.fn();
  const view = render(<UserBadgeRow profile={person} kinds={['gender', 'level']} onPress={onPress} />);
  expect(view.getByRole('button').elements()).toHaveLength(1);
  await view.getByRole('button', { name: 'Lv.12' }).click();
  expect(onPress).toHaveBeenCalledWith('level');
});
