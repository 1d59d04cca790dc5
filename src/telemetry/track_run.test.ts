/*
 * Follows track runs from opening to their end through a RecordedTelemetry, looking at two
 * outputs: the records, and the notes that explain a missing report. Runs take their order and
 * allowed fields from trackFlowTable, and share state through their key. A report that breaks the
 * rules of its flow throws here, which the table of refusals relies on.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';

let telemetry: RecordedTelemetry;
let notes: string[];

beforeEach(() => {
  telemetry = new RecordedTelemetry();
  notes = [];
  // Runs and the map of runs both report through this method, so the spy collects the notes of
  // both.
  vi.spyOn(telemetry, 'note').mockImplementation((message) => notes.push(message));
});

test('reports a gift from start to end, with later values replacing earlier ones', () => {
  const run = telemetry.openTrackRun('gift', {
    key: 'g',
    fields: { giftId: 5, giftPrice: 10, giftCount: 1 },
  });
  // The count of 3 holds for this step alone; the end reports 1 again, from the run's own fields.
  run.reportStep('start', { giftCount: 3 });
  // A null field is left out of the record, and 120.4 is rounded to 120.
  run.finish('success', { durationMs: 120.4, fields: { failure: null } });
  expect(telemetry.records).toEqual([
    { event: 'gift', run_key: 'g', stage: 'start', gift_id: 5, gift_price: 10, gift_count: 3 },
    {
      event: 'gift',
      run_key: 'g',
      stage: 'end',
      result: 'success',
      duration: 120,
      gift_id: 5,
      gift_price: 10,
      gift_count: 1,
    },
  ]);
});

test('several screens share a run by its key; its first values stay', () => {
  const opened = telemetry.openTrackRun('visit', { fields: { contentKind: 'live', contentId: 'r1' } });
  opened.reportStep('open', { position: 3 });
  const joined = telemetry.openTrackRun('visit', {
    key: opened.key,
    fields: { contentId: 'r2', source: 'feed', episode: null },
  });
  // The second opening added source, skipped the null episode, and kept 'r1' with a note about
  // 'r2'.
  expect(joined).toBe(opened);
  joined.reportStep('play');
  expect(telemetry.records.at(-1)).toMatchObject({ content_id: 'r1', source: 'feed', stage: 'play' });
  expect(notes).toEqual([`run ${opened.key} has another content_id already`]);
  expect(telemetry.openTrackRun('visit').key).not.toBe(opened.key);
});

test('a run ends once and never goes back', () => {
  const run = telemetry.openTrackRun('visit', { key: 'v', fields: { contentKind: 'live', contentId: 'r' } });
  run.reportStep('play');
  // An equal order is allowed, so play at 20 may repeat, while open at 10 is refused afterwards.
  run.reportStep('play');
  run.reportStep('open');
  run.finish('success', { stage: 'leave' });
  run.finish('failure', { stage: 'leave' });
  run.reportStep('play');
  expect(telemetry.records.map(({ stage }) => stage)).toEqual(['play', 'play', 'leave']);
  // The second finish leaves no note, as it returns silently.
  expect(notes).toEqual(['run v is beyond open', 'run v has ended before play']);
});

test.each([
  [
    'a stage of other flows',
    () => telemetry.openTrackRun('share').reportStep('play' as 'start'),
    'no stage play',
  ],
  ['an end without a result', () => telemetry.openTrackRun('share').reportStep('end'), 'end needs a result'],
  [
    'a result before the end',
    () => telemetry.openTrackRun('share').finish('success', { stage: 'start' }),
    'start takes no result',
  ],
  ['a missing field', () => telemetry.openTrackRun('call').reportStep('open'), 'call: without callee_id'],
  [
    'the wrong end of a visit that was on its way',
    () => {
      const run = telemetry.openTrackRun('visit', { fields: { contentKind: 'live', contentId: 'r' } });
      run.reportStep('play');
      // The stage defaults to 'end', which a visit lacks; it must end with 'leave'.
      run.finish('success');
    },
    'no stage end',
  ],
])('refuses %s', (_, report, message) => {
  // A string given to toThrow matches part of the message, so the rows can omit the flow's name.
  expect(report).toThrow(message);
});

test('forgets the least recently used run beyond a thousand, and notes when it had not ended', () => {
  telemetry.openTrackRun('share', { key: 'ended' }).finish('cancelled');
  telemetry.openTrackRun('share', { key: 'open' });
  telemetry.openTrackRun('share', { key: 'used' });
  // Adds 997 runs to the three above, which fills the map to its limit of 1000.
  for (let count = 3; count < 1000; count++) telemetry.openTrackRun('share');
  // Finds the known run and adds none. The next two openings push out 'ended', without a note, and
  // then 'open'.
  telemetry.openTrackRun('share', { key: 'used' });
  telemetry.openTrackRun('share');
  telemetry.openTrackRun('share');
  expect(notes).toEqual(['run open was forgotten before its end']);
});
