import { CurrentUserStore } from '#account/current_user_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Badge } from '#ui_kit/controls/badge.tsx';
import { Icon, type IconName } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { claimCountdownReward } from '../prompts/offer_claim.ts';
import './room_bottom_bar.css';
import { RoomSideState } from '../sides/room_side_state.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { MessagePanelMode, RoomPanelModel } from './room_panel_model.ts';

interface RoomBottomBarProps {
  /** A panel is open below the picture: the bar shows fewer buttons. */
  panelOpen: boolean;
  onSpeak: () => void;
  onTools: () => void;
  /** Null when the service offers the person no games. */
  onGames: (() => void) | null;
  /** Null once the room has ended. */
  onGifts: (() => void) | null;
  /** A tap on the free gift before it is ready. */
  onOfferPending: () => void;
}

/** The bar at the bottom of a room: chat input, free gift, tools, games and gifts. */
export function RoomBottomBar({ panelOpen, onGames, onGifts, ...does }: RoomBottomBarProps) {
  const { unreadCount } = useHolder(RoomSideState);
  const { entry } = useHolder(RoomStateHolder);
  const silent = entry.value?.chatOff === true;
  const unread = unreadCount.value > 0;
  return (
    <div class="room-bar">
      <HeightButton />
      <Pressable class="say" onPress={does.onSpeak} disabled={silent}>
        {silent ? texts.chatOff : texts.sayHint}
      </Pressable>
      {onGifts && <OfferButton onPending={does.onOfferPending} />}
      <RoundButton
        icon="menu"
        label={unread ? `${texts.tools}，${texts.unread}` : texts.tools}
        onPress={does.onTools}
      >
        <Badge count={unread ? 1 : 0} dot style={{ position: 'absolute', top: 6, right: 6 }} />
      </RoundButton>
      {onGames && !panelOpen && <RoundButton icon="games" label={texts.games} onPress={onGames} />}
      {onGifts && <RoundButton icon="gift" label={texts.gifts} color={colors.gold} onPress={onGifts} />}
    </div>
  );
}

interface RoundButtonProps {
  class?: string;
  icon: IconName;
  label: string;
  color?: string;
  onPress: () => void;
  children?: preact.ComponentChildren;
}

function RoundButton({ color = colors.lightText, ...button }: RoundButtonProps) {
  const { icon, label, onPress, children } = button;
  return (
    <Pressable class={`round ${button.class ?? ''}`} label={label} onPress={onPress}>
      <Icon name={icon} size={20} color={color} />
      {children}
    </Pressable>
  );
}

/** Makes the chat higher with each tap, then starts again. */
function HeightButton() {
  const panel = useHolder(RoomPanelModel);
  const mode = panel.mode.value;
  const icon = mode === MessagePanelMode.full || mode === MessagePanelMode.low ? 'down' : 'up';
  return (
    <RoundButton
      class="chat-height"
      icon={icon}
      label={texts.chatHeight}
      onPress={() => panel.setSelectedTab(nextMessagePanelMode(mode))}
    />
  );
}

/** The next chat height: alternates between the two low modes, and cycles through the three others. */
export function nextMessagePanelMode(mode: MessagePanelMode): MessagePanelMode {
  const { hidden, low, belowPicture, high, full } = MessagePanelMode;
  if (mode === hidden) return low;
  if (mode === low) return hidden;
  if (mode === belowPicture) return high;
  return mode === high ? full : belowPicture;
}

/** The free gift for staying in the room. A ring fills until it can be given. */
function OfferButton({ onPending }: { onPending: () => void }) {
  const side = useHolder(RoomSideState);
  const room = useHolder(RoomStateHolder);
  const currentUser = useHolder(CurrentUserStore);
  const catalogue = useHolder(MaterialCatalogStore);
  const run = useRunAction();
  const [giving, wait] = useBusy();
  const progress = side.progress.value;
  if (progress === null) {
    return (
      <Pressable class="round idle" label={texts.nothingOffered} onPress={onPending}>
        <Icon name="heart" size={20} color={colors.lightText} />
      </Pressable>
    );
  }
  const ready = progress >= 1;
  const claim = () =>
    run(() => claimCountdownReward(room, side, currentUser, catalogue), undefined, { overlay: false });
  return (
    <Pressable
      class={ready ? 'round offer ready' : 'round offer'}
      label={ready ? texts.offerReady : texts.offer}
      commits
      disabled={giving}
      onPress={() => (ready ? void wait(claim) : onPending())}
    >
      <svg viewBox="0 0 36 36" aria-hidden="true">
        <circle cx="18" cy="18" r="17" />
        <circle class="filled" cx="18" cy="18" r="17" pathLength={1} stroke-dasharray={`${progress} 1`} />
      </svg>
      <Icon name="heart" size={20} filled={ready} color={colors.lightText} />
      {ready && <b>{texts.free}</b>}
    </Pressable>
  );
}
