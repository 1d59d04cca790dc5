import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import { IconButton } from '#ui_kit/controls/buttons.tsx';
import { useOverlay } from '#ui_kit/layers/use_overlay.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import './dimmed_room.css';
import { useHeldBanners } from '../banners/room_banner_queue.ts';
import { texts } from '../texts.ts';

interface DimmedRoomProps {
  /** The accessible name of a cover that comes over an open room, whose views it blocks. */
  title?: string;
  /** Omitted where the surrounding page has a back button. */
  onLeave?: () => void;
  /** Fades out, then calls `onFaded`. */
  fading?: boolean;
  onFaded?: () => void;
  children: ComponentChildren;
}

/** A dark cover over the picture of a room that is closed or has ended. */
export function DimmedRoom({ title, onLeave, fading = false, onFaded, children }: DimmedRoomProps) {
  const cover = useRef<HTMLDivElement>(null);
  const blocks = title !== undefined;
  useOverlay(cover, blocks && !fading ? onLeave : undefined);
  const since = useSince(title, { unasked: true });
  useHeldBanners(blocks && !fading);
  return (
    <div
      ref={cover}
      class={fading ? 'dimmed-room fading' : 'dimmed-room'}
      {...(blocks ? { role: 'dialog', 'aria-modal': true, 'aria-label': title } : undefined)}
      data-since={since}
      inert={fading}
      onTransitionEnd={({ target, currentTarget }) => fading && target === currentTarget && onFaded?.()}
    >
      <div class={onLeave ? 'content beside-leave' : 'content'}>{children}</div>
      {onLeave && (
        <div class="leave">
          <IconButton icon="close" size={20} label={texts.leave} onPress={onLeave} />
        </div>
      )}
    </div>
  );
}
