/*
 * Shows the time until the next box or, without a countdown, a button that asks the host for some.
 * `RoomActivities` supplies the seconds; pressing the countdown opens the gifts with the room's
 * side as their source, while asking sends a fixed text to the chat through `RoomChatFeed`.
 */
import { useMemo } from 'preact/hooks';
import { RateGate } from '#core/rate_gate.ts';
import { fillText } from '#core/text_table.ts';
import { formatSecondsAsClock } from '#core/time_formats.ts';
import { giftSources } from '#gifts/wire.ts';
import { wordForGender } from '#shared/people/word_for_gender.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RoomChatFeed } from '../chat/room_chat_feed.ts';
import { useOpenGifts } from '../page/open_gifts.ts';
import '../sides/promo_card.css';
import { useCardSince } from '../sides/use_card_since.ts';
import { RoomActivities } from '../state/room_activities.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from './texts.ts';

const ASKING_MS = 3000;

/** A countdown to the room's next box. Without one, a button asks the host for some. */
export function RoomTimedOfferCard() {
  const openGifts = useOpenGifts(giftSources.roomSide);
  const { secondsLeft } = useHolder(RoomActivities);
  const { detail } = useHolder(RoomStateHolder);
  // Null means no countdown, so 0 seconds still shows the clock. Switching between the two buttons
  // unmounts `AskForBoxes`, which starts with a fresh gate when it comes back.
  return (
    <div class="promo-card boxes">
      <b>{detail.value?.boxes?.title ?? texts.boxes}</b>
      <Icon name="gift" size={36} color="#ffce59" />
      <p>{texts.boxesHint}</p>
      {secondsLeft.value === null ? (
        <AskForBoxes />
      ) : (
        <Pressable class="foot" onPress={() => openGifts()}>
          {fillText(texts.opensIn, { time: formatSecondsAsClock(secondsLeft.value) })}
        </Pressable>
      )}
    </div>
  );
}

/** Asks the host for boxes in the public chat. */
function AskForBoxes() {
  const feed = useHolder(RoomChatFeed);
  const { host } = useHolder(RoomStateHolder);
  const run = useRunAction();
  // One gate for the component's life: made anew in each render, it would not remember the last
  // press.
  const gate = useMemo(() => new RateGate(ASKING_MS), []);
  const since = useCardSince();
  const ask = () => {
    // A press within three seconds of the last accepted one does nothing. No second step follows
    // the sending, so `undefined` takes its place.
    if (gate.pass()) void run(() => feed.sendRoomChatText(texts.wantBoxes), undefined, { overlay: false });
  };
  return (
    <Pressable class="foot ask" commits since={since} onPress={ask}>
      {fillText(texts.askForBoxes, { person: wordForGender(host.value.gender) || texts.host })}
    </Pressable>
  );
}
