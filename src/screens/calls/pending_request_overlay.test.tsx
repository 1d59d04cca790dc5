import { expect, test, vi } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import type { TimedRequestState } from '#realtime/calls/timed_request.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { clear, render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { PendingRequestOverlay } from './pending_request_overlay.tsx';

const entry = { id: 7, owner: newUserProfile({ id: '7', masked: true }), price: 10 } as CallEntryRecord;
const answer: TimedRequestState = { kind: 'answered', entryId: 7, userId: '7', userName: '' };

test.each<[string, TimedRequestState, boolean]>([
  ['ends with the view while nobody has answered', { kind: 'opening' }, true],
  ['goes on in an answered call', answer, false],
])("the call's report %s", async (_, outcome, ends) => {
  const state = new ValueHolder<TimedRequestState>({ kind: 'opening' });
  const runTimedRequest = vi.fn(() => ({ state, release: () => state.release() }));
  const holders = releaseAfterTest(new HolderScope()).lend(CallService, { runTimedRequest } as never);
  const run = new RecordedTelemetry().openTrackRun('call', { fields: { calleeId: 7 } });
  const onAnswered = vi.fn();
  const none = () => {};
  render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <PendingRequestOverlay
          {...{ entry, run, onAnswered }}
          withVideo={false}
          onClose={none}
          onTopUp={none}
          onPickCallee={none}
        />
      </LayerHost>
    </HolderProvider>,
  );
  expect(runTimedRequest).toHaveBeenCalledWith(expect.objectContaining({ entryId: 7, withVideo: false }));
  state.value = outcome;
  await expect.poll(() => onAnswered.mock.calls.length).toBe(ends ? 0 : 1);
  clear();
  expect(run.finished).toBe(ends);
});
