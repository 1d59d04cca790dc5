/*
 * Draws an item in three forms: a cover with the author on it, a taller card with the caption
 * underneath, and a plain tile for a grid. The two cards share useFlyingPicture, which starts the
 * picture's flight under the item's tag before it reports the press. The tile reports its press
 * directly. Counts go through formatCompactCount in all three.
 */
import { useRef } from 'preact/hooks';
import { formatCompactCount } from '#core/time_formats.ts';
import { type LabeledItem, RecordKind } from '#data/posts/labeled_item.ts';
import { profileBadgeKinds, UserBadgeRow } from '#shared/people/user_badge_row.tsx';
import { UserNameLine } from '#shared/people/user_name_line.tsx';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { cappedScreenWidth } from '#ui_kit/frame/screen_metrics.ts';
import type { TextSize } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { flyFrom } from '#ui_kit/pictures/shared_element.tsx';
import './item_cards.css';
import { texts } from './texts.ts';

/**
 * The pressed item is handed back to onPress, so one handler can serve a whole list of cards.
 */
export interface ItemCardProps {
  item: LabeledItem;
  onPress: (item: LabeledItem) => void;
}

/** Tag of the shared picture that animates from an item's card to its page. */
export const pictureTag = ({ id }: LabeledItem) => `item ${id}`;

/**
 * The card must attach the returned ref to the element around its cover and use open as its press
 * handler; the ref is null until the card is mounted.
 */
function useFlyingPicture({ item, onPress }: ItemCardProps) {
  const picture = useRef<HTMLDivElement>(null);
  const open = () => {
    // Comes before onPress, while the card is still in place: the handler may leave this screen,
    // and the picture's starting point with it. The page has to use the same pictureTag for the
    // two pictures to meet.
    flyFrom(picture.current, pictureTag(item));
    onPress(item);
  };
  return { picture, open };
}

/** A card that fills its place with the cover, and shows the author on it. */
export function ContentCoverCard(props: ItemCardProps) {
  const { item } = props;
  // The ref goes on the div around the image alone, so the count and the author's name stay out of
  // the flight.
  const { picture, open } = useFlyingPicture(props);
  return (
    <Pressable class="item-card" label={`${item.author.displayName ?? ''} ${item.caption}`} onPress={open}>
      <div ref={picture} style={{ height: '100%' }}>
        <RemoteImage src={item.imageUrl} height="100%" fit="cover" radius={8} />
      </div>
      <CountPillBadge count={item.count} />
      <div class="about">
        <Author item={item} size="small" />
        <div class="caption">{item.caption}</div>
      </div>
    </Pressable>
  );
}

/** A card with the whole cover and the title below it. */
export function ContentTallCard(props: ItemCardProps) {
  const { item } = props;
  // Here too only the cover flies; the title below it is outside the referenced element.
  const { picture, open } = useFlyingPicture(props);
  return (
    <Pressable
      class="item-card tall"
      label={`${item.author.displayName ?? ''} ${item.caption}`}
      onPress={open}
    >
      <div class="cover">
        <div ref={picture} style={{ height: '100%' }}>
          <RemoteImage src={item.imageUrl} height="100%" fit="cover" />
        </div>
        <CountPillBadge count={item.count} />
        <div class="about">
          <Author item={item} size="body" />
        </div>
      </div>
      <div class="title">{item.caption}</div>
    </Pressable>
  );
}

/** A wide screen has room for one more badge. */
function Author({ item: { author }, size }: { item: LabeledItem; size: TextSize }) {
  // Takes kinds from the front of profileBadgeKinds, so their order there decides which are
  // dropped. A width of exactly 480 still gets two.
  const badges = profileBadgeKinds.slice(0, cappedScreenWidth() > 480 ? 3 : 2);
  return (
    <div class="author">
      <UserNameLine profile={author} size={size} weight={500} color="#fff" />
      <UserBadgeRow profile={author} kinds={badges} style={{ zoom: 0.7 }} />
    </div>
  );
}

/**
 * Used by both cards; the tile has its own markup for the count, with a heart that is not filled.
 */
function CountPillBadge({ count }: { count: number }) {
  return (
    <span class="item-count-pill">
      <Icon name="heart" size={13} filled />
      {formatCompactCount(count)}
    </span>
  );
}

/** A tile in the grid of one person's items. The parent sets its shape. */
export function ItemCoverTile({ item, onPress }: ItemCardProps) {
  // The author's avatar, given to the cover image as its replacement.
  const face = <RemoteImage src={item.author.avatarUrl} height="100%" fit="cover" />;
  // The label is the caption alone, whereas the cards put the author's name before it.
  return (
    <Pressable class="item-tile" label={item.caption} onPress={() => onPress(item)}>
      <RemoteImage src={item.imageUrl} height="100%" fit="cover" instead={face} />
      <span class="count">
        <Icon name="heart" size={13} />
        {formatCompactCount(item.count)}
      </span>
      {item.kind === RecordKind.replay && <span class="kind">{texts.replay}</span>}
    </Pressable>
  );
}
