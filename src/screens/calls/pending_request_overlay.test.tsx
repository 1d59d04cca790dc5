import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { afterFrame } from '#core/after_frame.ts';
import { delay } from '#core/delay.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import type { TimedRequestState } from '#realtime/calls/timed_request.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { clear, render } from '#testing/render.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { SEEN_MS } from '#ui_kit/layers/ignore_stray_taps.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { PendingRequestOverlay } from './pending_request_overlay.tsx';
import { texts } from './texts.ts';

const entryOf = (id: number, name: string | null) =>
  ({
    id,
    owner: newUserProfile({ id: `${id}`, displayName: name ?? '阿灯', masked: !name }),
    price: 30,
  }) as CallEntryRecord;

/** Calls person 7. The list also has persons 8 and 9. */
function call() {
  const state = new ValueHolder<TimedRequestState>({ kind: 'opening' });
  const request = { state, release: vi.fn() };
  const calls = {
    runTimedRequest: vi.fn(() => request),
    entries: {
      state: new ValueHolder({
        loaded: true,
        items: [entryOf(7, null), entryOf(8, '阿南'), entryOf(9, '小北')],
      }),
    },
  };
  const holders = releaseAfterTest(new HolderScope()).lend(CallService, calls as never);
  const run = new RecordedTelemetry().openTrackRun('call', { fields: { calleeId: 7 } });
  const actions = { onAnswered: vi.fn(), onClose: vi.fn(), onTopUp: vi.fn(), onPickCallee: vi.fn() };
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <PendingRequestOverlay entry={entryOf(7, null)} withVideo={false} run={run} {...actions} />
      </LayerHost>
    </HolderProvider>,
  );
  return { view, state, request, run, calls, ...actions };
}

test('a view that goes while nobody has answered withdraws the request and ends its report', async () => {
  const { view, request, run, calls, onClose } = call();
  expect(calls.runTimedRequest).toHaveBeenCalledWith(
    expect.objectContaining({ entryId: 7, withVideo: false }),
  );
  expect(view.getByText('阿灯').query(), 'the name of somebody who hides it').toBeNull();
  const cancel = view.getByRole('button', { name: texts.cancel });
  const { x, y, width } = cancel.element().getBoundingClientRect();
  const tapped = document.elementFromPoint(x + width / 2, y + 10);
  expect(cancel.element().contains(tapped), 'a tap meant for the button that calls').toBe(false);
  await cancel.click();
  expect(onClose).toHaveBeenCalledOnce();
  clear();
  expect([request.release.mock.calls.length, run.finished]).toEqual([1, true]);
});

test('a call can be cancelled as soon as the button for it is there, by a finger that has just called', async () => {
  const { view, onClose } = call();
  const cancel = view.getByRole('button', { name: texts.cancel });
  const { offsetLeft, offsetTop } = cancel.element() as HTMLElement; // where it will rest
  const position = { x: offsetLeft + 35, y: offsetTop + 35 };
  await userEvent.click(document.body, { position, force: true });
  await delay(DOUBLE_TAP_MS);
  await cancel.click();
  expect(onClose).toHaveBeenCalledOnce();
});

test('an answered call begins even if the person cancels in the same moment, and the report goes on in it', async () => {
  const { view, state, run, onAnswered } = call();
  await expect.element(view.getByText(texts.contacting)).toBeVisible();
  await new Promise<void>((done) => void afterFrame(done)); // effects run after the first frame
  state.value = { kind: 'answered', entryId: 7, userId: '7', userName: '' };
  clear();
  expect([onAnswered.mock.calls.length, run.finished]).toEqual([1, false]);
});

test('without enough coins, offers those for three minutes', async () => {
  const { view, state, onTopUp } = call();
  state.value = { kind: 'failed', error: refusal(24003, '金币不够') };
  await view.getByRole('button', { name: texts.topUp }).click();
  expect(onTopUp).toHaveBeenCalledExactlyOnceWith(90);
});

test('after a refusal, offers others to call', async () => {
  const { view, state, onPickCallee } = call();
  state.value = { kind: 'declined', entryId: 7, reason: '在忙' };
  await expect.element(view.getByText('在忙')).toBeVisible();
  expect(
    view
      .getByRole('button')
      .elements()
      .map((button) => button.ariaLabel ?? button.textContent),
  ).toEqual(['阿南', '小北', texts.leave]);
  await view.getByRole('button', { name: '阿南' }).click();
  expect(onPickCallee).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 8 }));
});

test('a tap on one of the others calls nobody else when the list has just changed', async () => {
  const { view, state, calls, onPickCallee } = call();
  state.value = { kind: 'declined', entryId: 7, reason: '在忙' };
  await expect.element(view.getByRole('button', { name: '小北' })).toBeVisible();
  calls.entries.state.value = { loaded: true, items: [entryOf(9, '小北'), entryOf(10, '阿青')] };
  const newcomer = view.getByRole('button', { name: '阿青' });
  await newcomer.click(); // lies where the other one was
  expect(onPickCallee).not.toHaveBeenCalled();
  await delay(SEEN_MS);
  await newcomer.click();
  expect(onPickCallee).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ id: 10 }));
});
