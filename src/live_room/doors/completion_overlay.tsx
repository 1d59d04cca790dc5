/*
 * Covers a room that has ended and lets the visitor follow the host, open another room or return
 * to the chat. The `ended` signal of the room brings the cover up, and a local phase takes it
 * away: the button sets "fading", and DimmedRoom reports the end of the fade, which sets "gone".
 * Leaving and switching rooms are left to the caller.
 */
import { useState } from 'preact/hooks';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useSetFollowed } from '#shared/people/use_people.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Spacer } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './completion_overlay.css';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { DimmedRoom } from './dimmed_room.tsx';
import { PickGridPanel } from './pick_grid_panel.tsx';

interface CompletionOverlayProps {
  /**
   * Also handed to DimmedRoom as its way out, which it drops once the fade has begun.
   */
  onLeave: () => void;
  onRoomTap: (room: FeedEntry) => void;
}

/** The end of a room: follow the host, open another room, or go on reading the chat. */
export function CompletionOverlayView({ onLeave, onRoomTap }: CompletionOverlayProps) {
  const { ended, roomId } = useHolder(RoomStateHolder);
  // The step from "fading" to "gone" hangs on the transitionend event of the cover. Without a CSS
  // transition there, the cover would stay, inert.
  const [phase, turn] = useState<'shown' | 'fading' | 'gone'>('shown');
  // "gone" is final while this component stays mounted: nothing sets the phase back to "shown".
  if (!ended.value || phase === 'gone') return null;
  return (
    <DimmedRoom
      title={texts.ended}
      onLeave={onLeave}
      fading={phase === 'fading'}
      onFaded={() => turn('gone')}
    >
      <Spacer />
      <Text as="h2" size="huge" weight={600} align="center">
        {texts.ended}
      </Text>
      <Spacer />
      <HostToFollow />
      <Spacer />
      <PickGridPanel besides={roomId} onRoomTap={onRoomTap} />
      <Spacer grow={2} />
      <PrimaryButton
        label={texts.readOn}
        width={130}
        height={36}
        radius={15}
        color="#448aff"
        labelStyle={{ size: 'medium', weight: 500 }}
        onPress={() => turn('fading')}
      />
    </DimmedRoom>
  );
}

/** The host, with a button to follow them. */
function HostToFollow() {
  const { host, roomId } = useHolder(RoomStateHolder);
  const setFollowed = useSetFollowed();
  // `followed` is compared with true below, so a state that is not known also shows the button.
  const { id, displayName, followed } = host.value;
  return (
    <div class="host-to-follow">
      <DecoratedAvatar profile={host.value} size={80} />
      <Text size="large" weight={600} lines={1}>
        {displayName}
      </Text>
      {followed !== true && (
        <>
          <PrimaryButton
            label={texts.follow}
            width={96}
            height={34}
            radius={15}
            labelStyle={{ size: 'body', weight: 600 }}
            onPress={() => setFollowed(id, true, roomId)}
          />
          <Text size="small" color={colors.greyText}>
            {texts.followHint}
          </Text>
        </>
      )}
    </div>
  );
}
