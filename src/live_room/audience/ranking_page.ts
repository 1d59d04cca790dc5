import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { decodeJsonMap, optionalText, requiredInt } from '#core/json.ts';
import type { Page } from '#core/paged_list.ts';
import { type CategoryUserEntry, readCategoryUserEntry } from '#data/rooms/room_lists.ts';
import { readPage } from '#net/request_page.ts';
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

export interface RankingPage extends Page<CategoryUserEntry> {
  readonly own: OwnRankSummary;
}

/** Reads the page of a ranking that begins at `position`. */
export function readRankingReply(data: unknown, position: number): RankingPage {
  const map = decodeJsonMap(data);
  return {
    own: {
      rank: requiredInt(map, wire.ownPlace),
      score: requiredInt(map, wire.ownScore),
      text: optionalText(map, wire.ownText),
    },
    ...readPage(map[wire.page], position, readCategoryUserEntry),
  };
}
