import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './creation_button.css';

interface CreationButtonProps {
  label: string;
  onPress: () => void;
  /** See `Pressable`. */
  commits?: boolean;
  /** Floats over the list that fills the page. */
  floats?: boolean;
  /** Takes the full width. */
  wide?: boolean;
}

/** The main button of the creation pages, centred near the bottom. */
export function CreationButton({ floats = false, wide = false, ...button }: CreationButtonProps) {
  const look = `creation-button${floats ? ' floating' : ''}${wide ? ' wide' : ''}`;
  return (
    <Pressable class={look} onPress={button.onPress} commits={button.commits}>
      {button.label}
    </Pressable>
  );
}
