/*
 * Draws a window of a conversation and keeps the reader's place while messages come and go. The
 * history passes through `ShownMessages`, which also tells which rows are coming and going, then
 * through `DrawnRows`, which picks the part to draw. After each change, layout effects let
 * `MessageScroll` correct the position and animate the rows that changed, before the browser
 * paints.
 */
import { computed } from '@preact/signals-core';
import type { ComponentChildren, Ref, VNode } from 'preact';
import { useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'preact/hooks';
import type { MessageHistory } from '#account/chat/conversation_holder.ts';
import type { ReadonlySignal } from '#core/value_holder.ts';
import type { ChatMessage } from '#data/chat/chat_message.ts';
import { Spinner } from '#ui_kit/feedback/spinner.tsx';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';
import { curves } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import './conversation_message_list.css';
import { DrawnRows } from './drawn_rows.ts';
import { MessageScroll } from './message_scroll.ts';
import { ShownMessages } from './shown_messages.ts';

interface ConversationMessageListProps {
  history: ReadonlySignal<MessageHistory>;
  /** Must stay the same function as long as rows look the same. */
  renderRow: (message: ChatMessage) => ComponentChildren;
  /**
   * A new function here releases the `MessageScroll` and makes another, so callers should keep it
   * the same.
   */
  loadOlder: () => void;
  handle?: Ref<Pick<MessageScroll, 'scrollToNewest'>>;
}

/**
 * Height in pixels of the space above the drawn rows. The rows are anchored to its bottom, so they keep their
 * place when others are added or removed, and need not be drawn again.
 */
const SPACE = 1_000_000;

/** The messages of a conversation, the newest at the bottom. Draws only the rows near the visible part. */
export function ConversationMessageList(props: ConversationMessageListProps) {
  const { history, renderRow, loadOlder } = props;
  const shown = useController(() => new ShownMessages(computed(() => history.value.messages)));
  // Lives as long as the component, because it remembers measured heights and the drawn range
  // between renders.
  const drawn = useMemo(() => new DrawnRows(), []);
  const element = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const scroll = useRef<MessageScroll>(null);
  const rows = shown.rows.value;
  // Has to come before `part` is read, so that this render already shows the part that fits the
  // new messages. The same array again changes nothing.
  drawn.setMessages(rows.messages);
  const { messages, hasOldest, below } = drawn.part.value;
  const { hasOlder, loadingOlder } = history.value;
  // Only when the oldest message is drawn and no older ones exist does the list truly begin there,
  // so the space above goes away.
  const space = hasOldest && !hasOlder ? 0 : SPACE;

  // Must stay above the effect for `rows`: layout effects run in order, and that one already uses
  // `scroll.current` on the first render.
  useLayoutEffect(() => {
    if (!element.current || !list.current) return;
    const made = new MessageScroll(element.current, list.current, drawn, loadOlder);
    scroll.current = made;
    return () => made.release();
  }, [loadOlder]);
  useLayoutEffect(() => {
    scroll.current?.look();
    scroll.current?.stay();
    for (const row of findRows(list.current, rows.coming)) void resize(row, 'in');
    if (rows.going.length === 0) return;
    const leaving = findRows(list.current, rows.going).map((row) => resize(row, 'out'));
    // Going rows stay in the list until their animation ends. Those that are not drawn have
    // nothing to animate, but are dropped here too.
    void Promise.all(leaving).then(() => shown.drop(rows.going));
  }, [rows]);
  // The space changes by a million pixels at once. Correcting the position before painting keeps
  // that jump out of sight.
  useLayoutEffect(() => scroll.current?.keepDistance(), [space]);
  useImperativeHandle(props.handle, () => ({ scrollToNewest: () => scroll.current?.scrollToNewest() }));

  /** An unchanged message keeps its element, so the framework skips comparing it. */
  const rowOf = useMemo(() => {
    // Keyed by the message object, so a changed message, being a new object, gets a new row, and
    // entries vanish with their messages.
    const made = new WeakMap<ChatMessage, VNode>();
    return (message: ChatMessage) => {
      const row = made.get(message) ?? (
        <MessageRow key={message.messageKey} message={message} renderRow={renderRow} />
      );
      made.set(message, row);
      return row;
    };
  }, [renderRow]);

  return (
    <div ref={element} class="message-list">
      <div class="message-ground">
        <div class="message-space" style={{ height: space }} />
        <div>
          {hasOldest && hasOlder && (
            <div class="older-messages">{loadingOlder && <Spinner size={20} stroke={2} />}</div>
          )}
          <div ref={list}>{messages.map(rowOf)}</div>
          <div style={{ height: below }} />
        </div>
      </div>
    </div>
  );
}

type MessageRowProps = Pick<ConversationMessageListProps, 'renderRow'> & { message: ChatMessage };

function MessageRow({ message, renderRow }: MessageRowProps) {
  return (
    <div class="message-row" data-message={message.messageKey}>
      {renderRow(message)}
    </div>
  );
}

/**
 * Leaves out keys whose rows are not drawn, so the result can be shorter than `keys`.
 */
function findRows(list: HTMLElement | null, keys: readonly string[]): HTMLElement[] {
  return keys.flatMap((key) => list?.querySelector<HTMLElement>(`[data-message="${key}"]`) ?? []);
}

/**
 * Resolves when the animation has finished, or at once with reduced motion, so that going rows are
 * then dropped without delay.
 */
async function resize(row: HTMLElement, way: 'in' | 'out'): Promise<void> {
  if (prefersReducedMotion()) return;
  const nothing = { height: '0px', overflow: 'clip' };
  const whole = { height: `${row.offsetHeight}px`, overflow: 'clip' };
  const frames = way === 'in' ? [nothing, whole] : [whole, nothing];
  // The end state is not kept: a row that has grown in goes back to its natural height and can
  // still change it.
  await row.animate(frames, { duration: 240, easing: curves.easeOut }).finished;
}
