import type { ComponentChildren } from 'preact';
import type { UserProfile } from '#data/people/user_profile.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { Gap } from '#ui_kit/frame/layout.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './calls.css';
import './call_backdrop.css';

interface CallBackdropProps {
  /** Null until the other person's profile has loaded. */
  peer: UserProfile | null | undefined;
  /** Whether the other person has yet to join. */
  waiting: boolean;
  /** The other person's video, drawn over the backdrop. */
  children?: ComponentChildren;
}

/** The background of a call: the other person's picture while there is no video of them. */
export function CallBackdrop({ peer, waiting, children }: CallBackdropProps) {
  const masked = peer?.masked === true;
  return (
    <div class="remote-view">
      <RemoteImage src={masked ? null : peer?.avatarUrl} height="100%" fit="cover" instead={false} />
      <div class="only-heard">
        {peer && <UserAvatarView profile={peer} masked={masked} size={120} />}
        {waiting ? <Spinner size={24} /> : <Gap size={24} />}
      </div>
      {children}
    </div>
  );
}
