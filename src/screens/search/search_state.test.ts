/*
 * Checks SearchState and readSearchReply against a fake gateway, recorded telemetry and settings
 * held in memory. The open helper starts a state whose gateway answers with one user and a further
 * cursor; tests then drive searches and compare lists, request parameters, reports and stored
 * keywords. Some work runs without being awaited by its caller, such as loading the history, so
 * those results are polled for.
 */
import { expect, test } from 'vitest';
import { LoadOutcome } from '#core/paged_list.ts';
import { profileWire } from '#data/people/wire.ts';
import { SettingKey, SettingsStore } from '#data/settings_store.ts';
import type { SettingValue } from '#platform/platform.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { readSearchReply, SearchTab } from './search_reply.ts';
import { SearchState } from './search_state.ts';
import { searchRequests as wire } from './wire.ts';

/**
 * Takes any type of id, so that a test can also build a person the reader must reject.
 */
const user = (id: unknown) => ({ [profileWire.userId]: id });
/**
 * Holds just the two cursors that the reader requires; those of items and collections may be left
 * out.
 */
const reply = (users: unknown, usersCursor = -1) => ({
  [wire.users]: users,
  [wire.usersCursor]: usersCursor,
  [wire.roomsCursor]: -1,
});

/**
 * Without stored keywords the setting is absent rather than an empty list.
 */
function open(stored: readonly string[] = []) {
  const kept = new Map<string, SettingValue>(
    stored.length > 0 ? [[SettingKey.searchHistory.key, stored]] : [],
  );
  const settings = new SettingsStore({ load: async () => kept, write: async () => {} });
  const gateway = new FakeGateway({ [wire.path]: reply([user('7')], 40) });
  const telemetry = new RecordedTelemetry();
  // Stands in for Relations: beginRequest must return a function, and this one ignores the
  // profiles it is given.
  const relations = { beginRequest: () => () => {} };
  const state = releaseAfterTest(new SearchState({ gateway, relations, settings, telemetry }));
  state.start();
  return { state, settings, gateway, telemetry };
}

test('the same keyword keeps the results, another one starts a new search', async () => {
  const { state, gateway, telemetry } = open();
  state.startSearch('灯');
  await state.users.refresh();
  state.text.value = '花'; // typed, not yet searched
  // Has to ask for the searched keyword, not for the text now in the field.
  await state.users.loadMore();
  expect(state.startSearch('灯')).toBe(false);
  // Both pages contained person 7, and the list keeps one entry per id.
  expect(state.users.state.value.items.map(({ id }) => id)).toEqual(['7']);
  state.reportSearchResultTap(SearchTab.users, '7', 0);
  state.reportSearchResultTap(SearchTab.rooms, '9', 2);
  state.startSearch('花');
  expect(state.users.state.value).toMatchObject({ items: [], loaded: false });
  await state.users.refresh();
  // Three loads, three requests: startSearch sends none for a new keyword, it just resets the
  // lists. The second request continues from cursor 40 of the first reply.
  expect(gateway.paramsOf(wire.path)).toEqual([
    { kind: 1, keyword: '灯', cursor: 0, size: 20 },
    { kind: 1, keyword: '灯', cursor: 40, size: 20 },
    { kind: 1, keyword: '花', cursor: 0, size: 20 },
  ]);
  const reports = telemetry.take();
  // The search id is random and is compared separately below. The page loaded from cursor 40 left
  // no report, as just the first page of a list is counted.
  expect(reports.map(({ search_id: _, ...rest }) => rest)).toEqual([
    { event: 'search_results', result_kind: 'user', result_count: 1 },
    { event: 'search_result_tap', result_kind: 'user', content_id: '7', position: 0 },
    { event: 'search_result_tap', result_kind: 'live', content_kind: 'live', content_id: '9', position: 2 },
    { event: 'search_results', result_kind: 'user', result_count: 1 },
  ]);
  // The gap skips the tap on the room. A tap carries the id of the search it belongs to, and the
  // next keyword gets another id.
  const [first, tap, , last] = reports.map(({ search_id }) => search_id);
  expect([tap === first, last === first]).toEqual([true, false]);
});

test('clearing the field makes the same keyword search again', async () => {
  const { state } = open();
  state.startSearch('灯');
  await state.users.refresh();
  state.endSearch();
  state.startSearch('灯');
  expect(state.users.state.value).toMatchObject({ items: [], loaded: false });
});

test('remembers the latest keywords, each once and in the order of their first use', async () => {
  // One more than the limit of ten, so 词0 is left out when the history is loaded.
  const stored = Array.from({ length: 11 }, (_, at) => `词${at}`);
  const { state, settings } = open(stored);
  await expect.poll(() => state.history.value).toEqual(stored.slice(1));
  // Already stored, so it keeps its place instead of moving to the end.
  state.startSearch('词5');
  state.startSearch('灯');
  // The eleven stored words and 灯 make twelve; the last ten are 词2 to 词10 and 灯.
  await expect.poll(() => state.history.value).toEqual([...stored.slice(2), '灯']);
  expect(await settings.readTexts(SettingKey.searchHistory)).toEqual(state.history.value);
  await state.clearSearchHistory();
  // Clearing writes null, so the setting reads as absent and not as an empty list.
  expect([state.history.value, await settings.readTexts(SettingKey.searchHistory)]).toEqual([[], null]);
});

test('a page that could not be loaded leaves the results, and the same keyword requests it again', async () => {
  const { state, gateway } = open();
  state.startSearch('灯');
  await state.users.refresh();
  gateway.answer(wire.path, { [wire.users]: [] }); // the cursors are missing
  // The missing cursor makes the reader throw. The list reports that as a failed outcome and keeps
  // the person it had.
  expect(await state.users.refresh()).toBe(LoadOutcome.failure);
  expect(state.users.state.value.items).toHaveLength(1);
  gateway.answer(wire.path, reply([user('7'), user('8')]));
  // The keyword is unchanged, so nothing is reset; the list is asked to refresh because its last
  // load left an error.
  state.startSearch('灯');
  await expect.poll(() => state.users.state.value.items).toHaveLength(2);
});

test.each([
  [1, true],
  [5, true],
  [0, false],
  [-1, false],
  ['1', false],
  [undefined, false],
])('the number %j says whether a found person is followed: %s', (followed, expected) => {
  const found = { ...user('1'), [profileWire.followed]: followed };
  expect(readSearchReply(reply([found])).users.items).toMatchObject([{ followed: expected }]);
});

test('reads a page of each list; an invalid list is empty', () => {
  // The numeric id and the text in place of the rooms are both invalid, yet the rest of the reply
  // is still read.
  const read = readSearchReply({ ...reply([user('1'), user(12)], 20), [wire.rooms]: 'none' });
  expect(read.users).toMatchObject({ next: 20, items: [{ id: '1' }] });
  expect([read.rooms, read.items, read.collections]).toEqual([
    { next: -1, items: [] },
    { next: -1, items: [] },
    { next: -1, items: [] },
  ]);
});
