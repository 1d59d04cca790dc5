import type { VNode } from 'preact';
import { useEffect, useMemo, useRef } from 'preact/hooks';
import type { RoomChatLine } from '#data/room_messages.ts';
import { Pressable } from '#ui_kit/pressable.tsx';
import { Switcher } from '#ui_kit/switcher.tsx';
import { useController } from '#ui_kit/use_controller.ts';
import { useEvents } from '#ui_kit/use_events.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { DrawnLines } from './drawn_lines.ts';
import './room_chat_list.css';
import { texts } from '../texts.ts';
import { RoomChatFeed } from './room_chat_feed.ts';
import { type RoomLineActions, RoomLineView } from './room_line_view.tsx';

export interface RoomChatListProps {
  onAnswer: RoomLineActions['answer'];
  onUserTap: RoomLineActions['openUser'];
  onGiftTap: RoomLineActions['openGift'];
}

/** What happens in the room, the newest at the bottom. Whoever reads older lines is told of newer ones. */
export function RoomChatList({ onAnswer, onUserTap, onGiftTap }: RoomChatListProps) {
  const feed = useHolder(RoomChatFeed);
  const drawn = useController(() => new DrawnLines(feed));
  const scroller = useRef<HTMLDivElement>(null);
  const latest = useRef({ onAnswer, onUserTap, onGiftTap });
  latest.current = { onAnswer, onUserTap, onGiftTap };
  const actions = useMemo<RoomLineActions>(
    () => ({
      answer: (line) => feed.canAnswer(line) && latest.current.onAnswer(line),
      openUser: (user) => latest.current.onUserTap(user),
      openGift: (giftId) => latest.current.onGiftTap(giftId),
    }),
    [feed],
  );
  const rows = useMemo(() => new WeakMap<RoomChatLine, VNode>(), []);
  /** Given the same element again, preact leaves the row as it is. */
  const rowOf = (line: RoomChatLine) => {
    const row = rows.get(line) ?? <RoomLineView key={line} line={line} actions={actions} />;
    rows.set(line, row);
    return row;
  };
  const showNewest = () => scroller.current?.scrollTo({ top: 0, behavior: 'smooth' });
  useEvents(feed.spoken, showNewest);
  useEffect(() => {
    const sizes = new ResizeObserver(([entry]) => drawn.fill(entry!.contentRect.height));
    sizes.observe(scroller.current as HTMLElement);
    return () => sizes.disconnect();
  }, [drawn]);
  return (
    <div class="room-chat">
      <div
        ref={scroller}
        class="room-chat-scroller"
        onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) =>
          // laid out from the bottom, it scrolls from zero downwards
          drawn.scrolled(-scrollTop, scrollHeight - clientHeight + scrollTop, clientHeight)
        }
      >
        <LatestArrival actions={actions} />
        <div role="log">{drawn.lines.value.map(rowOf)}</div>
      </div>
      {drawn.unseen.value && (
        <Pressable class="room-chat-newest" onPress={showNewest}>
          {texts.newLines}
        </Pressable>
      )}
    </div>
  );
}

/** Who came last stands below the newest line, in a place of its own: most who come say nothing. */
function LatestArrival({ actions }: { actions: RoomLineActions }) {
  const line = useHolder(RoomChatFeed).latestArrival.value;
  if (!line) return null;
  return (
    <div class="room-chat-arrival">
      <Switcher show={line.sender.id} how="up" ms={150}>
        <RoomLineView line={line} actions={actions} />
      </Switcher>
    </div>
  );
}
