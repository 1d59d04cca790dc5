/*
 * Checks the order of the signs on the stage when the phase changes before the other host's
 * profile arrives. The test changes two signals, the phase and the peer, and reads which signs are
 * in the document after each change.
 */
import { expect, test } from 'vitest';
import { HolderScope } from '#core/holder_scope.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { newUserProfile, type UserProfile } from '#data/people/user_profile.ts';
import { RemoteAssetStore } from '#shared/remote_assets/remote_asset_store.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { AnimationWorker } from '#ui_kit/animation/animation_worker.ts';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import { ContestSigns } from './contest_stage.tsx';
import { type RoomCallPhase, RoomSessionController } from './room_session_controller.ts';

test('a phase that begins before the other host is known is announced after the introduction', async () => {
  const peer = new ValueHolder<UserProfile | null>(null);
  const phase = new ValueHolder<RoomCallPhase>({ name: 'before', secondsLeft: null });
  // An empty object is enough for the hosts, since the signs merely need it to be truthy and do
  // not read the places.
  const holders = releaseAfterTest(new HolderScope())
    .lend(RoomSessionController, { peer, phase, shown: new ValueHolder(true) } as never)
    .lend(RoomMediaController, { hosts: new ValueHolder({}) } as never)
    .lend(RoomStateHolder, { host: new ValueHolder(newUserProfile({ id: '7' })) } as never)
    .lend(AnimationWorker, {} as never)
    .lend(RemoteAssetStore, { baseUrl: async () => 'data:,', loadVideoByAddress: async () => null } as never);
  // Rendered while the phase is still 'before', so that the component remembers it. Without that
  // earlier phase, 'first' would count as the phase found on entering and would not be announced.
  const view = render(
    <HolderProvider scope={holders}>
      <ContestSigns />
    </HolderProvider>,
  );
  const signs = () => [...view.element().querySelectorAll('.signs > *')].map(({ className }) => className);
  phase.value = { name: 'first', secondsLeft: 60 };
  // A frame gives the new phase time to render. A poll for an empty list would pass even before
  // that.
  await new Promise(requestAnimationFrame);
  expect(signs()).toEqual([]);
  // The introduction can start now. The sign of the phase still waits, because the timer of 3900
  // ms starts anew with this id and has to run out first.
  peer.value = newUserProfile({ id: '8' });
  // The overlay must be seen alone before the phase joins it; checking just the final list would
  // not prove the order.
  await expect.poll(signs).toEqual(['effect-overlay']);
  await expect.poll(signs).toEqual(['effect-overlay', 'phase']);
});
