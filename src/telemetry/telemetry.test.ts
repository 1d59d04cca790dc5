/*
 * Checks the path from a report to the log record. Most tests drive a real Telemetry whose sink
 * pushes into an array, so the records appear as the sink receives them, with the common keys that
 * deliver adds. Reports before enableReportingOnce are dropped, so a test that expects records
 * must call it first. The event table calls validateTrackEvent directly, and RecordedTelemetry is
 * used where the common keys would be in the way or a refusal should throw.
 */
import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { GatewayError } from '#net/gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { type LogRecord, Telemetry } from './telemetry.ts';
import { validateTrackEvent } from './track_events.ts';
import type { TrackFields } from './track_fields.ts';

function startTelemetry() {
  const records: LogRecord[] = [];
  const invalid: string[] = [];
  // The mock counts how often the sink is told to start; records collect in the array whether or
  // not it was.
  const sink = { add: (record: LogRecord) => records.push(record), start: vi.fn() };
  const telemetry = new Telemetry({
    sink,
    appTag: 'lamp',
    network: new ValueHolder('wifi'),
    onInvalid: (message) => invalid.push(message),
  });
  return { telemetry, records, invalid, sink };
}

// Columns are the title, the event kind, its fields and the expected message, with null for a
// valid event. The 'as const' keeps the kinds literal, so they still fit TrackEventKind.
test.each([
  ['nothing that it needs', 'background', {}, 'background: without duration'],
  [
    'two missing fields, in the order of the table',
    'searchResults',
    { searchId: null },
    'search_results: without search_id,result_kind,result_count',
  ],
  ['an optional field left out as null', 'pageView', { page: '/', previousPage: null }, null],
  [
    'a field of another event',
    'feedLayout',
    { layout: 'grid', taps: '2' },
    'feed_layout: does not take taps',
  ],
  ['a whole number for a number', 'offerShown', { contentKind: 'live', contentId: 'r', price: 3 }, null],
  [
    'a fraction for a text or whole number',
    'follow',
    { contentId: 1.5, outcome: 'success' },
    'content_id: takes text or integer, got number',
  ],
  ['a number as a text', 'roomControl', { control: 'prompt', taps: 2 }, 'taps: takes text, got number'],
  [
    'a kind of content that is none',
    'offerShown',
    { contentKind: 'Live', contentId: 'r', price: 3 },
    'offer_shown: no kind of content is called Live',
  ],
  ['an unknown control', 'roomControl', { control: 'x' }, 'room_control: no control is called x'],
] as const)('checks an event with %s', (_, kind, fields, problem) => {
  // The cast lets wrong fields past the compiler to reach the runtime check. Missing fields are
  // reported before unknown ones or wrong types, and unknown names last. For example, 1.5 is
  // neither a string nor a safe integer, so content_id refuses it, while price takes any finite
  // number.
  expect(validateTrackEvent(kind, fields as TrackFields)).toBe(problem);
});

test('reports nothing before the first frame, then the start first', () => {
  const { telemetry, records, sink } = startTelemetry();
  telemetry.reportEventIfEnabled('chatOpened');
  telemetry.openTrackRun('share').reportStep('start');
  // This path is not remembered either: pageChanged returns before it stores the page.
  telemetry.pageChanged('/early');
  expect([records, sink.start.mock.calls]).toEqual([[], []]);
  telemetry.enableReportingOnce();
  telemetry.enableReportingOnce();
  // The three earlier reports were dropped, not queued, and the second call to enable added no
  // second start.
  expect(records.map(({ event }) => event)).toEqual(['start']);
  expect(sink.start).toHaveBeenCalledOnce();
});

