import { WalletStore } from '#account/coins/wallet_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { RoomId } from '#data/ids.ts';
import { Platform } from '#platform/platform.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RoomDoor } from './room_door.ts';

/**
 * The `RoomDoor` of a room, for as long as the view is there. It closes as soon as the room ends, for a view `outside` the
 * room and for somebody who has not paid. Inside people can stay.
 */
export function useRoomDoor(roomId: RoomId, { outside = false } = {}): RoomDoor {
  const rooms = useHolder(RemovableListState);
  const wallet = useHolder(WalletStore);
  const telemetry = useHolder(Telemetry);
  const { connectivity } = useHolder(Platform);
  const door = useController(() => {
    const opened = new RoomDoor(rooms, roomId, wallet, telemetry, connectivity.restored);
    void opened.load();
    return opened;
  });
  useFresh(door);
  useEvents(rooms.removedBatchEvents, (ids) => {
    const stays = !outside && door.state.peek().kind !== 'priced';
    if (!stays && ids.includes(roomId)) void door.load();
  });
  return door;
}
