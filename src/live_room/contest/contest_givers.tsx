import type { UserProfile } from '#data/people/user_profile.ts';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import './contest_givers.css';

interface ContestGiversProps {
  /** The top giver first. */
  givers: readonly UserProfile[];
  /** Mirrors the order for the other host, so that the first seats meet in the middle. */
  ofPeer?: boolean;
  seats?: number;
}

/** The top givers of one host during a contest. */
export function ContestGivers({ givers, ofPeer, seats: count = 4 }: ContestGiversProps) {
  const openProfile = useOpenProfile();
  const seats = Array.from({ length: count }, (_, at) => givers[at]);
  return (
    <div class={ofPeer ? 'contest-givers of-peer' : 'contest-givers'}>
      {seats.map((user, at) => (
        <span key={at} class="seat">
          <Switcher show={user?.id ?? ''} how="scale" ms={250}>
            {user ? (
              <UserAvatarView
                profile={user}
                size={24}
                masked={user.masked === true}
                onPress={() => openProfile(user)}
              />
            ) : (
              <span class="free">
                <Icon name="person" size={12} />
              </span>
            )}
          </Switcher>
          <b>{at + 1}</b>
        </span>
      ))}
    </div>
  );
}
