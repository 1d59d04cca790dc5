import type { ComponentChildren } from 'preact';
import { SettingsProvider } from '#account/settings_provider.ts';
import { Badge } from '#ui_kit/controls/badge.tsx';
import { Icon, type IconName } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RoomSideState } from '../sides/room_side_state.ts';
import { RoomSlotKind, RoomSlotOrder } from '../state/room_slot_order.ts';
import './room_tool_sheet.css';
import { texts } from '../texts.ts';

interface RoomToolSheetProps {
  onClose: () => void;
  onRooms: () => void;
  onMessages: () => void;
  onClearStage: () => void;
  onShare: () => void;
}

/** The sheet of room tools. Every tool closes it, except the switch. */
export function RoomToolSheet({ onClose, ...does }: RoomToolSheetProps) {
  const { lowSlots, highSlots } = useHolder(RoomSlotOrder);
  const { unreadCount } = useHolder(RoomSideState);
  const settings = useHolder(SettingsProvider);
  const thenClose = (action: () => void) => () => {
    onClose();
    action();
  };
  const tileOf = (slot: RoomSlotKind) => {
    switch (slot) {
      case RoomSlotKind.rooms:
        return <Tile icon="live" label={texts.followedRooms} onPress={thenClose(does.onRooms)} />;
      case RoomSlotKind.messages:
        return (
          <Tile icon="chat" label={texts.messages} onPress={thenClose(does.onMessages)}>
            <Badge count={unreadCount.value} style={atCorner} />
          </Tile>
        );
      case RoomSlotKind.clearStage:
        return <Tile icon="eyeOff" label={texts.clearStage} onPress={thenClose(does.onClearStage)} />;
      case RoomSlotKind.share:
        return <Tile icon="share" label={texts.share} onPress={thenClose(does.onShare)} />;
      default: {
        const on = slot === RoomSlotKind.pipOn;
        return (
          <Tile
            icon="smallWindow"
            label={texts.pictureInPicture}
            on={on}
            onPress={() => void settings.setPictureInPicture(!on)}
          />
        );
      }
    }
  };
  return (
    <div class="room-tools">
      {[lowSlots.value, highSlots.value].map((slots, row) => (
        <div key={row}>{slots.map(tileOf)}</div>
      ))}
    </div>
  );
}

/** Over the upper right corner of the picture. A larger badge grows away from it. */
const atCorner = { position: 'absolute', bottom: 'calc(100% - 12px)', left: 'calc(100% - 12px)' } as const;

interface TileProps {
  icon: IconName;
  label: string;
  /** The state of a switch. */
  on?: boolean;
  onPress: () => void;
  children?: ComponentChildren;
}

function Tile({ icon, label, on, onPress, children }: TileProps) {
  return (
    <Pressable onPress={onPress} pressed={on}>
      <span class={on ? 'picture on' : 'picture'}>
        <Icon name={icon} size={22} />
        {children}
      </span>
      {label}
    </Pressable>
  );
}
