import { useEffect, useRef, useState } from 'preact/hooks';
import { EffectOverlay } from '#gifts/animation/effect_overlay.tsx';
import { UserAvatarView } from '#shared/people/user_avatar_view.tsx';
import { AssetImage } from '#shared/remote_assets/asset_image.tsx';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { ContestForfeit } from './contest_forfeit.tsx';
import { useHelpingGifts } from './contest_gift_sheet.tsx';
import { ContestScoreBar, ContestStep, ContestTeams } from './contest_progress.tsx';
import { PeerHostChip } from './peer_host_chip.tsx';
import './contest_stage.css';
import { useChatHeight, useScoresBesideLinks } from '../page/use_chat_height.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { useHasChanged } from '../state/use_has_changed.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import type { VideoRegion } from '../video/video_layout.ts';
import { type RoomCallPhase, RoomSessionController } from './room_session_controller.ts';

const VERSUS = 'versus.mp4';
/** How long the introduction of the hosts takes, with the time to load it. */
const INTRODUCTION_MS = 3900;

/** The overlay of a contest between two hosts: phases, scores and top givers. */
export function ContestStage() {
  const openGifts = useHelpingGifts();
  const { host } = useHolder(RoomStateHolder);
  const { shown, peer, phase } = useHolder(RoomSessionController);
  const { hosts, coveredBelow } = useHolder(RoomMediaController);
  const meets = useHasChanged(peer.value?.id);
  const followsPhase = useFollowsPhase(phase.value.name);
  const chat = useChatHeight();
  const besideLinks = useScoresBesideLinks();
  if (!hosts.value || !shown.value) return null;
  const { own, peer: other } = hosts.value;
  const { top, bottom } = own;
  const below = screenMetrics.value.height - coveredBelow.value - bottom;
  return (
    <div
      class={besideLinks ? 'contest-stage with-scores beside-links' : 'contest-stage with-scores'}
      style={{ '--top': `${top}px`, '--chat': `${chat}px`, height: bottom - top }}
    >
      <div class="host" style={within(own, own)}>
        <ContestForfeit />
      </div>
      <div class="host" style={within(own, other)}>
        <ContestForfeit ofPeer />
        {peer.value && <PeerHostChip peer={peer.value} />}
      </div>
      <ContestStep />
      <ContestScoreBar />
      <ContestTeams onCheer={() => openGifts(below)} />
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

/** The place of a host's picture on the overlay, which is as high as the own host's. */
const within = (own: VideoRegion, { left, top, right, bottom }: VideoRegion) => ({
  top: top - own.top,
  bottom: own.bottom - bottom,
  left,
  width: right - left,
  '--picture': `${bottom - top}px`, // a high chat shortens the overlay, not the picture
});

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
  return last.current.follows && introduced === peer;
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
