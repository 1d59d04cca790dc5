import { useEffect } from 'preact/hooks';
import { RemovableListState } from '#account/removable_list_state.ts';
import { placeOfRoom, ShownPlayer } from '#media/video/shown_player.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';

/** So long a player waits for the page of its room, which goes on with it. */
const HANDOVER_MS = 1500;

export interface RoomVideoOptions {
  plays: boolean;
  /** Otherwise it is heard, and no other one. */
  silent?: boolean;
}

/** What a room sends, while `plays` is true. */
export function useRoomVideo(
  roomId: string,
  { plays, silent = false }: RoomVideoOptions,
): VideoPlayer | null {
  const players = useHolder(VideoPlayerRegistry);
  const rooms = useHolder(RemovableListState);
  const shown = useController(() => {
    const find = async () => placeOfRoom(await rooms.fetchCachedRecord(roomId));
    return new ShownPlayer(players, find, silent);
  }, [roomId]);
  useEffect(() => {
    if (plays) {
      void shown.resolveMediaSource();
      return;
    }
    // It plays on unheard: a pause could come after the room's page has let it go on.
    const timer = setTimeout(() => shown.letGo(), HANDOVER_MS);
    return () => clearTimeout(timer);
  }, [shown, plays]);
  useEffect(() => (plays && !silent ? players.bringToFront(roomId) : undefined), [roomId, plays, silent]);
  return shown.player.value;
}
