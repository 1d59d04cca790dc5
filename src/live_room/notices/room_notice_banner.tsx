import { useRef } from 'preact/hooks';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { ScrollingText } from '#ui_kit/text/scrolling_text.tsx';
import './room_notice_banner.css';
import { RoomNoticeQueue } from './room_notice_queue.ts';

/** A ticker in the header with the room's notices, one after the other. */
export function RoomNoticeBanner({ onPress }: { onPress: () => void }) {
  const queue = useHolder(RoomNoticeQueue);
  const current = queue.current.value;
  const last = useRef(current);
  /** Keep the last notice while its background fades out. */
  const notice = current ?? last.current;
  last.current = notice;
  return (
    <div class={current ? 'room-notice shown' : 'room-notice'} inert={!current} aria-live="polite">
      {notice && (
        <Pressable style={{ width: '100%' }} onPress={onPress}>
          <ScrollingText
            key={notice}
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
    </div>
  );
}
