import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './creation_button.css';

interface CreationButtonProps {
  label: string;
  onPress: () => void;
  /** Floats over the list that fills the page. */
  floats?: boolean;
  /** Takes the full width. */
  wide?: boolean;
}

/** The main button of the creation pages, centred near the bottom. */
export function CreationButton({ label, onPress, floats = false, wide = false }: CreationButtonProps) {
  const look = `creation-button${floats ? ' floating' : ''}${wide ? ' wide' : ''}`;
  return (
    <Pressable class={look} onPress={onPress}>
      {label}
    </Pressable>
  );
}
