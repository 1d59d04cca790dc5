import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, optionalText, readJsonList, requiredInt } from '#core/json.ts';
import { type CategoryUserEntry, readCategoryUserEntry } from '#data/rooms/room_lists.ts';
import { rankingWire as wire } from '../wire.ts';

/** The period that a ranking covers. The podium shows the first one. */
export const RankingCategory = enumeration('RankingCategory', {
  visit: { param: 'visit' },
  day: { param: 'day' },
  week: { param: 'week' },
  month: { param: 'month' },
  ever: { param: 'ever' },
});
export type RankingCategory = MemberOf<typeof RankingCategory>;

/** The signed-in person's own place in a ranking. */
export interface OwnRankSummary {
  /** Below 1: not ranked. */
  readonly rank: number;
  readonly score: number;
  readonly text: string | null;
}

export interface RankingPage {
  readonly own: OwnRankSummary;
  readonly items: readonly CategoryUserEntry[];
  readonly next: number;
}

export function readRankingReply(data: unknown): RankingPage {
  const map = decodeJsonMap(data);
  return {
    own: {
      rank: requiredInt(map, wire.ownPlace),
      score: requiredInt(map, wire.ownScore),
      text: optionalText(map, wire.ownText),
    },
    items: readJsonList(map[wire.items], readCategoryUserEntry),
    next: requiredInt(map, wire.next),
  };
}
