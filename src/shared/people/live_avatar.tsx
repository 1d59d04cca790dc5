import { fillText } from '#core/text_table.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { usePauseOutOfSight } from '#ui_kit/frame/use_pause_out_of_sight.ts';
import { texts } from '../texts.ts';
import { DecoratedAvatar, type DecoratedAvatarProps } from './decorated_avatar.tsx';
import './live_avatar.css';

interface LiveAvatarProps extends DecoratedAvatarProps {
  /** Whether the person has an open live room. */
  live: boolean;
  /** Replaces `onPress` while the person is live. Without it, taps go to the view around the picture. */
  onOpenRoom?: () => void;
}

/** A person's decorated picture. While they are live, a tag replaces the small badge. */
export function LiveAvatar({ live, onOpenRoom, ...avatar }: LiveAvatarProps) {
  if (!live) return <DecoratedAvatar {...avatar} />;
  const picture = (
    <>
      <DecoratedAvatar {...avatar} badges={false} onPress={undefined} />
      <LiveTag />
    </>
  );
  if (!onOpenRoom) return <div class="live-avatar">{picture}</div>;
  const label = fillText(texts.roomOf, { name: avatar.profile.displayName ?? '' });
  return (
    <Pressable class="live-avatar" label={label} onPress={onOpenRoom}>
      {picture}
    </Pressable>
  );
}

function LiveTag() {
  const tag = usePauseOutOfSight<HTMLSpanElement>();
  return (
    <span ref={tag} class="tag">
      <i />
      <b>{texts.live}</b>
    </span>
  );
}
