import { useEffect, useRef, useState } from 'preact/hooks';
import { EffectOverlay } from '#gifts/animation/effect_overlay.tsx';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { AssetImage } from '#shared/remote_assets/asset_image.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { ContestForfeit } from './contest_forfeit.tsx';
import './contest_stage.css';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { useHasChanged } from '../state/use_has_changed.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import type { VideoRegion } from '../video/video_layout.ts';
import { type RoomCallPhase, RoomSessionController } from './room_session_controller.ts';

const VERSUS = 'versus.mp4';
/** How long the introduction of the hosts takes, with the time to load it. */
const INTRODUCTION_MS = 3900;

/** The places of the two hosts of a contest on the stage; null while there is none. */
export function useContestHosts() {
  const { hosts } = useHolder(RoomMediaController);
  return useHolder(RoomSessionController).shown.value ? hosts.value : null;
}

/** The forfeits over the pictures of a contest. */
export function ContestStage() {
  const hosts = useContestHosts();
  if (!hosts) return null;
  return (
    <div class="contest-stage">
      <div class="host" style={boxOf(hosts.own)}>
        <ContestForfeit />
      </div>
      <div class="host" style={boxOf(hosts.peer)}>
        <ContestForfeit ofPeer />
      </div>
    </div>
  );
}

const boxOf = ({ left, top, right, bottom }: VideoRegion) => ({
  top,
  left,
  width: right - left,
  height: bottom - top,
});

/** Introduces the hosts of a contest, and announces each new phase. */
export function ContestSigns() {
  const { host } = useHolder(RoomStateHolder);
  const { peer, phase } = useHolder(RoomSessionController);
  const hosts = useContestHosts();
  const meets = useHasChanged(peer.value?.id);
  const followsPhase = useFollowsPhase(phase.value.name);
  if (!hosts) return null;
  return (
    <div class="signs">
      {meets && peer.value && (
        <EffectOverlay key={peer.value.id} asset={VERSUS}>
          <div class="hosts">
            <UserAvatarView profile={host.value} size={50} />
            <UserAvatarView profile={peer.value} size={50} />
          </div>
        </EffectOverlay>
      )}
      {followsPhase && <PhaseSign />}
    </div>
  );
}

/**
 * Whether the contest was in another phase before this one. The introduction of the hosts comes first: it is in the same
 * place as the sign of a new phase. A person who enters during a contest sees only the introduction.
 */
function useFollowsPhase(name: RoomCallPhase['name']): boolean {
  const last = useRef({ name, follows: false });
  if (last.current.name !== name) last.current = { name, follows: last.current.name !== 'none' };
  const peer = useHolder(RoomSessionController).peer.value?.id;
  const [introduced, introduce] = useState(peer);
  useEffect(() => {
    const timer = setTimeout(() => introduce(peer), INTRODUCTION_MS);
    return () => clearTimeout(timer);
  }, [peer]);
  return last.current.follows && peer !== undefined && introduced === peer;
}

/** Announces a new phase for a moment. */
function PhaseSign() {
  const { name } = useHolder(RoomSessionController).phase.value;
  if (name !== 'first' && name !== 'second') return null;
  return (
    <div key={name} class="phase">
      <AssetImage name={`call_${name}.webp`} width={121} height={95} />
    </div>
  );
}
