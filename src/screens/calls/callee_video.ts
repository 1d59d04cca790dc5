import type { RemovableListState } from '#account/lists/removable_list_state.ts';
import { findRoomVideo, type SharedVideo } from '#media/video/shown_player.ts';
import type { CallEntryRecord } from '#realtime/calls/call_entry.ts';
import type { CallService } from '#realtime/calls/call_service.ts';

/** Finds the video to show for a person. If it has to look for their room, it also updates their list entry. */
export async function findCalleeVideo(
  { id, owner, videoUrl }: CallEntryRecord,
  rooms: Pick<RemovableListState, 'findOrFetchById' | 'fetchCachedRecord'>,
  calls: Pick<CallService, 'replaceListItemById'>,
): Promise<SharedVideo | null> {
  if (videoUrl) return { key: videoUrl, address: videoUrl };
  if (owner.masked) return null; // the room would reveal who they are
  const roomId = await rooms.findOrFetchById(owner.id);
  calls.replaceListItemById(id, roomId !== null);
  return roomId === null ? null : findRoomVideo(rooms, roomId);
}
