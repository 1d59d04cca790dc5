import type { ComponentChildren } from 'preact';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import './dimmed_room.css';
import { texts } from '../texts.ts';

interface DimmedRoomProps {
  /** Omitted where the surrounding page has a back button. */
  onLeave?: () => void;
  /** Fades out, then calls `onFaded`. */
  fading?: boolean;
  onFaded?: () => void;
  children: ComponentChildren;
}

/** A dark cover over the picture of a room that is closed or has ended. */
export function DimmedRoom({ onLeave, fading = false, onFaded, children }: DimmedRoomProps) {
  return (
    <div
      class={fading ? 'dimmed-room fading' : 'dimmed-room'}
      inert={fading}
      onTransitionEnd={({ target, currentTarget }) => fading && target === currentTarget && onFaded?.()}
    >
      {children}
      {onLeave && (
        <div class="leave">
          <IconButton icon="close" size={20} label={texts.leave} onPress={onLeave} />
        </div>
      )}
    </div>
  );
}
