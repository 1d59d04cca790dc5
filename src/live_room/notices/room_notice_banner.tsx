/*
 * Shows the queue's current notice as scrolling text and calls `advance` when the text is done,
 * which makes the queue put the next notice, or null, in its place. A ref remembers the last
 * notice, because the banner still needs it after the queue has run empty.
 */
import { useRef } from 'preact/hooks';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { Switcher } from '#ui_kit/frame/switcher.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { ScrollingText } from '#ui_kit/text/scrolling_text.tsx';
import './room_notice_banner.css';
import { RoomNoticeQueue } from './room_notice_queue.ts';

/** A ticker in the header with the room's notices, one after the other. */
export function RoomNoticeBanner({ onPress }: { onPress: () => void }) {
  const queue = useHolder(RoomNoticeQueue);
  const current = queue.current.value;
  // The number tells the `Switcher` when to change. Mounted on an empty queue it is 0; notices A
  // and B make it 1 and 2, and the null after them leaves it at 2.
  const last = useRef({ notice: current, number: 0 });
  // The last notice stays while its background fades out.
  if (current && current !== last.current.notice) {
    // Notices are compared by identity, so a second one with the same text still gets a new number
    // and scrolls from its start.
    last.current = { notice: current, number: last.current.number + 1 };
  }
  const { notice, number } = last.current;
  // `inert` keeps taps and focus away from the old notice, which is still rendered while the queue
  // is empty.
  return (
    <div class={current ? 'room-notice shown' : 'room-notice'} inert={!current} aria-live="polite">
      <Switcher show={number} ms={250} fills>
        {notice && (
          <Pressable style={{ width: '100%' }} onPress={onPress}>
            <ScrollingText
              speed={100}
              gap={20}
              startAt={Number.POSITIVE_INFINITY}
              passes={1}
              slowDownMs={1000}
              pauseMs={1000}
              onDone={() => queue.advance()}
            >
              {notice.map(({ text, color }, at) => (
                <span key={at} style={color ? { color } : undefined}>
                  {text}
                </span>
              ))}
            </ScrollingText>
          </Pressable>
        )}
      </Switcher>
    </div>
  );
}
