import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './hang_up_button.css';

/** The way out of a call that has not begun. Every tap counts: the call may be a mistake, and there is little time. */
export function HangUpButton({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable class="hang-up" onPress={onPress}>
      <span>
        <Icon name="hangUp" size={34} color="#fff" />
      </span>
      {label}
    </Pressable>
  );
}
