/*
 * Builds the action sheet of a feed room and carries out the choice: entering, which also follows
 * a host not yet followed, hiding the host, or cancelling. The caller supplies how a room is
 * opened; hiding works on the shared room list and the gateway.
 */
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import { Relations } from '#account/people/relations.ts';
import { fillText } from '#core/text_table.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { ask, Gateway } from '#net/gateway.ts';
import { labelOf } from '#shared/people/name_of.ts';
import { useSetFollowed } from '#shared/people/use_people.ts';
import { shade } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { PostActionsSheet } from './post_actions_sheet.tsx';
import { texts } from './texts.ts';
import { feedRequests as wire } from './wire.ts';

const BARRIER = shade(40);

/** Returns a function that shows the actions for a room; it resolves when the sheet has closed. */
export function usePostActions(open: (room: FeedEntry, position: number) => void) {
  const layers = useLayers();
  const relations = useHolder(Relations);
  const setFollowed = useSetFollowed();
  const rooms = useHolder(RemovableListState);
  const gateway = useHolder(Gateway);

  const hide = (room: FeedEntry) => {
    // Cleared before the room is dropped, so the current item never points at a room that has left
    // the lists. If another room is current, it stays.
    if (rooms.currentItem.peek()?.id === room.id) rooms.currentItem.value = null;
    const params = { [wire.userId]: room.host.id, [wire.reason]: 0 };
    const request = ask(gateway, { path: wire.hidePath, params });
    // The room disappears from the lists even if the request fails.
    rooms.dropItemsFromLists([room.id], request);
  };

  return async (room: FeedEntry, position: number): Promise<void> => {
    // Read once when the sheet opens. The sheet's wording and the decision to follow in enter rest
    // on the same value, even if the relation changes meanwhile.
    const followed = relations.current(room.host).followed === true;
    const enter = () => {
      // Not awaited, so the room opens without waiting for the follow request.
      if (!followed) void setFollowed(room.host.id, true, room.id);
      open(room, position);
    };
    await layers.sheet(
      (sheet) => {
        // Wraps each choice so that the sheet is told to close before the action runs; without an
        // action, as for cancel, it only closes.
        const after = (action?: () => void) => () => {
          sheet.close();
          action?.();
        };
        return (
          <PostActionsSheet
            followed={followed}
            onOpen={after(enter)}
            onHide={after(() => hide(room))}
            onCancel={after()}
          />
        );
      },
      { barrier: BARRIER, label: fillText(texts.roomOf, { name: labelOf(room.host) }) },
    );
  };
}
