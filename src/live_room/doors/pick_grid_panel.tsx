import { useMemo, useState } from 'preact/hooks';
import { RemovableListState } from '#account/removable_list_state.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import { PrimaryButton } from '#ui_kit/buttons.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { Text } from '#ui_kit/text.tsx';
import { useHolder } from '#ui_kit/use_holder.tsx';
import './pick_grid_panel.css';
import { texts } from '../texts.ts';

export interface PickGridPanelProps {
  /** The room in which one cannot stay. */
  besides: string;
  onRoomTap: (room: FeedEntry) => void;
}

const PICKS = 3;

/** Some of the rooms that are open, others with each tap on the button. */
export function PickGridPanel({ besides, onRoomTap }: PickGridPanelProps) {
  const { firstList } = useHolder(RemovableListState);
  const [turn, pickAgain] = useState(0);
  const rooms = (firstList.value ?? []).filter(({ id }) => id !== besides);
  const picked = useMemo(() => pickSome(rooms, PICKS), [turn, rooms.length]);
  if (picked.length === 0) return null;
  return (
    <div class="pick-grid">
      <h3>{texts.otherRooms}</h3>
      <div>
        {picked.map((room) => (
          <Pressable key={room.id} onPress={() => onRoomTap(room)}>
            <RemoteImage src={room.coverUrl ?? room.host.avatarUrl} ratio={0.8} radius={8} />
            <Text size={12} lines={1}>
              {room.title ?? room.host.displayName}
            </Text>
          </Pressable>
        ))}
      </div>
      {rooms.length > PICKS && (
        <PrimaryButton label={texts.otherPicks} height={45} onPress={() => pickAgain((last) => last + 1)} />
      )}
    </div>
  );
}

function pickSome<T>(items: readonly T[], count: number): readonly T[] {
  const left = [...items];
  const picked: T[] = [];
  while (picked.length < count && left.length > 0) {
    picked.push(...left.splice(Math.floor(Math.random() * left.length), 1));
  }
  return picked;
}
