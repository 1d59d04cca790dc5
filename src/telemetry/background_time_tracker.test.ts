/*
 * Feeds lifecycle states to the tracker through a `ValueHolder` and compares the recorded events.
 * Fake timers make the durations exact.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import type { LifecycleState } from '#platform/platform.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { BackgroundTimeTracker } from './background_time_tracker.ts';

afterEach(() => {
  vi.useRealTimers();
});

test.each<[string, LifecycleState[], object[]]>([
  ['hidden and back', ['hidden', 'resumed'], [{ event: 'background', duration: 2000 }]],
  [
    'by every state that a phone goes through',
    ['inactive', 'hidden', 'paused', 'hidden', 'inactive', 'resumed'],
    [{ event: 'background', duration: 11_000 }],
  ],
  ['only without focus', ['inactive', 'resumed'], []],
])('reports whole seconds in the background: %s', (_, states, records) => {
  vi.useFakeTimers();
  const telemetry = new RecordedTelemetry();
  // The tracker has to take in this first `resumed` when it subscribes, or the following `hidden`
  // would not start its clock.
  const state = new ValueHolder<LifecycleState>('resumed');
  const tracker = new BackgroundTimeTracker(telemetry, { state });
  for (const next of states) {
    state.value = next;
    // Each state before the return lasts 2900 ms. One gives 2000 after rounding down. In the long
    // case four count from the first `hidden`, 11,600 ms in all, which gives 11,000.
    vi.advanceTimersByTime(next === 'resumed' ? 0 : 2900);
  }
  expect(telemetry.records).toEqual(records);
  tracker.release();
});

test('an application that starts in the background reports nothing when it first comes to the front', () => {
  const telemetry = new RecordedTelemetry();
  const state = new ValueHolder<LifecycleState>('hidden');
  const tracker = new BackgroundTimeTracker(telemetry, { state });
  state.value = 'resumed';
  expect(telemetry.records).toEqual([]);
  tracker.release();
});
