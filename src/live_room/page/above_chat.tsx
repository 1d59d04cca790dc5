import { useComputed } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { RenderLater } from '#ui_kit/frame/render_later.tsx';
import { headerBarHeight, OFFERS_HEIGHT, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { EntranceLanesView } from '../audience/entrance_lanes_view.tsx';
import { ChallengeBars, ChallengeHeading, ChallengeSigns } from '../challenge/challenge_stage.tsx';
import { ContestScores, ContestStep } from '../contest/contest_progress.tsx';
import { ContestSigns } from '../contest/contest_stage.tsx';
import { PeerHostChip } from '../contest/peer_host_chip.tsx';
import { RoomGiftEffects } from '../gifts/room_gift_effects.tsx';
import { HostMenuWindow } from '../host_menu/host_menu_window.tsx';
import { RoomPromoDrawer } from '../sides/room_promo_drawer.tsx';
import { RoomLinks } from '../sides/room_side_columns.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { RoomMediaController } from '../video/room_media_controller.ts';
import './above_chat.css';
import { RoomPanelModel } from './room_panel_model.ts';
import { useMeasuredHeight } from './use_measured_height.ts';

interface AboveChatProps {
  /** A keyboard or a game covers half of the room. */
  busy: boolean;
}

/**
 * What stands between the header and the chat, one below the other: the room's offers, the host's menu, arriving
 * guests, gifts, and the scores of a contest or challenge. Guests and gifts are shown where the others leave space: the
 * chat names them too. While gifts are chosen, only they are shown above the panel.
 */
export function AboveChat({ busy }: AboveChatProps) {
  const panel = useHolder(RoomPanelModel);
  const pictures = useHolder(RoomMediaController).pictures.value;
  const ended = useHolder(RoomStateHolder).ended.value;
  const upper = useRef<HTMLDivElement>(null);
  useMeasuredHeight(upper, panel.besideLinks);
  const top = headerBarHeight() - OFFERS_HEIGHT;
  const giftPanel = panel.giftPanel.value;
  const free = giftPanel > 0 ? Math.max(0, screenMetrics.value.height - top - giftPanel) : null;
  const linksReachScores = useComputed(() => panel.links.value > panel.besideLinks.value).value;
  const style = {
    ...(free !== null && { flex: `0 0 ${free}px` }),
    ...(pictures && {
      '--pictures-top': `${Math.max(0, pictures.top - top)}px`,
      '--pictures-end': `${pictures.bottom - top}px`,
    }),
  };
  const looks = ['above-chat', free !== null && 'choosing', !busy && linksReachScores && 'beside-links'];
  return (
    <div class={looks.filter(Boolean).join(' ')} style={style}>
      <div class="over-pictures">
        <div ref={upper} class="upper">
          <div class="third">{!ended && <RoomPromoDrawer />}</div>
          {!ended && <PeerHostChip />}
          {!ended && <ChallengeHeading />}
          {!ended && <ContestSigns />}
          {!ended && <ChallengeSigns />}
          <RenderLater>
            {!ended && <HostMenuWindow />}
            <div class="banners">
              {!busy && <EntranceLanesView />}
              <RoomGiftEffects />
            </div>
          </RenderLater>
        </div>
        {!ended && <ContestStep />}
        {!ended && <ChallengeBars />}
      </div>
      {!ended && <ContestScores />}
      <RenderLater>
        <RoomLinks away={busy} />
      </RenderLater>
    </div>
  );
}
