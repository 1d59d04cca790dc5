import { Pressable } from '#ui_kit/pressable.tsx';
import './creation_button.css';

interface CreationButtonProps {
  label: string;
  onPress: () => void;
  /** Lies over the list that fills the page's body. */
  floats?: boolean;
  /** As wide as its place. */
  wide?: boolean;
}

/** Begins or sends something of the person's own; it stands in the middle near the page's bottom. */
export function CreationButton({ label, onPress, floats = false, wide = false }: CreationButtonProps) {
  const look = `creation-button${floats ? ' floating' : ''}${wide ? ' wide' : ''}`;
  return (
    <Pressable class={look} onPress={onPress}>
      {label}
    </Pressable>
  );
}
