/*
 * Draws what lies over a room's picture while RoomPrompt has something to show: either the prompt
 * with its two buttons, or, while the picture is uncovered, just the seconds that are left. The
 * panel keeps no state of its own. A press on the lower button calls prompt.tap(), RoomPrompt
 * writes a new state and runs the clock, and the panel follows from that state.
 */
import { CurrentUserStore } from '#account/current_user_store.ts';
import { fillText } from '#core/text_table.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { PrimaryButton } from '#ui_kit/controls/buttons.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { colors, textSizes } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RollingNumber } from '#ui_kit/text/rolling_number.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import './notice_overlay_panel.css';
import { texts } from '../texts.ts';
import { COUNTDOWN_SECONDS, RoomPrompt } from './room_prompt.ts';

/** Covers the picture with a prompt. Members do not see it, others can hide it for a few seconds at a time. */
export function NoticeOverlayPanel() {
  const openLink = useOpenLink();
  const prompt = useHolder(RoomPrompt);
  const link = useHolder(CurrentUserStore).profile.value?.vipUrl;
  const state = prompt.state.value;
  if (state.kind === 'hidden') return null;
  // Both null and 0 count as not looking. After a tap the seconds run 6, 5, 4, 3, 2, 1 with the
  // prompt away and inert; at 0 it is back and can be pressed, one tick before the state turns to
  // null.
  const looking = (state.secondsLeft ?? 0) >= 1;
  // The label tells what the coming tap will do, not what the last one did. With a host who is not
  // followed, the second tap sets the offer to follow, and the third tap carries it out.
  const action = { follow: texts.followToLook, greet: texts.greetToLook, nothing: texts.look }[state.offer];
  return (
    <>
      <Switcher show={looking} ms={250}>
        {looking && (
          <div class="look-left">
            <RollingNumber
              value={state.secondsLeft ?? 0}
              style={{ fontSize: textSizes.heading, fontWeight: 600 }}
            />
          </div>
        )}
      </Switcher>
      <div class={looking ? 'look-prompt away' : 'look-prompt'} inert={looking}>
        <PrimaryButton onPress={link ? () => openLink(link) : undefined}>
          <Icon name="crown" size={20} style={{ marginRight: 6 }} />
          <Text size="large" weight={600}>
            {texts.clearForMembers}
          </Text>
        </PrimaryButton>
        <Pressable onPress={() => prompt.tap()}>
          <Text size="medium" weight={500} color={colors.lightText}>
            {fillText(action, { seconds: COUNTDOWN_SECONDS })}
          </Text>
        </Pressable>
      </div>
    </>
  );
}
