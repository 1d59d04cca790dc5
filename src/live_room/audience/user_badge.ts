import { fillText } from '#core/text_table.ts';
import type { RoomRank, UserInfo } from '#data/people/user_info.ts';
import { texts as roomTexts, arrivalTexts as texts } from '../texts.ts';

/** The words of an entrance banner: by the person's title in the room, or else by grade. */
export function describeUserBadge(user: UserInfo): string {
  if (user.masked) return texts.masked;
  const bonus = [texts.bonus1, texts.bonus2, texts.bonus3][user.rank.bonus - 1];
  return (bonus ?? earnedTitle(user) ?? '') + entranceOf(user.grade ?? 0);
}

const MAX_LEVEL = 3;

/** The person's title in this room, if they have one. */
export function earnedTitle({ honorCount, rank }: Pick<UserInfo, 'honorCount' | 'rank'>): string | undefined {
  const knight =
    rank.bonus >= rank.level
      ? [texts.kept1, texts.kept2, texts.kept3][Math.min(rank.bonus, MAX_LEVEL) - 1]
      : [texts.rank1, texts.rank2, texts.rank3][Math.min(rank.level, MAX_LEVEL) - 1];
  return knight ?? [texts.honor1, texts.honor2, texts.honor3][(honorCount ?? 0) - 1];
}

const MAX_POINTS = 10;
const MIN_LASTING_POINTS = 3;

/** Badges of a friend of the room: how close, and for how long. */
export function friendBadges({ points, lasting }: RoomRank): string[] {
  if (points < 1) return [];
  const close = fillText(roomTexts.roomFriend, { points: Math.min(points, MAX_POINTS) });
  if (!lasting || points < MIN_LASTING_POINTS) return [close];
  return [close, fillText(roomTexts.lastingFriend, { rank: Math.min(Math.max(points - 4, 1), 6) })];
}

function entranceOf(grade: number): string {
  if (grade < 2) return texts.newcomer;
  if (grade < 10 || grade >= 100) return texts.regular; // the highest grades enter without a title as well
  if (grade < 36) return texts.friend;
  if (grade < 64) return texts.patron;
  return grade < 88 ? texts.star : texts.legend;
}
