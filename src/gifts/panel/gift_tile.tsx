/*
 * Draws one gift as a tile whose tap either selects the gift or gives it, depending on the
 * selected prop that the parent hands back. The tile keeps no selection of its own; it remembers
 * only when it asked to be selected, so that a quick second press can be told from a deliberate
 * one. Being selected also replaces the name and the tags with the hint about giving.
 */
import { useRef } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { BalanceAmountView } from '#shared/coins/balance_amount_view.tsx';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { DOUBLE_TAP_MS } from '#ui_kit/feedback/run_action.ts';
import { prefersReducedMotion } from '#ui_kit/frame/reduced_motion.ts';
import { useSince } from '#ui_kit/layers/use_since.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { UserTagBadgeRow } from './gift_tag.tsx';
import './gift_tile.css';
import { texts } from '../texts.ts';

interface GiftTileProps {
  gift: ContentItem;
  selected: boolean;
  onSelect: () => void;
  /** A tap on the selected tile. */
  onConfirm: () => void;
}

/**
 * A tile of the gift panel. The first tap selects the gift, and each later one gives it. The second tap of a double
 * tap does nothing.
 */
export function GiftTile({ gift, selected, onSelect, onConfirm }: GiftTileProps) {
  const picture = useRef<HTMLDivElement>(null);
  // Negative infinity lets the first tap on a tile that was already selected when it appeared give
  // the gift, since the time passed is then infinite.
  const selectedAt = useRef(Number.NEGATIVE_INFINITY);
  const since = useSince(gift.price);
  const confirm = () => {
    if (!prefersReducedMotion()) {
      const spring = { duration: 300, easing: 'cubic-bezier(0.175, 0.885, 0.32, 1.275)' };
      // The giving below doesn't wait for this. Without a fill mode the picture returns to its
      // normal size when the animation ends.
      picture.current?.animate([{ transform: 'scale(1)' }, { transform: 'scale(1.4)' }], spring);
    }
    onConfirm();
  };
  // Only a selecting tap sets selectedAt, so ignored taps don't prolong the wait. If DOUBLE_TAP_MS
  // were 300, taps at 1000, 1200 and 1350 would select, do nothing and give.
  const press = (time: number) => {
    if (!selected) {
      selectedAt.current = time;
      onSelect();
    } else if (time - selectedAt.current >= DOUBLE_TAP_MS) confirm();
  };
  return (
    <Pressable
      class={selected ? 'gift-tile selected' : 'gift-tile'}
      commits // the next tap gives it
      since={since}
      onPress={({ time }) => press(time)}
      pressed={selected}
      label={selected ? fillText(texts.giveNamed, { name: gift.name }) : undefined}
    >
      <span class="picture">
        <span ref={picture}>
          <RemoteImage src={gift.pictureUrl} width={48} height={48} fit="contain" />
        </span>
      </span>
      <span class="words">
        {!selected && <span class="name">{gift.name}</span>}
        <BalanceAmountView
          kind={gift.priceKind}
          amount={gift.price}
          iconSize={11}
          textStyle={{ size: 'compact', weight: 500, color: selected ? '#fff' : 'rgb(255 255 255 / 80%)' }}
        />
        {selected && (
          <span class="hint">
            <span>{texts.tapToGive}</span>
            <span>{texts.letGoToGive}</span>
          </span>
        )}
      </span>
      {!selected && <UserTagBadgeRow gift={gift} />}
    </Pressable>
  );
}
