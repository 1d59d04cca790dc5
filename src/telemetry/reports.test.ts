/*
 * Checks which records the reporting helpers produce for requests, shares, calls, messages, tabs
 * and visits. Each test drives a helper against a telemetry that keeps its records in memory, then
 * compares them field by field. Fields are passed in camel case and expected in snake case, as
 * with `calleeId` and `callee_id`. Durations come from the fake clock, so they can be compared
 * exactly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { logItemAction, logOperationResult, measureLoadTime, shareFile, TabViews } from './reports.ts';
import { Visits } from './visits.ts';

let telemetry: RecordedTelemetry;

beforeEach(() => {
  vi.useFakeTimers();
  telemetry = new RecordedTelemetry();
});

afterEach(() => {
  vi.useRealTimers();
});

test('reports a request at its start, and at its end with its duration', async () => {
  const gift = () =>
    telemetry.openTrackRun('gift', { key: 'g', fields: { giftId: 1, giftPrice: 2, giftCount: 3 } });
  // Moves the clock inside the request, between the start and the end of the measurement, so the
  // duration is exactly 250 ms whether the promise resolves or rejects.
  const load = (result: Promise<string>) => async () => {
    vi.advanceTimersByTime(250);
    return result;
  };
  expect(await measureLoadTime(gift(), load(Promise.resolve('sent')))).toBe('sent');
  expect(telemetry.take()).toMatchObject([{ stage: 'start' }, { result: 'success', duration: 250 }]);
  // A new telemetry separates the failing run from the first one. `gift` reads the variable when
  // it is called, so it uses the new one.
  telemetry = new RecordedTelemetry();
  // The error must still reach the caller after the failure was reported.
  await expect(measureLoadTime(gift(), load(Promise.reject(new Error('poor'))))).rejects.toThrow('poor');
  expect(telemetry.take()).toMatchObject([{ stage: 'start' }, { result: 'failure', duration: 250 }]);
});

// The sheet's answer decides the result: true is a success, false means that the person closed it,
// and an error is a failure reported by its name only.
test.each([
  ['shared', async () => true, { result: 'success' }],
  ['closed', async () => false, { result: 'cancelled' }],
  ['failed', () => Promise.reject(new TypeError('no')), { result: 'failure', failure: 'TypeError' }],
])('reports a share sheet that was %s', async (_, share, end) => {
  const file = new File([], 'card.png');
  // `shareFile` throws the sheet's error again, which would end the failed case before its records
  // are compared.
  await shareFile(telemetry, { share }, file, '看看这个').catch(() => {});
  // The key is random but must be a string in both records. The file and the text appear in
  // neither, because `toEqual` rejects additional fields.
  const run = { event: 'share', run_key: expect.any(String), scene: 'share_sheet' };
  expect(telemetry.records).toEqual([
    { ...run, stage: 'start' },
    { ...run, stage: 'end', ...end },
  ]);
});

test('closing the card of a failed call does not end its run again', () => {
  const run = telemetry.openTrackRun('call', { fields: { calleeId: 7, price: 30 } });
  run.reportStep('open');
  logOperationResult(run, new RangeError('busy'));
  // Without an error this would report `cancelled`, but the run has already ended. The expected
  // list has one entry, and its length is compared too, so a second end would fail the test.
  logOperationResult(run);
  expect(telemetry.records.slice(1)).toMatchObject([
    { result: 'failure', callee_id: 7, price: 30, call_failure: 'RangeError' },
  ]);
});

test('reports a sent message only by its numbers', () => {
  // The key joins kind and number, here `1_42`. The null failure must leave no field at all, since
  // `toEqual` distinguishes null from a missing field.
  logItemAction(telemetry, { kind: 1, number: 42 }, 'success', null);
  logItemAction(telemetry, { kind: 1, number: 43 }, 'fail', 19009);
  expect(telemetry.records).toEqual([
    { event: 'message_sent', message_key: '1_42', outcome: 'success' },
    { event: 'message_sent', message_key: '1_43', outcome: 'fail', failure: 19009 },
  ]);
});

test('reports a tab when another one was shown before', async () => {
  const tabs = new TabViews(telemetry, 'home/', Promise.resolve());
  // Lets the callback of the resolved promise run first. Without this, the tabs would count as
  // shown before the application is ready, and only the last would be reported.
  await Promise.resolve();
  // The second `live` repeats the current tab and is skipped; the last one follows `chat` and
  // counts again, so four calls give three records.
  for (const tab of ['live', 'live', 'chat', 'live']) tabs.shown(tab);
  expect(telemetry.records.map(({ page }) => page)).toEqual(['home/live', 'home/chat', 'home/live']);
});

test('turning to other content leaves the previous one', () => {
  const visits = new Visits(telemetry);
  for (const contentId of ['one', 'one', 'locked', 'other']) {
    visits.turnTo(contentId, { contentKind: 'replay', contentId });
    // `locked` never plays, so its only record is the one for leaving it.
    if (contentId !== 'locked') visits.played(contentId);
  }
  const seen = telemetry.records.map((record) => [record.content_id, record.stage, record.leave_reason]);
  expect(seen).toEqual([
    ['one', 'play', undefined],
    ['one', 'leave', 'next'],
    ['locked', 'leave', 'next'],
    ['other', 'play', undefined],
  ]);
  // Comes after the comparison, because releasing can report a leave, as the next test shows.
  visits.release();
});

test('a screen reports each content that it showed, the first one under the key of its list', () => {
  const visits = new Visits(telemetry, 'from-list');
  const drama = { contentKind: 'drama', contentId: 'd1' } as const;
  visits.begin(1, { ...drama, episode: 1, source: 'shelf' });
  // Beginning or leaving the same content twice must add no record, so each of these calls is
  // repeated.
  visits.begin(1, { ...drama, episode: 1, source: 'shelf' });
  vi.advanceTimersByTime(3000);
  visits.leave(1, 'swipe');
  visits.leave(1, 'swipe');
  visits.begin(2, { ...drama, episode: 2, source: 'shelf' });
  vi.advanceTimersByTime(1000);
  visits.release();
  const first = { event: 'visit', run_key: 'from-list', content_kind: 'drama', content_id: 'd1', episode: 1 };
  // The second content gets a key of its own, and its source becomes `neighbour` although `shelf`
  // was passed: only the first one was opened from the list.
  const second = {
    ...first,
    run_key: expect.not.stringMatching('from-list'),
    episode: 2,
    source: 'neighbour',
  };
  // The durations follow the clock: 3000 ms until the swipe, then 1000 ms until the release, which
  // reports the reason `close`.
  expect(telemetry.records).toEqual([
    { ...first, stage: 'play', source: 'shelf' },
    { ...first, stage: 'leave', source: 'shelf', result: 'success', duration: 3000, leave_reason: 'swipe' },
    { ...second, stage: 'play' },
    { ...second, stage: 'leave', result: 'success', duration: 1000, leave_reason: 'close' },
  ]);
});
