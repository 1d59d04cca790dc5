import type { UserProfile } from '#data/people/user_profile.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { NobodyArt } from '#ui_kit/pictures/illustration.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { nameOf } from './name_of.ts';

interface UserAvatarViewProps {
  profile: Pick<UserProfile, 'avatarUrl' | 'displayName'>;
  size: number;
  /** Hides the person's picture. */
  masked?: boolean;
  /** Leaves out the border, for a picture inside a frame. */
  framed?: boolean;
  onPress?: () => void;
}

/** A person's picture in a circle. */
export function UserAvatarView({ profile, size, masked, framed, onPress }: UserAvatarViewProps) {
  const picture = (
    <RemoteImage
      src={masked ? null : profile.avatarUrl}
      width={size}
      height={size}
      radius="50%"
      instead={<NobodyArt />}
      style={framed ? undefined : { border: `1px solid ${colors.greyText}` }}
    />
  );
  if (!onPress) return picture;
  return (
    <Pressable onPress={onPress} label={nameOf({ ...profile, masked })} style={{ flex: 'none' }}>
      {picture}
    </Pressable>
  );
}
