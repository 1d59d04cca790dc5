/*
 * Shows a door through the real hook and ends the room under it, to see who is shut out. The first
 * answer gives a price or none; then the answers turn into refusals and the removal event names
 * the room. A door that asks again becomes closed, and one that ignores the event keeps its state.
 */
import { expect, test, vi } from 'vitest';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { Emitter } from '#core/emitter.ts';
import { HolderScope } from '#core/holder_scope.ts';
import { Platform } from '#platform/platform.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { refusal } from '#testing/fake_gateway.ts';
import { releaseAfterTest } from '#testing/release_after_test.ts';
import { render } from '#testing/render.tsx';
import { HolderProvider } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { useRoomDoor } from './use_room_door.ts';

function Door({ outside }: { outside: boolean }) {
  return <p>{useRoomDoor('a', { outside }).state.value.kind}</p>;
}

test.each([
  ['somebody in the next room', true, null, 'closed'],
  ['somebody who has not paid', false, 30, 'closed'],
  ['somebody inside, who can stay', false, null, 'open'],
])('a room ends for %s', async (_, outside, entryPrice, expected) => {
  const answer = vi.fn(async () => ({ entryPrice, owner: { id: 'host' } }));
  const removedBatchEvents = new Emitter<readonly string[]>();
  const rooms = { removedBatchEvents, fetchCachedRecord: answer, refreshRecord: answer };
  // Wallet and telemetry are empty objects, as no case pays.
  const holders = releaseAfterTest(new HolderScope())
    .lend(RemovableListState, rooms as never)
    .lend(WalletStore, {} as never)
    .lend(Telemetry, {} as never)
    .lend(Platform, { connectivity: { restored: new Emitter() } } as never);
  const view = render(
    <HolderProvider scope={holders}>
      <LayerHost layers={releaseAfterTest(new LayerStack())}>
        <Door outside={outside} />
      </LayerHost>
    </HolderProvider>,
  );
  // The first answer must be in before the refusal is set, or the door could close while loading
  // and the event would prove nothing.
  await expect.element(view.getByText(entryPrice ? 'priced' : 'open')).toBeVisible();
  answer.mockRejectedValue(refusal(404, 'the room has ended'));
  removedBatchEvents.emit(['a']);
  // The third case expects `open`, which is on the screen already. Without this pause it would
  // pass before a wrong reload could close the door.
  await new Promise((done) => setTimeout(done, 50));
  await expect.element(view.getByText(expected)).toBeVisible();
});
