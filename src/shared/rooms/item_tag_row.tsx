/*
 * Renders a strip of small marks for a room, each present only if its field is set. The category
 * needs both its text and its number, since the number selects the gradient behind the text.
 */
import type { CSSProperties } from 'preact';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import './item_tag_row.css';
import { texts } from './texts.ts';

/** The colours by category number. */
const categoryColors = [
  ['#47e1ff', '#8eedff'],
  ['#ffa932', '#ffcc85'],
  ['#ff5e47', '#ff9c8c'],
  ['#ff4ef6', '#ff99fa'],
  ['#298fff', '#7fbcff'],
  ['#ff4983', '#ff94b5'],
  ['#3842ff', '#8a91ff'],
  ['#ffd613', '#ffe875'],
  ['#5fc15a', '#96da92'],
] as const;
/**
 * Used for a number without an entry above: the table has nine pairs, so 8 is the last one with
 * its own colours and 9 falls back to these.
 */
const otherColors = ['#ae47ff', '#d08fff'] as const;

type Marked = Pick<FeedEntry, 'category' | 'categoryIndex' | 'inContest' | 'hasBoxes' | 'tagged'>;

/** Tags for a room's category and its current activity. */
export function ItemTagRow({ room, style }: { room: Marked; style?: CSSProperties }) {
  const { category, categoryIndex, inContest, hasBoxes, tagged } = room;
  // A `null` number becomes -1, which is no array position, so the lookup gives `undefined` and
  // the fallback applies. Number 0 keeps the first pair.
  const [from, to] = categoryColors[categoryIndex ?? -1] ?? otherColors;
  return (
    <div class="room-marks" style={style}>
      {category && categoryIndex !== null && (
        <span class="category" style={{ background: `linear-gradient(135deg, ${from}, ${to})` }}>
          {category}
        </span>
      )}
      {inContest && (
        <span class="flag" role="img" aria-label={texts.inContest}>
          <Icon name="phone" size={12} />
        </span>
      )}
      {hasBoxes && (
        <span class="flag" role="img" aria-label={texts.boxes}>
          <Icon name="gift" size={12} />
        </span>
      )}
      {tagged && <span class="popular">{texts.popular}</span>}
    </div>
  );
}
