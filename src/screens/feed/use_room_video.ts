import { useEffect } from 'preact/hooks';
import { RemovableListState } from '#account/removable_list_state.ts';
import { placeOfRoom, ShownPlayer } from '#media/video/shown_player.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useEvents } from '#ui_kit/use_events.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';

/** So long a player waits for the page of its room, which goes on with it. */
const HANDOVER_MS = 1500;

interface RoomVideoOptions {
  plays: boolean;
  /** The person is at another room of the feed. */
  left?: boolean;
  /** Otherwise it is heard, and no other one. */
  silent?: boolean;
}

/** What a room sends, while it plays and the person is there. */
export function useRoomVideo(
  roomId: string,
  { plays: wanted, left = false, silent = false }: RoomVideoOptions,
): VideoPlayer | null {
  const players = useHolder(VideoPlayerRegistry);
  const rooms = useHolder(RemovableListState);
  const plays = wanted && !left;
  const shown = useController(() => {
    const find = async () => placeOfRoom(await rooms.fetchCachedRecord(roomId));
    return new ShownPlayer(players, find, silent);
  }, [roomId]);
  useEffect(() => {
    if (plays) {
      void shown.resolveMediaSource();
      return;
    }
    if (left) {
      shown.letGo();
      return;
    }
    // It plays on unheard: a pause could come after the room's page has let it go on.
    const timer = setTimeout(() => shown.letGo(), HANDOVER_MS);
    return () => clearTimeout(timer);
  }, [shown, plays, left]);
  useEvents(rooms.removedBatchEvents, (ids) => {
    if (ids.includes(roomId)) shown.letGo(); // it has ended: its player would ask for more without end
  });
  useEffect(() => (plays && !silent ? players.bringToFront(roomId) : undefined), [roomId, plays, silent]);
  return shown.player.value;
}
