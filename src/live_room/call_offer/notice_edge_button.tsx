/*
 * Draws the call button with its countdown and the notice that slides out beside it. The button
 * shows whenever a request, an offer or a notice exists, and a tap goes to the handler from
 * useCallCard. The bubble reports a notice as read after it has been out long enough, which clears
 * the shared signal and may take the button away too.
 */
import { useEffect, useRef } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { CallRequestController } from './call_request_controller.ts';
import { HostCallOffer } from './host_call_offer.ts';
import './notice_edge_button.css';
import { texts } from './texts.ts';
import { useCallCard } from './use_call_card.tsx';

/**
 * Time in milliseconds that a notice stays out without a break before it counts as read.
 */
const READ_MS = 3000;

interface NoticeEdgeButtonProps {
  /** The button is hidden; a notice waits until it is back. */
  away: boolean;
}

/** Whether there is a call button: while the host takes calls, a request is running, or a notice can be read. */
export function useHasCallButton(): boolean {
  const { offer, notice } = useHolder(HostCallOffer);
  const { asked } = useHolder(CallRequestController);
  // The chain yields null only if all three are null. A notice alone keeps the button, so a
  // message about a failed request can still be read after the offer has ended.
  return (asked.value ?? offer.value ?? notice.value) !== null;
}

/** The call button at the edge. */
export function NoticeEdgeButton({ away }: NoticeEdgeButtonProps) {
  const { offer } = useHolder(HostCallOffer);
  const { asked, secondsLeft } = useHolder(CallRequestController);
  const openCard = useCallCard();
  // While a request runs, the label keeps the price it was made with, even if the offer changes.
  // With only a notice left there is no price, and the label falls back to the short text.
  const price = (asked.value?.offer ?? offer.value)?.price;
  const shown = useHasCallButton();
  return (
    <Switcher show={shown} how="scale" ms={250}>
      {shown && (
        <div class="notice-edge-button">
          <NoticeBubble away={away} />
          <Pressable
            label={price === undefined ? texts.offerShort : fillText(texts.offer, { price })}
            onPress={openCard}
          >
            <Icon name="phone" size={20} filled />
            <b>
              {secondsLeft.value === null
                ? texts.offerShort
                : fillText(texts.secondsLeft, { seconds: secondsLeft.value })}
            </b>
          </Pressable>
        </div>
      )}
    </Switcher>
  );
}

function NoticeBubble({ away }: NoticeEdgeButtonProps) {
  const calls = useHolder(HostCallOffer);
  const notice = calls.notice.value;
  const last = useRef(notice);
  last.current = notice ?? last.current; // keep drawing the notice while it slides back
  // Hiding the button or a newer notice clears the timer. A notice hidden after 2 of its 3 seconds
  // therefore gets the full 3 seconds once the button is back.
  useEffect(() => {
    if (!notice || away) return;
    const timer = setTimeout(() => calls.noticeRead(notice), READ_MS);
    return () => clearTimeout(timer);
  }, [calls, notice, away]);
  // The notice object itself is the key, so a new notice gets a fresh element even when its text
  // is the same.
  return (
    <div role="status">
      {last.current && (
        <span key={last.current} class={notice && !away ? 'out' : undefined}>
          {last.current.text}
        </span>
      )}
    </div>
  );
}
