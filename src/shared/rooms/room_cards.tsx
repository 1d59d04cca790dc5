/*
 * Draws a room's `FeedEntry` as cards, a row, a tile and a caption, without state of its own: data
 * comes in through props and taps go out through callbacks. The host's name takes different
 * routes. The row and the grid card use `UserNameLine` with its earned colours, the cover card
 * uses `labelOf`, and the tile shows the plain display name, so a change to how names look has to
 * consider each of them.
 */
import type { ComponentChildren } from 'preact';
import { fillText } from '#core/text_table.ts';
import { formatCompactCount } from '#core/time_formats.ts';
import { type FeedEntry, FeedEntryKind, type PostAuxEntry } from '#data/rooms/feed_entry.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { LevelBars } from '#ui_kit/feedback/level_bars.tsx';
import { Column, Row } from '#ui_kit/frame/layout.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import { DecoratedAvatar } from '../people/decorated_avatar.tsx';
import { labelOf } from '../people/name_of.ts';
import { UserBadgeRow } from '../people/user_badge_row.tsx';
import { UserNameLine } from '../people/user_name_line.tsx';
import './room_cards.css';
import { ItemTagRow } from './item_tag_row.tsx';
import { texts } from './texts.ts';

export interface RoomCardProps {
  room: FeedEntry;
  onPress: () => void;
  /**
   * `ItemCoverCard` passes this on together with `onPress` through its rest props.
   */
  onLongPress?: () => void;
}

interface ItemCoverCardProps extends RoomCardProps {
  /** Width to height. */
  ratio: number;
  /** Loads the cover at once. For the first cards of a page. */
  eager?: boolean;
  /** Called when the cover has loaded. */
  onCover?: () => void;
  /** Drawn over the cover, below the text. */
  children?: ComponentChildren;
}

/** A room card with a large cover. */
export function ItemCoverCard({ room, ratio, eager, onCover, children, ...press }: ItemCoverCardProps) {
  // `press` takes whatever is not named here, so a prop added to the interface goes straight to
  // `Pressable` unless it is also taken out. The children stand between the image and the texts,
  // which keeps them in the order the `children` prop promises.
  const { host, coverUrl, audienceCount } = room;
  return (
    <Pressable class="room-cover-card" {...press}>
      <RemoteImage src={coverUrl} ratio={ratio} fit="cover" eager={eager} onLoad={onCover} />
      {children}
      <span class="marks">
        <ItemTagRow room={room} />
      </span>
      <span class="info">
        <Text as="span" size="body" weight={500} lines={1} grow={1}>
          {labelOf(host)}
        </Text>
        <Icon name="people" size={13} />
        {audienceCount !== null && formatCompactCount(audienceCount)}
      </span>
    </Pressable>
  );
}

/** A room row with its host and a button to enter. */
export function ItemRowCard({ room, onPress, onHost }: RoomCardProps & { onHost: () => void }) {
  // The row as a whole is not pressable, because it has two targets: the picture calls `onHost`
  // and the button calls `onPress`. The marks depend on `tagged`, so a category, a contest or
  // boxes alone do not bring them up.
  const { host } = room;
  return (
    <div class="room-row-card">
      <DecoratedAvatar profile={host} size={45} onPress={onHost} />
      <Column grow={1} gap={6}>
        <Row gap={5} class="name">
          <UserNameLine profile={host} color={colors.nameText} size="medium" weight={600} />
          {room.tagged && <ItemTagRow room={room} />}
        </Row>
        <span class="status">{texts.live}</span>
        <UserBadgeRow profile={host} />
      </Column>
      <Pressable class="enter" onPress={onPress}>
        <LevelBars />
        {texts.enter}
      </Pressable>
    </div>
  );
}

/** A square room card with the cover and the room's activity tags. */
export function ItemGridCard({ room, onPress }: RoomCardProps) {
  // The count is compared with `null` so that a room with 0 people still goes through the
  // formatter. For `null` the span stays in place but empty. The badges are limited to the label
  // and shrunk by `zoom`, which reduces their layout size too, unlike a transform, and so leaves
  // more width to the name.
  const { host, coverUrl, audienceCount } = room;
  return (
    <Pressable class="room-grid-card" onPress={onPress}>
      <RemoteImage src={coverUrl} ratio={1} fit="cover" radius={10} />
      <span class="marks">
        <ItemTagRow room={room} />
      </span>
      <span class="live">{texts.live}</span>
      <span class="info">
        <span class="host">
          <UserNameLine profile={host} color={colors.nameText} size="medium" weight={600} />
          <UserBadgeRow profile={host} kinds={['label']} style={{ zoom: 0.8 }} />
        </span>
        <span class="count">{audienceCount !== null && formatCompactCount(audienceCount)}</span>
      </span>
    </Pressable>
  );
}

/** A square room card with the host's picture. */
export function ItemOwnerTile({ room, onPress }: RoomCardProps) {
  // The name has no fallback here: if it is `null`, the text is empty while its box remains. The
  // extra mark appears for voice rooms only.
  const { host, coverUrl, kind } = room;
  return (
    <Pressable class="room-owner-tile" onPress={onPress}>
      <RemoteImage src={coverUrl} ratio={1} fit="cover" />
      <div class="name">
        <Text size="body" weight={500} lines={1}>
          {host.displayName}
        </Text>
      </div>
      {kind === FeedEntryKind.voice && <span class="voice">{texts.voice}</span>}
    </Pressable>
  );
}

/** The room's topic, followed by its title. */
export function ItemCaptionLine({ room, topic }: { room: FeedEntry; topic: PostAuxEntry | undefined }) {
  // An empty title counts as none, so no blank line with a top margin is left behind. The topic
  // comes from the caller because the room itself holds only a `topicId`. A topic named 音乐 is
  // shown as #音乐 directly before the title.
  if (!room.title && !topic) return null;
  return (
    <Text
      size="body"
      weight={500}
      lines={3}
      lineHeight={1.45}
      style={{ marginTop: 5, textIndent: topic ? 0 : 5 }}
    >
      {topic && <b class="room-topic">{fillText(texts.topic, { name: topic.name })}</b>}
      {room.title}
    </Text>
  );
}
