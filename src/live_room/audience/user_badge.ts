import type { UserInfo } from '#data/user_info.ts';
import { arrivalTexts as texts } from '../texts.ts';

/** How the person comes into the room, by what they have earned there and by their grade. */
export function describeUserBadge(user: UserInfo): string {
  if (user.masked) return texts.masked;
  const bonus = [texts.bonus1, texts.bonus2, texts.bonus3][user.rank.bonus - 1];
  return (bonus ?? earnedTitle(user) ?? '') + entranceOf(user.grade ?? 0);
}

/** What the person is in this room, if anything. */
export function earnedTitle({ honorCount, rank }: Pick<UserInfo, 'honorCount' | 'rank'>): string | undefined {
  return (
    [texts.rank1, texts.rank2, texts.rank3][rank.level - 1] ??
    [texts.honor1, texts.honor2, texts.honor3][(honorCount ?? 0) - 1]
  );
}

function entranceOf(grade: number): string {
  if (grade < 2) return texts.newcomer;
  if (grade < 10 || grade >= 100) return texts.regular; // above all ranks one comes plainly
  if (grade < 36) return texts.friend;
  if (grade < 64) return texts.patron;
  return grade < 88 ? texts.star : texts.legend;
}
