/*
 * Draws a button with the room's heat figure, which it reads from the room's worker, and reports
 * taps through `onTap`.
 */
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { colors, textSizes } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RollingNumber } from '#ui_kit/text/rolling_number.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import './room_counter_pill.css';

/** The value of all gifts in the room; a tap opens the rankings. */
export function RoomCounterPill({ onTap }: { onTap: () => void }) {
  // Reads no signal itself, so a new figure redraws `Heat` alone and leaves the icons and texts as
  // they are.
  return (
    <Pressable class="room-pill" onPress={onTap}>
      <Icon name="flame" size={13} filled color="#ff9a3d" />
      <Text size="small" weight={600}>
        {texts.heat}
      </Text>
      <Heat />
      <Icon name="forward" size={11} color={colors.greyText} />
    </Pressable>
  );
}

/** On its own: it changes every second. */
function Heat() {
  const { figures } = useHolder(RoomStateHolder).worker;
  const heat = figures.value?.heat;
  // Nothing is shown before the first figures arrive. A heat of 0 is a real value and is shown.
  if (heat === undefined) return null;
  return <RollingNumber value={heat} style={{ fontSize: textSizes.body, fontWeight: 600 }} />;
}
