import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './hang_up_button.css';

/** The way out of a call that has not begun. */
export function HangUpButton({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    // It appears where the person may still be tapping to call.
    <Pressable class="hang-up" commits onPress={onPress}>
      <span>
        <Icon name="hangUp" size={34} color="#fff" />
      </span>
      {label}
    </Pressable>
  );
}
