/*
 * Offers up to three rooms other than the current one and draws a new set when the button is
 * pressed. The picks live in a ref, so a render caused by a changed list hands them to `pickSome`
 * again and keeps those still open. The button empties the ref and raises a counter, whose sole
 * use is to cause the next render.
 */
import { useRef, useState } from 'preact/hooks';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { RoomId } from '#data/ids.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { ItemOwnerTile } from '#shared/rooms/room_cards.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import './pick_grid_panel.css';
import { texts } from '../texts.ts';

interface PickGridPanelProps {
  /** The id of the current room, which is not offered. */
  besides: RoomId;
  onRoomTap: (room: FeedEntry) => void;
}

const PICKS = 3;

/** A few open rooms; a button shows others. */
export function PickGridPanel({ besides, onRoomTap }: PickGridPanelProps) {
  const { firstList } = useHolder(RemovableListState);
  const picked = useRef<readonly FeedEntry[]>([]);
  const [, draw] = useState(0);
  const rooms = (firstList.value ?? []).filter(({ id }) => id !== besides);
  picked.current = pickSome(rooms, PICKS, picked.current);
  if (picked.current.length === 0) return null;
  const pickAgain = () => {
    // Emptied first, so that the next render draws from all the rooms; some of the same ones may
    // come back.
    picked.current = [];
    draw((last) => last + 1);
  };
  return (
    <div class="pick-grid">
      <h3>{texts.otherRooms}</h3>
      <div>
        {picked.current.map((room) => (
          <ItemOwnerTile key={room.id} room={room} onPress={() => onRoomTap(room)} />
        ))}
      </div>
      {rooms.length > PICKS && <PrimaryButton label={texts.otherPicks} height={45} onPress={pickAgain} />}
    </div>
  );
}

/** Rooms picked before keep their places while they are open. Each closed one is replaced. */
function pickSome(
  rooms: readonly FeedEntry[],
  count: number,
  before: readonly FeedEntry[] = [],
): readonly FeedEntry[] {
  const left = rooms.filter(({ id }) => !before.some((one) => one.id === id));
  const another = () => left.splice(Math.floor(Math.random() * left.length), 1);
  // With a, b, c before and a, c, d open, b has closed, so d takes the second place. If nothing is
  // left, `splice` returns an empty array and `flatMap` drops the place.
  const picked = before.flatMap(({ id }) => rooms.find((room) => room.id === id) ?? another());
  while (picked.length < count && left.length > 0) picked.push(...another());
  return picked;
}
