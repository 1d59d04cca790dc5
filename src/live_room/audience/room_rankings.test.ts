/*
 * Checks how `RoomRankings` loads pages, orders overlapping answers and decides when a ranking is
 * outdated. `enter` starts a test room whose gateway serves two pages of rankings, and returns
 * `of` to pick a tab and `give` to report gifts. Tests about overlapping requests replace that
 * answer with delayed ones and advance the faked clock.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { delay } from '#core/delay.ts';
import { profileWire } from '#data/people/wire.ts';
import { roomListWire as listed } from '#data/rooms/wire.ts';
import { pageWire } from '#net/request_page.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { TestRoom } from '#testing/test_room.ts';
import { rankingWire as reply, roomRequests as wire } from '../wire.ts';
import { RankingCategory } from './ranking_page.ts';
import { RoomRankings } from './room_rankings.ts';

/**
 * Months count from 0, so 3 is April. The two days differ in how far their week has come, which
 * decides whether the weekly ranking reloads.
 */
const THURSDAY = new Date(2026, 3, 2);
const TUESDAY = new Date(2026, 3, 7);
beforeEach(() => void vi.useFakeTimers());

/**
 * Everything follows from the place: place 3 is user "3" with a score of 97.
 */
const entry = (place: number) => ({
  [listed.user]: { [profileWire.userId]: `${place}` },
  [listed.place]: place,
  [listed.score]: 100 - place,
});

async function enter() {
  const { room, gateway, receive } = new TestRoom();
  releaseAfterTest(room);
  // Position 0 returns places 1 and 2 and names 2 as the next position; position 2 returns places
  // 3 and 4 and ends the list with -1. The own score repeats the position, which shows the page
  // that it came from.
  gateway.answer(wire.rankingPath, ({ params }: { params?: Record<string, unknown> }) => {
    const from = Number(params?.[pageWire.position]);
    const page = {
      [pageWire.next]: from === 0 ? 2 : -1,
      [pageWire.items]: [entry(from + 1), entry(from + 2)],
    };
    return { [reply.ownPlace]: 0, [reply.ownScore]: from, [reply.page]: page };
  });
  const rankings = releaseAfterTest(new RoomRankings(room));
  room.start();
  await vi.advanceTimersByTimeAsync(0);
  const of = (category: RankingCategory) => rankings.tabs.find((tab) => tab.category === category)!;
  // An update with an empty list of gifts is enough to make the rankings outdated.
  return { rankings, of, gateway, give: () => receive({ gifts: [] }) };
}

test("a ranking loads page by page and includes the person's own place", async () => {
  const { of, gateway } = await enter();
  const { list, own } = of(RankingCategory.month);
  await list.refresh();
  await list.loadMore();
  // The list has ended by now, so this call must send nothing: two requests are expected in all.
  // The own score of 2 shows that the second page's reply replaced the first one's.
  await list.loadMore();
  expect(list.state.value.items.map(({ user }) => user.id).join('')).toBe('1234');
  expect(own.value).toEqual({ rank: 0, score: 2, text: null });
  expect(gateway.callsOf(wire.rankingPath)).toHaveLength(2);
});

test('the podium shows the latest answer that was asked for', async () => {
  const { rankings, gateway } = await enter();
  // Taken in order of request: the first call gets place 1 after 8 seconds, the second place 2
  // after one. The older answer arrives last and must be ignored.
  const places = [1, 2];
  gateway.answer(wire.podiumPath, async () => {
    const place = places.shift()!;
    await delay(place === 1 ? 8000 : 1000);
    return { [pageWire.next]: -1, [pageWire.items]: [entry(place)] };
  });
  void rankings.loadCategoryEntries();
  void rankings.loadCategoryEntries();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(rankings.podium.value.map(({ place }) => place)).toEqual([2]);
});

test('a late answer does not replace a newer one, and gifts that came meanwhile make the ranking outdated', async () => {
  const { of, gateway, give } = await enter();
  const ranking = of(RankingCategory.month);
  const { list, own } = ranking;
  const page = { [pageWire.next]: -1, [pageWire.items]: [entry(1)] };
  const scores = [10, 20];
  gateway.answer(wire.rankingPath, async () => {
    const score = scores.shift()!;
    await delay(score === 10 ? 8000 : 1000);
    return { [reply.ownPlace]: 1, [reply.ownScore]: score, [reply.page]: page };
  });
  void list.refresh();
  void list.refresh();
  // At 500 ms both requests are still out, so the gift falls between asking and the first answer,
  // which comes at 1000 ms. The answer with score 10 follows at 8000 ms and must not replace the
  // 20.
  await vi.advanceTimersByTimeAsync(500);
  give();
  await vi.advanceTimersByTimeAsync(10_000);
  expect(own.value?.score).toBe(20);
  expect(ranking.needsRefreshOnShow(THURSDAY)).toBe(true);
});

test.each([
  ['today', RankingCategory.day, THURSDAY, true],
  ['the week, in its first days', RankingCategory.week, TUESDAY, true],
  ['the week, later on', RankingCategory.week, THURSDAY, false],
  ['all time', RankingCategory.ever, TUESDAY, false],
])('a ranking shown again reloads: %s', async (_, category, now, expected) => {
  const { of, give } = await enter();
  // Each ranking is checked three times: before any load it must want one, after a refresh the
  // period and the day decide, and after a gift it must want one again, even for all time. The day
  // is passed in, so the result does not depend on when the test runs.
  const ranking = of(category);
  expect(ranking.needsRefreshOnShow(now)).toBe(true);
  await ranking.list.refresh();
  expect(ranking.needsRefreshOnShow(now)).toBe(expected);
  give();
  expect(ranking.needsRefreshOnShow(now)).toBe(true);
});
