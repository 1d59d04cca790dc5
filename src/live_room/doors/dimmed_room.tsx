import type { ComponentChildren } from 'preact';
import { IconButton } from '#ui_kit/buttons.tsx';
import './dimmed_room.css';
import { texts } from '../texts.ts';

interface DimmedRoomProps {
  /** Left out where the page around has a way back. */
  onLeave?: () => void;
  /** It fades away; `onFaded` tells when it cannot be seen any more. */
  fading?: boolean;
  onFaded?: () => void;
  children: ComponentChildren;
}

/** Lies over the picture of a room in which nothing goes on for the person. */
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
