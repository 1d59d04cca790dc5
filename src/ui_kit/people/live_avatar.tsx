import { fillText } from '#core/text_table.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { Pressable } from '../pressable.tsx';
import { texts } from '../texts.ts';
import { DecoratedAvatar } from './decorated_avatar.tsx';
import './live_avatar.css';

export interface LiveAvatarProps {
  profile: UserProfile;
  size: number;
  /** As of a decorated picture. */
  place?: number;
  /** Leads to their room; when not given, a tap is for what lies around. */
  onPress?: () => void;
}

/** The picture of somebody who has a room open, with a tag that says so. */
export function LiveAvatar({ profile, size, place, onPress }: LiveAvatarProps) {
  const picture = (
    <>
      <DecoratedAvatar profile={profile} size={size} place={place} badges={false} />
      <span>{texts.live}</span>
    </>
  );
  if (!onPress) return <div class="live-avatar">{picture}</div>;
  const label = fillText(texts.roomOf, { name: profile.displayName ?? '' });
  return (
    <Pressable class="live-avatar" label={label} onPress={onPress}>
      {picture}
    </Pressable>
  );
}
