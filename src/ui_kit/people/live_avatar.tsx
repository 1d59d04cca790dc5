import { fillText } from '#core/text_table.ts';
import { useMovingInSight } from '../moving_in_sight.ts';
import { Pressable } from '../pressable.tsx';
import { texts } from '../texts.ts';
import { DecoratedAvatar, type DecoratedAvatarProps } from './decorated_avatar.tsx';
import './live_avatar.css';

interface LiveAvatarProps extends DecoratedAvatarProps {
  /** They have a room open. */
  live: boolean;
  /** What a tap does then, in place of `onPress`; when not given, it is for what lies around. */
  onOpenRoom?: () => void;
}

/** A person's decorated picture; while they have a room open, a tag says so and takes the place of the small sign. */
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
  const tag = useMovingInSight<HTMLSpanElement>();
  return (
    <span ref={tag} class="tag">
      <i />
      <b>{texts.live}</b>
    </span>
  );
}
