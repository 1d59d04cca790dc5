import { Icon } from '#ui_kit/icon.tsx';
import { Pressable } from '#ui_kit/pressable.tsx';
import './help_button.css';

interface HelpButtonProps {
  label: string;
  /** Stands beside the gift; without it the button is round. */
  word?: string;
  onPress: () => void;
}

/** Leads to the gifts that help a host beside whom somebody stands. */
export function HelpButton({ label, word, onPress }: HelpButtonProps) {
  return (
    <Pressable class="help-button" label={label} onPress={onPress}>
      <Icon name="gift" size={word ? 20 : 28} filled />
      {word}
    </Pressable>
  );
}
