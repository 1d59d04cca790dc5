/*
 * Gives popups a shared close button; it shows only an icon, so the label supplies its name, and
 * the caller decides what closing means.
 */
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import './popups.css';
import { texts } from './texts.ts';

/** The close button below a popup. */
export function PopupCloseButton({ onPress }: { onPress: () => void }) {
  return (
    <Pressable class="popup-close" label={texts.close} onPress={onPress}>
      <Icon name="close" size={16} color={colors.lightText} />
    </Pressable>
  );
}
