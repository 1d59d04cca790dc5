import { expect, test } from 'vitest';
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
import { useRoomDoor } from './use_room_door.ts';

test('a room that ends closes at once for the people outside', async () => {
  const removedBatchEvents = new Emitter<readonly string[]>();
  let ended = false;
  const fetchCachedRecord = async (id: string) => {
    if (ended) throw refusal(404, '直播已经结束');
    return { id, entryPrice: null };
  };
  const holders = releaseAfterTest(new HolderScope())
    .lend(RemovableListState, { removedBatchEvents, fetchCachedRecord } as unknown as RemovableListState)
    .lend(Platform, { connectivity: {} } as Platform)
    .lend(WalletStore, {} as WalletStore)
    .lend(Telemetry, {} as Telemetry);
  const Room = (place: { outside?: boolean }) => <p>{useRoomDoor('9001', place).state.value.kind}</p>;
  const view = render(
    <HolderProvider scope={holders}>
      <Room outside />
      <Room />
    </HolderProvider>,
  );
  const doors = () =>
    view
      .getByText(/open|closed/)
      .elements()
      .map(({ textContent }) => textContent);
  await expect.poll(doors).toEqual(['open', 'open']);
  ended = true;
  removedBatchEvents.emit(['9001']);
  await expect.poll(doors).toEqual(['closed', 'open']);
});
