import type { RefObject, VNode } from 'preact';
import { useEffect, useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import { afterFrame } from '#core/after_frame.ts';
import type { RoomChatLine } from '#data/rooms/room_messages.ts';
import { useOpenProfile } from '#shared/people/use_people.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { runAfterPress } from '#ui_kit/controls/run_after_press.ts';
import { prefersReducedMotion, scrollBehavior } from '#ui_kit/frame/reduced_motion.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { DrawnLines } from './drawn_lines.ts';
import './room_chat_list.css';
import { texts } from '../texts.ts';
import { RoomChatFeed } from './room_chat_feed.ts';
import { type RoomLineActions, RoomLineView } from './room_line_view.tsx';

const MOVE_MS = 150;
/** Lines and arrivals that follow each other faster than this appear without animation, which would cost frames. */
const CALM_MS = 1500;

export interface RoomChatListProps {
  onAnswer: RoomLineActions['answer'];
  onGiftTap: RoomLineActions['openGift'];
}

/**
 * The room's chat, newest line at the bottom. While the person reads older lines, a button leads to new ones.
 */
export function RoomChatList({ onAnswer, onGiftTap }: RoomChatListProps) {
  const openProfile = useOpenProfile();
  const feed = useHolder(RoomChatFeed);
  const drawn = useController(() => new DrawnLines(feed));
  const scroller = useRef<HTMLDivElement>(null);
  const latest = useRef({ onAnswer, onGiftTap });
  latest.current = { onAnswer, onGiftTap };
  const actions = useMemo<RoomLineActions>(
    () => ({
      answer: (line) => runAfterPress(() => feed.canAnswer(line) && latest.current.onAnswer(line)),
      openUser: (user) => runAfterPress(() => openProfile(user)),
      openGift: (giftId) => runAfterPress(() => latest.current.onGiftTap(giftId)),
    }),
    [feed, openProfile],
  );
  const rows = useMemo(() => new WeakMap<RoomChatLine, VNode>(), []);
  /** Preact skips a row whose element is the same as before. */
  const rowOf = (line: RoomChatLine) => {
    const row = rows.get(line) ?? <RoomLineView key={line} line={line} actions={actions} />;
    rows.set(line, row);
    return row;
  };
  const next = drawn.next.value;
  useHiddenLine(scroller, next);
  useGrowingLine(scroller, drawn);
  const showNewest = () => scroller.current?.scrollTo({ top: 0, behavior: scrollBehavior() });
  useEvents(feed.spoken, showNewest);
  useEffect(() => {
    const sizes = new ResizeObserver(([entry]) => drawn.fill(entry!.contentRect.height));
    sizes.observe(scroller.current as HTMLElement);
    return () => sizes.disconnect();
  }, [drawn]);
  return (
    <div class="room-chat">
      {/* biome-ignore lint/a11y/noStaticElementInteractions: only keeps the keyboard open while the person writes */}
      <div
        ref={scroller}
        class="room-chat-scroller"
        onMouseDown={keepFocus}
        onScroll={({ currentTarget }) => {
          const { scrollTop, scrollHeight, clientHeight } = currentTarget;
          // The list is laid out from the bottom, so `scrollTop` counts down from zero.
          if (drawn.scrolled(-scrollTop, scrollHeight - clientHeight + scrollTop, clientHeight)) {
            keepNewestInPlace(currentTarget);
          }
        }}
      >
        <LatestArrival actions={actions} />
        <div role="log">{[...drawn.lines.value, ...(next ? [next] : [])].map(rowOf)}</div>
      </div>
      {drawn.unseen.value && (
        <Pressable class="room-chat-newest" onPress={showNewest} keepsFocus>
          {texts.newLines}
        </Pressable>
      )}
    </div>
  );
}

const keepFocus = (press: Event) => press.preventDefault();

/** Disables scroll anchoring for one frame. It would keep the upper lines in place and move the newest out of sight. */
function keepNewestInPlace({ style }: HTMLElement): void {
  style.overflowAnchor = 'none';
  afterFrame(() => style.removeProperty('overflow-anchor'));
}

const newestRow = (scroller: RefObject<HTMLElement | null>) =>
  scroller.current?.querySelector<HTMLElement>('[role=log] > :last-child');

/** Hides the next line's row until it appears. Sets the style directly: a changed property would render it again. */
function useHiddenLine(scroller: RefObject<HTMLElement | null>, next: RoomChatLine | null): void {
  useLayoutEffect(() => {
    const row = next && newestRow(scroller);
    if (!row) return;
    row.style.display = 'none';
    return () => row.style.removeProperty('display');
  }, [next]);
}

/** Returns a function that tells whether a new line may be animated. Call it once for each line: it measures time. */
function useMayAnimate(): () => boolean {
  const last = useRef(0);
  return () => {
    const now = performance.now();
    const calm = now - last.current > CALM_MS;
    last.current = now;
    return calm && !prefersReducedMotion();
  };
}

/** In a quiet room the newest line grows into its place and pushes the others up. */
function useGrowingLine(scroller: RefObject<HTMLElement | null>, drawn: DrawnLines): void {
  const lines = drawn.lines.value;
  const last = useRef(lines.at(-1));
  const mayAnimate = useMayAnimate();
  useLayoutEffect(() => {
    const [before, newest] = [lines.at(-2), lines.at(-1)];
    if (newest === last.current) return;
    const grows = mayAnimate() && before === last.current && !drawn.unseen.peek();
    last.current = newest;
    const row = newestRow(scroller);
    if (!grows || !row) return;
    const height = `${row.offsetHeight}px`;
    row.animate(
      [
        { height: 0, marginBottom: 0, overflow: 'clip' },
        { height, overflow: 'clip' },
      ],
      MOVE_MS,
    );
  }, [lines]);
}

/** Shows the latest arrival below the chat, in a single place: most guests never write. */
function LatestArrival({ actions }: { actions: RoomLineActions }) {
  const line = useHolder(RoomChatFeed).latestArrival.value;
  const element = useRef<HTMLDivElement>(null);
  const mayAnimate = useMayAnimate();
  useLayoutEffect(() => {
    if (line && mayAnimate()) {
      element.current?.animate([{ opacity: 0, transform: 'translateY(16px)' }, {}], {
        duration: MOVE_MS,
        easing: 'ease-out',
      });
    }
  }, [line]);
  if (!line) return null;
  return (
    <div key={line.sender.id} ref={element} class="room-chat-arrival">
      <RoomLineView line={line} actions={actions} />
    </div>
  );
}