test('a record contains its fields, its own id, the person and the pages', () => {
  vi.useFakeTimers({ now: 1_700_000_000_123 });
  const { telemetry, records } = startTelemetry();
  telemetry.enableReportingOnce();
  telemetry.identify('u7');
  // An undefined path counts as '/', which differs from the initial empty page and so gives a page
  // view.
  telemetry.pageChanged(undefined);
  telemetry.pageChanged('/live_room?token=1');
  // Same page as before once the query is cut off, so no further view is reported.
  telemetry.pageChanged('/live_room');
  // Affects later records only: the page views keep 'u7', the greeting gets an empty user_id.
  telemetry.identify(null);
  telemetry.reportEventIfEnabled('greeting', { entry: '小灯', sent: false });
  vi.useRealTimers();

  const [start, home, room, greeting, ...others] = records;
  expect(others).toEqual([]);
  expect([home, room]).toMatchObject([
    { page: '/', previous_page: '', current_page: '/', page_before: '', user_id: 'u7' },
    { page: '/live_room', previous_page: '/', current_page: '/live_room', page_before: '/' },
  ]);
  // toEqual also fails on surplus keys. The launch id is random for each Telemetry, so it is
  // compared with that of the start record.
  expect(greeting).toEqual({
    entry: '小灯',
    sent: false,
    tag: 'event',
    event: 'greeting',
    id: expect.stringMatching(/^[\da-f-]{36}$/),
    time: 1_700_000_000_123,
    count: 1,
    launch_id: start?.['launch_id'],
    current_page: '/live_room',
    page_before: '/',
    app_tag: 'lamp',
    user_id: '',
    network: 'wifi',
  });
  expect(new Set(records.map(({ id }) => id)).size).toBe(records.length);
});

test('reports an invalid event through onInvalid instead', () => {
  const { telemetry, records, invalid } = startTelemetry();
  telemetry.enableReportingOnce();
  telemetry.reportEventIfEnabled('offerShown', {
    contentKind: 'x'.repeat(1100) as 'live',
    contentId: 1,
    price: 1,
  });
  expect(invalid).toHaveLength(1);
  // The message is 42 characters of text plus 1100 of 'x'. onInvalid gets all 1142, the diagnostic
  // record the first 1000.
  expect(records.at(-1)).toMatchObject({ diagnostic: 'invalid_event', message: invalid[0]?.slice(0, 1000) });
  expect(() => new RecordedTelemetry().reportEventIfEnabled('feedLayout', {} as never)).toThrow('layout');
});

test("reports faults without quoted texts and the page's key, and refusals not at all", () => {
  const telemetry = new RecordedTelemetry();
  const unreadable = (cause: unknown) =>
    new GatewayError('unreadable', '回复无法读取', 0, undefined, { cause });
  let quoting: unknown;
  try {
    // The closing brace is missing, so this throws a SyntaxError, whose message may quote the
    // input depending on the engine. That is why the expected message below is any string.
    JSON.parse('{"text":"今晚见"');
  } catch (error) {
    quoting = error;
  }
  telemetry.forwardRequestErrorRecord(unreadable(quoting), 'chat/list');
  telemetry.forwardRequestErrorRecord(unreadable(new Error('GET http://a.example/x?key=1 failed')), 'x');
  const script = `http://127.0.0.1:4400/${'0f'.repeat(16)}/assets/a.js`;
  telemetry.reportEngineError('call', '', new TypeError(`Failed to fetch module: ${script}`));
  telemetry.forwardRequestErrorRecord(new GatewayError('unreachable', '网络不可用'), 'x');
  // Refused and cancelled match neither branch of forwardRequestErrorRecord, so four records
  // remain from six calls.
  telemetry.forwardRequestErrorRecord(new GatewayError('refused', '余额不足', 60012), 'gift');
  telemetry.forwardRequestErrorRecord(new GatewayError('cancelled', '已取消'), 'x');
  expect(telemetry.records).toEqual([
    { diagnostic: 'request', origin: 'chat/list', code: 'unreadable', message: expect.any(String) },
    {
      diagnostic: 'request',
      origin: 'x',
      code: 'unreadable',
      message: 'Error: GET http://a.example/x failed',
    },
    {
      diagnostic: 'request',
      origin: 'call',
      code: '',
      message: 'TypeError: Failed to fetch module: http://127.0.0.1:4400/…/assets/a.js',
    },
    { diagnostic: 'request', origin: 'x', code: 'unreachable', message: '网络不可用' },
  ]);
  // JSON.stringify leaves these characters unescaped, so a leaked quotation would be found.
  expect(JSON.stringify(telemetry.records)).not.toContain('今晚见');
});
