/*
 * Runs `CallRequestController` against a fake call service whose request state the test sets by
 * hand. `setUp` records the emitted events in order in `told`, counts releases of the request and
 * collects telemetry, so a test can check how a request ends and that a second one is held back
 * meanwhile.
 */
import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { TimedRequestState } from '#realtime/calls/timed_request.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { CallRequestController } from './call_request_controller.ts';

const offer = { calleeId: 7, price: 7 };

function setUp() {
  const state = new ValueHolder<TimedRequestState>({ kind: 'opening' });
  const request = { state, release: vi.fn() };
  const runTimedRequest = vi.fn(() => request as never);
  const telemetry = new RecordedTelemetry();
  const controller = releaseAfterTest(new CallRequestController({ runTimedRequest }));
  const told: unknown[] = [];
  controller.answered.listen(({ offer: { calleeId } }) => told.push(['answered', calleeId]));
  controller.failed.listen((error) => told.push(['failed', (error as Error).message]));
  controller.shortfall.listen((coins) => told.push(['shortfall', coins]));
  const ask = () => {
    const run = telemetry.openTrackRun('call', { fields: { calleeId: offer.calleeId } });
    controller.startCallRequest({ offer, entry: {} as never, withVideo: true, run });
  };
  return { controller, state, request, runTimedRequest, telemetry, told, ask };
}

// The last number counts telemetry records. An answered call leaves none, since its run goes on to
// the listeners with the event. The host's reason 在忙 gives way to a general message, and a lack of
// coins is told before the failure.
test.each<[string, TimedRequestState, unknown[], number]>([
  ['answered', { kind: 'answered', entryId: 7, userId: '10002', userName: '' }, [['answered', 7]], 0],
  ['declined', { kind: 'declined', entryId: 7, reason: '在忙' }, [['failed', '对方现在不方便通话']], 1],
  [
    'too few coins',
    { kind: 'failed', error: refusal(24003, '金币不够') },
    [
      ['shortfall', 21],
      ['failed', '金币不够'],
    ],
    1,
  ],
  ['another refusal', { kind: 'failed', error: refusal(24004, '不行') }, [['failed', '不行']], 1],
])('allows one request at a time, until it ends: %s', (_, outcome, expected, reports) => {
  const { controller, state, request, runTimedRequest, telemetry, told, ask } = setUp();
  ask();
  // Ignored, as the first request still runs.
  ask();
  state.value = { kind: 'waiting', secondsLeft: new ValueHolder(60) };
  expect([controller.busy.value, controller.secondsLeft.value, runTimedRequest.mock.calls.length]).toEqual([
    true,
    60,
    1,
  ]);
  state.value = outcome;
  expect(told).toEqual(expected);
  // `end` releases the request once and clears it, which makes way for the next.
  expect([controller.busy.value, request.release.mock.calls.length]).toEqual([false, 1]);
  expect(telemetry.records).toHaveLength(reports);
});

test('leaving the room cancels the request silently', () => {
  const { controller, request, telemetry, told, ask } = setUp();
  ask();
  // The controller's scope owns the cancelling, which logs the run without a failure and emits
  // nothing.
  controller.release();
  expect([told, request.release.mock.calls.length, telemetry.records.length]).toEqual([[], 1, 1]);
});
