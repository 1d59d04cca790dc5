/*
 * Turns the kind and raw content of a chat message into what is drawn for it. The content is
 * parsed once, and the resulting kind picks a picture, a video, a card or a text bubble. A picture
 * or video without a usable address is shown as a text bubble instead. Calls and rooms get a card
 * only when received; for the person's own there is a fixed sentence.
 */
import { unsentPictureOf } from '#account/chat/unsent_pictures.ts';
import type { AsyncCache } from '#core/async_cache.ts';
import { type ChatMessage, isOutgoing } from '#data/chat/chat_message.ts';
import { type MessageBody, MessageBodyKind, parseRouteLink } from '#data/chat/message_body.ts';
import { contentWire as wire } from '#data/chat/wire.ts';
import { Platform } from '#platform/platform.ts';
import { withLinks } from '#shared/links/linked_text.tsx';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import './chat_message_content.css';
import { ImageMessage, VideoMessage } from './media_messages.tsx';
import { ActivityCard, CallCard, CoinsCard, GiftCard, RoomCard } from './message_cards.tsx';
import { payloadText, webAddressOrNull } from './message_content.ts';
import { texts } from './texts.ts';

interface ChatMessageContentProps {
  message: ChatMessage;
  /** First frames of videos, by address. */
  thumbnails: AsyncCache<string, ImageBitmap>;
}

/** The content of a message: a text bubble, a picture, a video or a card. */
export function ChatMessageContent({ message, thumbnails }: ChatMessageContentProps) {
  const body = parseRouteLink(message.kind, message.content);
  const mine = isOutgoing(message);
  const { files } = useHolder(Platform);
  // Without an argument the parsed text is shown. `||` sends an empty string to the placeholder
  // text too, which `??` would not do.
  const bubble = (text = body.text) => (
    <div class={mine ? 'chat-bubble mine selectable' : 'chat-bubble selectable'}>
      {withLinks(text || texts.emptyMessage)}
    </div>
  );
  switch (body.kind) {
    case MessageBodyKind.picture: {
      // A picture that is still among the unsent ones is shown from its own file, before the
      // content is searched for an address.
      const unsent = unsentPictureOf(message);
      const address = unsent
        ? files.url(unsent.folder, unsent.path)
        : webAddressOrNull(payloadText(body.content, wire.imageUrl));
      return address ? <ImageMessage address={address} /> : bubble();
    }
    case MessageBodyKind.video: {
      const address = videoAddress(body);
      return address ? <VideoMessage address={address} thumbnails={thumbnails} /> : bubble();
    }
    case MessageBodyKind.call:
      return mine ? bubble(texts.callSent) : <CallCard content={body.content} />;
    case MessageBodyKind.room:
      return mine ? bubble(texts.roomSent) : <RoomCard content={body.content} />;
    case MessageBodyKind.gift:
      return <GiftCard content={body.content} mine={mine} />;
    case MessageBodyKind.coins:
      return <CoinsCard content={body.content} mine={mine} />;
    case MessageBodyKind.activity:
      return <ActivityCard content={body.content} />;
    default:
      return bubble();
  }
}

function videoAddress({ content }: MessageBody): string | null {
  // The picture field is read only if the video field is missing. An address that is present but
  // turned down by `webAddressOrNull` does not lead to the second field.
  return webAddressOrNull(payloadText(content, wire.url) ?? payloadText(content, wire.imageUrl));
}
