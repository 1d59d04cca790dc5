import { useEffect } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { RoomId } from '#data/ids.ts';
import { findRoomVideo, ShownPlayer } from '#media/video/shown_player.ts';
import type { VideoPlayer } from '#media/video/video_player.ts';
import { VideoPlayerRegistry } from '#media/video/video_player_registry.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';

/** Time for the room's page to take over the player before it is released. */
const HANDOVER_MS = 1500;

interface RoomVideoOptions {
  plays: boolean;
  /** Whether the person has moved on to another room of the feed. */
  left?: boolean;
  /** Plays muted. Otherwise this room is the only one with sound. */
  silent?: boolean;
}

/** The live video of a room, playing while the feed is in sight. */
export function useRoomVideo(
  roomId: RoomId,
  { plays: wanted, left = false, silent = false }: RoomVideoOptions,
): VideoPlayer | null {
  const players = useHolder(VideoPlayerRegistry);
  const rooms = useHolder(RemovableListState);
  const plays = wanted && !left;
  const shown = useController(
    () => new ShownPlayer(players, () => findRoomVideo(rooms, roomId), silent),
    [roomId],
  );
  useEffect(() => {
    if (plays) {
      void shown.resolveMediaSource();
      return;
    }
    if (left) {
      shown.letGo();
      return;
    }
    // Keep it playing, muted: a pause could arrive after the room's page has resumed it.
    const timer = setTimeout(() => shown.letGo(), HANDOVER_MS);
    return () => clearTimeout(timer);
  }, [shown, plays, left]);
  useEvents(rooms.removedBatchEvents, (ids) => {
    if (ids.includes(roomId)) shown.letGo(); // the room has closed, so the player would retry forever
  });
  useEffect(() => (plays && !silent ? players.bringToFront(roomId) : undefined), [roomId, plays, silent]);
  return shown.player.value;
}
