/*
 * Shows a person's picture as a circle, or a drawing when there is none. A picture that has loaded
 * before is drawn as a bare image; others go through `RemoteImage`, which brings the drawing as
 * its substitute. The record of loaded addresses is kept outside the component, so a failed known
 * picture is removed from it and the view redraws along the other path.
 */
import { useState } from 'preact/hooks';
import type { UserProfile } from '#data/people/user_profile.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { NobodyArt } from '#ui_kit/pictures/illustration.tsx';
import { forgetShown, RemoteImage, wasShown } from '#ui_kit/pictures/remote_image.tsx';
import { labelOf } from './name_of.ts';
import './user_avatar_view.css';

interface UserAvatarViewProps {
  profile: Pick<UserProfile, 'avatarUrl' | 'displayName'>;
  size: number;
  /** Hides the person's picture. */
  masked?: boolean;
  /** Leaves out the border, for a picture inside a frame. */
  framed?: boolean;
  /**
   * Without it the bare picture is returned, so a list row that is itself pressable gets no nested
   * button.
   */
  onPress?: () => void;
}

/** A person's picture in a circle. */
export function UserAvatarView({ profile, size, masked, framed, onPress }: UserAvatarViewProps) {
  // The number is never read. Changing it forces a redraw, because forgetting an address does not
  // change the component's own state.
  const [, draw] = useState(0);
  const url = masked ? null : profile.avatarUrl;
  const border = framed ? undefined : `1px solid ${colors.greyText}`;
  const picture =
    url && wasShown(url) ? (
      // A single element: long lists show the same faces again and again.
      <img
        key={url}
        class="known-face"
        src={url}
        alt=""
        decoding="sync"
        draggable={false}
        style={{ width: size, height: size, border }}
        onError={() => {
          // Must come before the redraw, or `wasShown` would still be true and the same failing
          // image would be drawn again.
          forgetShown(url);
          draw((drawn) => drawn + 1);
        }}
      />
    ) : (
      <RemoteImage
        src={url}
        width={size}
        height={size}
        radius="50%"
        instead={<NobodyArt />}
        style={{ border }}
      />
    );
  if (!onPress) return picture;
  // The picture has an empty alternative text, so the button takes its accessible name from
  // `labelOf`, which is also told whether the person is masked.
  return (
    <Pressable onPress={onPress} label={labelOf({ ...profile, masked })} style={{ flex: 'none' }}>
      {picture}
    </Pressable>
  );
}
