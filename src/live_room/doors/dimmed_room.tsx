import type { ComponentChildren } from 'preact';
import { IconButton } from '#ui_kit/buttons.tsx';
import './dimmed_room.css';
import { texts } from '../texts.ts';

interface DimmedRoomProps {
  onLeave: () => void;
  children: ComponentChildren;
}

/** Lies over the picture of a room in which nothing goes on for the person, with a way out. */
export function DimmedRoom({ onLeave, children }: DimmedRoomProps) {
  return (
    <div class="dimmed-room">
      {children}
      <div class="leave">
        <IconButton icon="close" size={20} label={texts.leave} onPress={onLeave} />
      </div>
    </div>
  );
}
