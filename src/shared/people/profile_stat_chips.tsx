/*
 * Draws up to three gradient chips for a person: their grade and their places in two rankings.
 * `findStats` decides which of the three exist, and both exported functions go through it, so a
 * caller that asks `hasStatChips` first gets the same answer as the drawing. Pressing the grade
 * calls `onGrade`, while a ranking chip hands its own address to `onRank`.
 */
import type { UserProfile } from '#data/people/user_profile.ts';
import { Icon, type IconName } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { texts } from '../texts.ts';
import './profile_stat_chips.css';

/** The left and right colour, by the last digit of the grade. */
const gradeColors = [
  ['#e086ff', '#9e6aff'],
  ['#fae494', '#ffbe4f'],
  ['#95f9bc', '#5debb1'],
  ['#72f3e0', '#85f89c'],
  ['#a1edf8', '#6dcfff'],
  ['#ffd49e', '#ff9b65'],
  ['#ffb9c2', '#ff626e'],
  ['#ff9ef5', '#fe82ff'],
  ['#a984ff', '#675bfe'],
  ['#7db9ff', '#5b76fe'],
] as const;
/**
 * For a grade of 0 or below, which has no row in the table: -3 % 10 is -3 and would find nothing.
 * Grade 10 gives 0 and takes the first row, and grade 27 takes the row at index 7.
 */
const firstColors = ['#ffbe4f', '#fae494'] as const;

interface ProfileStatChipsProps {
  profile: Pick<UserProfile, 'grade' | 'ranks'>;
  onGrade: () => void;
  /** Opens the page of a ranking. */
  onRank: (url: string) => void;
}

/** A person's grade, and their places in the daily and monthly rankings. */
export function ProfileStatChips({ profile, onGrade, onRank }: ProfileStatChipsProps) {
  // A grade of 0 still gets a chip, so the grade is compared with null below. The rankings are
  // objects or null, so a plain truth test is enough for them, even for place 0.
  const { grade, day, month } = findStats(profile);
  return (
    <div class="profile-stat-chips">
      {grade !== null && (
        <StatChip
          icon="crown"
          label={texts.grade}
          value={grade}
          colors={grade > 0 ? gradeColors[grade % 10]! : firstColors}
          onPress={onGrade}
        />
      )}
      {day && (
        <StatChip
          icon="star"
          label={texts.dayRank}
          value={day.place}
          colors={['#9fdcff', '#6b8cff']}
          onPress={() => onRank(day.url)}
        />
      )}
      {month && (
        <StatChip
          icon="heart"
          label={texts.monthRank}
          value={month.place}
          colors={['#ff9e79', '#fe7b6a']}
          onPress={() => onRank(month.url)}
        />
      )}
    </div>
  );
}

/** Whether a profile has anything for `ProfileStatChips` to show. */
export function hasStatChips(profile: ProfileStatChipsProps['profile']): boolean {
  // Compares with null rather than testing for truth, so that a grade of 0 counts as something to
  // show.
  return Object.values(findStats(profile)).some((stat) => stat !== null);
}

function findStats({ grade, ranks }: ProfileStatChipsProps['profile']) {
  const { day, dayUrl, month, monthUrl } = ranks;
  // A place without an address is dropped, because its chip would have nothing to open. Place 5
  // with a null address gives null, just as a null place does.
  const ranked = (place: number | null, url: string | null) =>
    place === null || url === null ? null : { place, url };
  return {
    grade,
    day: ranked(day, dayUrl),
    month: ranked(month, monthUrl),
  };
}

interface StatChipProps {
  icon: IconName;
  label: string;
  value: number;
  colors: readonly [string, string];
  onPress: () => void;
}

function StatChip({ icon, label, value, colors: [left, right], onPress }: StatChipProps) {
  return (
    <Pressable onPress={onPress} style={{ background: `linear-gradient(90deg, ${left}, ${right})` }}>
      <Icon name={icon} size={18} filled />
      <span>
        {label}
        <b>{value}</b>
      </span>
    </Pressable>
  );
}
