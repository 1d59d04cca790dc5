import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { Relations } from '#account/people/relations.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { newUserProfile } from '#data/people/user_profile.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { Gateway } from '#net/gateway.ts';
import { Platform } from '#platform/platform.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import { CallService } from '#realtime/calls/call_service.ts';
import { callWire as wire } from '#realtime/calls/wire.ts';
import { PushedMessages, pushKinds } from '#realtime/pushed_messages.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { FakeGateway } from '#testing/fake_gateway.ts';
import { FakePushes } from '#testing/fake_pushes.ts';
import { RecordedTelemetry } from '#testing/recorded_telemetry.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { CallPage } from './call_page.tsx';
import { texts } from './texts.ts';

/** Opens the page of a call whose channel the service does not name. */
function showCall() {
  const entry = { id: 7, owner: newUserProfile({ id: '7', masked: true }), price: 10 } as CallEntryRecord;
  const gateway = new FakeGateway({ [wire.alivePath]: null, [wire.endPath]: { [wire.seconds]: 0 } });
  gateway.hold(wire.channelPath);
  gateway.hold(wire.tokenPath);
  const pushes = new FakePushes();
  const calls = releaseAfterTest(new CallService({ gateway, takeWindowLock: () => {} } as never));
  const hush = vi.fn();
  const holders = releaseAfterTest(new HolderScope())
    .lend(Gateway, gateway)
    .lend(PushedMessages, pushes)
    .lend(CurrentUserStore, {} as never)
    .lend(Telemetry, new RecordedTelemetry() as never)
    .lend(WalletStore, {
      balance: signal(null),
      markStale: () => {},
      reloadAndNotify: async () => {},
    } as never)
    .lend(Platform, {} as never)
    .lend(VideoPlayerRegistry, { silence: () => hush } as never)
    .lend(Relations, { beginRequest: () => () => {} } as never)
    .lend(CallService, calls);
  const layers = releaseAfterTest(new LayerStack());
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={layers} />
    </HolderProvider>,
  );
  void layers.push(() => <CallPage callId={7} entry={entry} runKey="a" />);
  return { view, gateway, pushes, calls, hush };
}

test('a call ends the silence of rooms and the ban on others when it is over, not when its page closes', async () => {
  const { view, pushes, calls, hush } = showCall();
  await expect.poll(() => calls.inCall).toBe(true);
  pushes.push({ kind: pushKinds.callEnded, [wire.ended]: { [wire.id]: 7 } });
  await expect.element(view.getByText(texts.notConnected)).toBeVisible();
  await expect.poll(() => calls.inCall).toBe(false);
  expect(hush).toHaveBeenCalledOnce();
});

test('the person can hang up while the service does not answer', async () => {
  const { view, gateway } = showCall();
  await view.getByRole('button', { name: texts.hangUp }).click();
  await expect.poll(() => gateway.callsOf(wire.endPath).length).toBe(1);
});
