import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './help_button.css';

interface HelpButtonProps {
  label: string;
  /** A word beside the gift icon. Without it the button is round. */
  word?: string;
  onPress: () => void;
}

/** A button that opens the gifts for a host in a contest or challenge. */
export function HelpButton({ label, word, onPress }: HelpButtonProps) {
  return (
    <Pressable class="help-button" label={label} onPress={onPress}>
      <Icon name="gift" size={word ? 20 : 28} filled />
      {word}
    </Pressable>
  );
}
