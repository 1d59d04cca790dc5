/*
 * Draws one row of the conversation, either a message with avatar, time and delivery state or a
 * gift notice read from the message's content. Both forms take their time from `messageTime` and
 * keep no state of their own. The bubble and the avatars come ready-made from the caller, and the
 * row decides only which avatar appears and where.
 */
import type { ComponentChildren } from 'preact';
import { formatRelativeTime } from '#core/time_formats.ts';
import { type ChatMessage, ChatMessageStatus, isOutgoing } from '#data/chat/chat_message.ts';
import { parseRouteLink } from '#data/chat/message_body.ts';
import { contentWire } from '#data/chat/wire.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import './chat_message_row.css';
import { DeliveryStatusIndicator } from './delivery_status_indicator.tsx';
import { payloadInt, payloadText } from './message_content.ts';
import { texts } from './texts.ts';

interface ChatMessageRowProps {
  message: ChatMessage;
  /** The content of the message. */
  bubble: ComponentChildren;
  peerAvatar: ComponentChildren;
  ownAvatar: ComponentChildren;
  /**
   * Handed to the delivery indicator, which is drawn for the person's own messages only.
   */
  onResend: () => void;
}

/** A chat message with its sender's avatar, its time and its delivery status. */
export function ChatMessageRow({ message, bubble, peerAvatar, ownAvatar, onResend }: ChatMessageRowProps) {
  const { status, statusNote, statusTime } = message;
  // Decides the side: an own message has the indicator before the bubble and the avatar after it,
  // a received one starts with the peer's avatar. The note on a blocked message does not depend on
  // this.
  const mine = isOutgoing(message);
  return (
    <div class={mine ? 'chat-message mine' : 'chat-message'}>
      {!mine && peerAvatar}
      <div class="said">
        <div class="bubble-line">
          {mine && <DeliveryStatusIndicator status={status} statusTime={statusTime} onRetry={onResend} />}
          {bubble}
        </div>
        <div class="below">
          {messageTime(message)}
          {status === ChatMessageStatus.blocked && <span>{statusNote || texts.blocked}</span>}
        </div>
      </div>
      {mine && ownAvatar}
    </div>
  );
}

interface ChatNoticeRowProps {
  message: ChatMessage;
  /** Opens the gift that the notice is about. Without it the notice cannot be tapped. */
  onOpenGift?: (giftId: number) => void;
}

/** A notice line between the messages, for a gift that was given outside the chat. */
export function ChatNoticeRow({ message, onOpenGift }: ChatNoticeRowProps) {
  const { content } = parseRouteLink(message.kind, message.content);
  const name = payloadText(content, contentWire.name) ?? texts.giftName;
  const giftId = payloadInt(content, contentWire.giftId);
  // Only null rules a gift out, so an id of 0 still opens. When this is undefined, the name is
  // drawn as plain text instead of a button.
  const open = onOpenGift && giftId !== null ? () => onOpenGift(giftId) : undefined;
  return (
    <div class="chat-notice">
      {messageTime(message)} {texts.giftNotice}
      {open ? (
        <Pressable class="gift-name" onPress={open}>
          {name}
        </Pressable>
      ) : (
        <span class="gift-name">{name}</span>
      )}
      <strong>
        {texts.times}
        {payloadInt(content, contentWire.count) ?? 1}
      </strong>
    </div>
  );
}

/**
 * Message times are in seconds, while the formatter is given milliseconds.
 */
const messageTime = ({ time }: ChatMessage) => formatRelativeTime(time * 1000, { withTime: true });
