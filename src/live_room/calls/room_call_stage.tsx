/*
 * Places the call's overlay exactly over the region that the media controller reports for the
 * pictures. Inside it lie the score bar, the other host's chip, the loser's cover, the givers of
 * both sides, the opening effect and the phase sign. All of them draw on the same session state,
 * so a new score or phase redraws them without being passed along. The gift sheet opened from here
 * is sized to fit below the pictures.
 */
import { RoomOutcomeKind } from '#data/room_call.ts';
import type { UserProfile } from '#data/user_profile.ts';
import { EffectOverlay } from '#gifts/animation/effect_overlay.tsx';
import { IconButton } from '#ui_kit/buttons.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { Painter } from '#ui_kit/painter.tsx';
import { paintDuelSide } from '#ui_kit/painters.ts';
import { UserAvatarView } from '#ui_kit/people/user_avatar_view.tsx';
import { AssetImage } from '#ui_kit/remote_assets/asset_image.tsx';
import { screenMetrics } from '#ui_kit/screen_metrics.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { CallForfeit } from './call_forfeit.tsx';
import { CallGiftSheet } from './call_gift_sheet.tsx';
import { CallGivers } from './call_givers.tsx';
import { PeerHostChip } from './peer_host_chip.tsx';
import './room_call_stage.css';
import { RoomSessionController } from '../room_session_controller.ts';
import { RoomStateHolder } from '../room_state_holder.ts';
import { callGiftTexts } from '../texts.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';

const VERSUS = 'versus.mp4';

export interface RoomCallStageProps {
  onUserTap: (user: UserProfile) => void;
  onGive: () => void;
}

/** What lies over the two pictures of a call: how it begins, and who has received more. */
export function RoomCallStage({ onUserTap, onGive }: RoomCallStageProps) {
  const layers = useLayers();
  const { host } = useHolder(RoomStateHolder);
  const { peer, phase, score } = useHolder(RoomSessionController);
  const { hostRegion, coveredBelow } = useHolder(RoomMediaController);
  // The overlay needs a place, a second host and a phase that has begun; if one is absent, nothing
  // is drawn.
  if (!hostRegion.value || !peer.value || phase.value.name === 'none') return null;
  const { top, bottom } = hostRegion.value;
  // Height left between the pictures and whatever covers the lower edge. On a screen 800 high with
  // 60 covered and the pictures ending at 400, the sheet gets 340 and leaves both pictures in
  // view.
  const below = screenMetrics.value.height - coveredBelow.value - bottom;
  const { ownGivers, peerGivers } = score.value.tally;
  const openGifts = () =>
    void layers.sheet(() => <CallGiftSheet height={below} />, {
      barrier: 'transparent',
      label: callGiftTexts.title,
    });
  // A region from 100 to 400 gives a stage 300 high at offset 100. The effect is keyed by the
  // other host's id, so a new opponent mounts it afresh, while a changed score leaves it alone.
  return (
    <div class="room-call-stage" style={{ top, height: bottom - top }}>
      <ScoreBar />
      <PeerHostChip peer={peer.value} onUserTap={onUserTap} />
      <CallForfeit onGive={onGive} />
      <div class="supporters">
        <CallGivers givers={ownGivers} onUserTap={onUserTap} />
        <IconButton icon="gift" label={callGiftTexts.open} color="#ffc24f" onPress={openGifts} />
        <CallGivers givers={peerGivers} ofPeer onUserTap={onUserTap} />
      </div>
      <EffectOverlay key={peer.value.id} asset={VERSUS}>
        <div class="hosts">
          <UserAvatarView profile={host.value} size={50} />
          <UserAvatarView profile={peer.value} size={50} />
        </div>
      </EffectOverlay>
      <PhaseSign />
    </div>
  );
}

/** Says that a phase has begun, and goes by itself. */
function PhaseSign() {
  const { name } = useHolder(RoomSessionController).phase.value;
  // Only these two phases have a sign, and the name becomes part of the asset's file name below,
  // so another name must not get through.
  if (name !== 'first' && name !== 'second') return null;
  // Keyed by the phase, so going from first to second creates a new element instead of swapping
  // the picture in the old one.
  return (
    <div key={name} class="phase">
      <AssetImage name={`call_${name}.webp`} width={121} height={95} />
    </div>
  );
}

/**
 * Grey fill for the side that lost, in place of its own colours.
 */
const defeated = ['#a1a1a1', '#d7d5d5'];
const gloss = ['rgb(255 255 255 / 45%)', 'rgb(255 255 255 / 0%)'];

/** Both sides grow towards each other, as far as their shares of all points. */
function ScoreBar() {
  const { tally, outcome } = useHolder(RoomSessionController).score.value;
  const { ownScore, peerScore } = tally;
  // Without any points, 0 / 0 would give NaN, so both sides get half. With 30 against 10 points
  // the own side takes 0.75 and the other 0.25.
  const own = ownScore + peerScore === 0 ? 0.5 : ownScore / (ownScore + peerScore);
  // The outcome is told from the own host's view: lost greys the left side, won greys the right.
  // With any other outcome both sides keep their colours.
  const [lost, won] = [outcome === RoomOutcomeKind.lost, outcome === RoomOutcomeKind.won];
  const sides = [
    {
      fromLeft: true,
      share: own,
      label: String(ownScore),
      fill: lost ? defeated : ['#ff3d6e', '#ff8a5c'],
      gloss,
    },
    {
      fromLeft: false,
      share: 1 - own,
      label: String(peerScore),
      fill: won ? defeated : ['#5cb6ff', '#3d5bff'],
      gloss,
    },
  ];
  // Both painters cover the whole bar, one over the other; share and fromLeft tell each how much
  // to fill and from which end.
  return (
    <div class="score">
      {sides.map((side) => (
        <Painter
          key={side.fromLeft ? 'own' : 'peer'}
          paint={paintDuelSide}
          input={side}
          style={{ position: 'absolute', inset: 0 }}
        />
      ))}
    </div>
  );
}
