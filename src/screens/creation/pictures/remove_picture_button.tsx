import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './picture_slot.css';

/** The button in the upper right corner of a picture that removes it. */
export function RemovePictureButton({ label, onPress }: { label: string; onPress: () => void }) {
  return (
    <Pressable class="remove-picture" label={label} onPress={onPress}>
      <Icon name="close" size={10} color="#fff" />
    </Pressable>
  );
}
