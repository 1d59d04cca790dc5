/*
 * Draws one message from a sender of notices as a row with a time, the sender's picture and a
 * bubble. `Bubble` picks the component by the body's `kind`, which also narrows the type, so each
 * component receives just the fields of its own kind. Links open through `useOpenLink`, whereas
 * pictures and videos push a viewer page onto the current layers.
 */
import { formatTimestamp } from '#core/time_formats.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { ImageViewerPage, VideoPage } from './media_pages.tsx';
import './message_bubbles.css';
import type { LinkBody, MessageEntry, MessageEntryBody, PictureBody, VideoBody } from './message_entry.ts';
import { texts } from './texts.ts';

const TIME_PATTERN = 'yyyy年M月d日 HH:mm';

/** A message of a sender of notices, with its time above and the sender's picture beside it. */
export function SenderMessageRow({
  message,
  avatarUrl,
}: {
  message: MessageEntry;
  avatarUrl: string | null;
}) {
  // `time` is in seconds and is multiplied by 1000 for the formatter. The service's own text is
  // used only for null, so a time of 0 is still formatted.
  const { time, timeText, body } = message;
  return (
    <div class="sender-message">
      <div class="time">{time === null ? timeText : formatTimestamp(time * 1000, TIME_PATTERN)}</div>
      <div class="line">
        <RemoteImage src={avatarUrl} width={40} height={40} radius="50%" />
        <Bubble body={body} />
      </div>
    </div>
  );
}

/**
 * The switch has no default, so a kind added to `MessageEntryBody` needs its own case here or its
 * bubble stays blank.
 */
function Bubble({ body }: { body: MessageEntryBody }) {
  switch (body.kind) {
    case 'text':
      return <div class="text-bubble selectable">{body.text}</div>;
    case 'link':
      return <LinkCard body={body} />;
    case 'picture':
      return <Picture body={body} />;
    case 'video':
      return <Video body={body} />;
    case 'unknown':
      return <div class="text-bubble unknown">{texts.unknownMessage}</div>;
  }
}

/**
 * Title and text may both be empty, as for a card with only a link; the upper block is then
 * omitted and the label stands alone.
 */
function LinkCard({ body: { title, text, label, link } }: { body: LinkBody }) {
  const openLink = useOpenLink();
  return (
    <Pressable class="link-card" onPress={() => openLink(link)}>
      {(title || text) && (
        <span class="about">
          {title && <b>{title}</b>}
          {text}
        </span>
      )}
      <span class="label">
        {label}
        <Icon name="forward" size={14} />
      </span>
    </Pressable>
  );
}

/** Width divided by height when the size is unknown. */
const USUAL_RATIO = 180 / 240;

/**
 * The ratio needs both sides: 640 by 480 gives about 1.33, but a null width with a height of 720
 * falls back to 180 / 240, which is 0.75.
 */
function Picture({ body: { url, width, height } }: { body: PictureBody }) {
  const layers = useLayers();
  return (
    <Pressable
      class="media"
      label={texts.viewPicture}
      onPress={() => void layers.push(() => <ImageViewerPage address={url} />)}
    >
      <RemoteImage src={url} ratio={width && height ? width / height : USUAL_RATIO} />
    </Pressable>
  );
}

/**
 * A video body carries no size, so its cover always takes the usual ratio. The cover's address may
 * be null.
 */
function Video({ body: { url, coverUrl } }: { body: VideoBody }) {
  const layers = useLayers();
  return (
    <Pressable
      class="media"
      label={texts.playVideo}
      onPress={() => void layers.push(() => <VideoPage address={url} />)}
    >
      <RemoteImage src={coverUrl} ratio={USUAL_RATIO} instead={false} />
      <span class="play">
        <Icon name="play" size={20} filled />
      </span>
    </Pressable>
  );
}
