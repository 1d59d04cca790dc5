/*
 * Draws the two covers for a room that the visitor is not in: one asks for the entry price, the
 * other gives a reason and offers other rooms. Both wrap their content in ClosedDoor, which
 * decides whether there is a button to leave. Payment and reloading come in as functions from the
 * caller, so the covers keep no state of the door themselves.
 */
import type { ComponentChildren } from 'preact';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { RoomId } from '#data/ids.ts';
import type { UserProfile } from '#data/people/user_profile.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { BalanceLine } from '#shared/coins/balance_line.tsx';
import { useTopUp } from '#shared/coins/top_up.ts';
import { DecoratedAvatar } from '#shared/people/decorated_avatar.tsx';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { ItemCaptionLine } from '#shared/rooms/room_cards.tsx';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useBusy } from '#ui_kit/feedback/use_busy.ts';
import { Gap, Spacer } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer } from '#ui_kit/layers/use_layers.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { CoinArt } from '#ui_kit/pictures/illustration.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { texts as kitTexts } from '#ui_kit/texts.ts';
import './closed_doors.css';
import { useSwitchRoom } from '../page/use_switch_room.ts';
import { texts } from '../texts.ts';
import { DimmedRoom } from './dimmed_room.tsx';
import { PickGridPanel } from './pick_grid_panel.tsx';
import type { RoomDoor } from './room_door.ts';

/**
 * Both covers hand this on to ClosedDoor unchanged.
 */
interface DoorProps {
  /** Shown in a feed, where there is no room to leave. */
  outside?: boolean;
}

interface PaidRoomProps extends DoorProps {
  /**
   * One number for everything: it is shown, passed to `pay`, and used for the top-up question, so
   * the visitor agrees to the price they see.
   */
  price: number;
  host: UserProfile;
  /**
   * Null leaves out the caption line; the host and the price are shown all the same.
   */
  entry: FeedEntry | null;
  pay: RoomDoor['pay'];
}

/** The cover of a paid room: its host and its price. */
export function PaidRoom({ price, host, entry, pay, outside }: PaidRoomProps) {
  // Used only to find the topic of the entry. Without a match, the caption line gets undefined as
  // its topic.
  const { auxEntries } = useHolder(RemovableListState);
  const openProfile = useOpenProfile();
  const run = useRunAction();
  const topUp = useTopUp();
  const since = useSince(price, { unasked: true });
  // A failed payment goes to askIfMissing together with the price, so that a lack of coins can
  // lead to a top-up.
  const enter = () =>
    run(() => pay(price), undefined, { failed: (error) => topUp.askIfMissing(error, price) });
  return (
    <ClosedDoor outside={outside}>
      <Spacer grow={3} />
      <DecoratedAvatar profile={host} size={80} badges={false} onPress={() => openProfile(host)} />
      <Gap size={8} />
      <UserNameLine profile={host} size="large" weight={600} color={colors.nameText} />
      <Gap size={8} />
      <UserBadgeRow profile={host} withoutGrade style={{ justifyContent: 'center' }} />
      {entry && (
        <ItemCaptionLine
          room={entry}
          topic={auxEntries.value.find(({ topicId }) => topicId === entry.topicId)}
        />
      )}
      <Spacer />
      <span class="entry-price">
        <CoinArt size={22} />
        {price}
      </span>
      <BalanceLine />
      <Gap size={16} />
      <PrimaryButton commits since={since} label={texts.payEntry} height={52} onPress={() => void enter()} />
      <Spacer grow={5} />
    </ClosedDoor>
  );
}

interface ClosedRoomProps extends DoorProps {
  /**
   * Passed to the grid as the room to leave out, so that this closed room is not offered again.
   */
  roomId: RoomId;
  message: string;
  /** Asks again whether the room is open. */
  reload: () => Promise<void>;
}

/** The cover of a room that cannot be entered: the reason, and other rooms. */
export function ClosedRoom({ roomId, message, outside, reload }: ClosedRoomProps) {
  const switchRoom = useSwitchRoom();
  // The button is disabled while a reload runs, so a second press cannot start another one.
  const [busy, run] = useBusy();
  return (
    <ClosedDoor outside={outside}>
      <Spacer grow={2} />
      <Text as="h2" size="huge" weight={600} align="center" lineHeight={2}>
        {message}
      </Text>
      <Pressable class="door-reload" disabled={busy} onPress={() => run(reload)}>
        {kitTexts.reload}
      </Pressable>
      <Spacer />
      <PickGridPanel besides={roomId} onRoomTap={({ id }) => switchRoom(id)} />
      <Spacer grow={3} />
    </ClosedDoor>
  );
}

function ClosedDoor({ outside, children }: DoorProps & { children: ComponentChildren }) {
  const { stack } = useLayer();
  // Without onLeave, DimmedRoom draws no close button. No title is passed either, so the cover is
  // not a modal dialog and does not hold back the banners.
  return <DimmedRoom onLeave={outside ? undefined : () => void stack.back()}>{children}</DimmedRoom>;
}
