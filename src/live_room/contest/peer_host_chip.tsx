/*
 * Shows the other host of a running contest as a chip that opens their profile and can follow
 * them. The session controller says who that host is, and Relations turns the profile into the one
 * used for the name, the profile page and the follow state. The follow button goes away once that
 * state is true.
 */
import { Relations } from '#account/people/relations.ts';
import { useOpenProfile, useSetFollowed } from '#shared/people/use_people.ts';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { texts } from '../texts.ts';
import './peer_host_chip.css';
import { useContestHosts } from './contest_stage.tsx';
import { RoomSessionController } from './room_session_controller.ts';

/** The other host of a contest, with a button to follow them. */
export function PeerHostChip() {
  const openProfile = useOpenProfile();
  const relations = useHolder(Relations);
  const setFollowed = useSetFollowed();
  const peer = useHolder(RoomSessionController).peer.value;
  // useContestHosts is a hook, so it stands first in the condition: after `!peer ||` it would be
  // skipped in some renders. The peer is null until their profile has loaded.
  if (!useContestHosts() || !peer) return null;
  const host = relations.current(peer);
  return (
    <div class="peer-host">
      <Pressable onPress={() => openProfile(host)}>
        <UserNameLine profile={host} size="small" weight={500} />
      </Pressable>
      {host.followed !== true && (
        <Pressable class="follow" onPress={() => setFollowed(host.id, true)}>
          {texts.follow}
        </Pressable>
      )}
    </div>
  );
}
