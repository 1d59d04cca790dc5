import type { ComponentChildren } from 'preact';
import type { UserProfile } from '#data/user_profile.ts';
import { Gap } from '#ui_kit/layout.tsx';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { RemoteImage } from '#ui_kit/remote_image.tsx';
import { Spinner } from '#ui_kit/spinner.tsx';
import './calls.css';

interface CallBackdropProps {
  /** Null as long as it is not known who is called. */
  peer: UserProfile | null | undefined;
  /** The other is not here yet. */
  waiting: boolean;
  /** Lies over it: the other, once they can be seen. */
  children?: ComponentChildren;
}

/** Whom the person speaks with, as long as they cannot be seen. */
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
