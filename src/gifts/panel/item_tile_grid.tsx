import { useLayoutEffect, useRef } from 'preact/hooks';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { cappedScreenWidth } from '#ui_kit/frame/screen_metrics.ts';
import type { GiftPanelController } from './gift_panel_controller.ts';
import { GiftTile } from './gift_tile.tsx';
import { scrollToShow } from './scroll_to_show.ts';

const MAX_TILE_WIDTH = 120;
const MARGIN = 10;
const around = { above: 15, below: 15 };

interface ItemTileGridProps {
  panel: Pick<GiftPanelController, 'selection' | 'selectGift'>;
  gifts: readonly ContentItem[];
  onGive: (gift: ContentItem, count: number) => void;
}

/** A grid of gifts. The selection is kept by the panel and scrolled into view when the grid appears. */
export function ItemTileGrid({ panel, gifts, onGive }: ItemTileGridProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const selection = panel.selection.value;
  const selected = selection?.kind === 'gift' ? selection.gift : null;
  const columns = Math.ceil((cappedScreenWidth() - 2 * MARGIN) / MAX_TILE_WIDTH);

  const show = (gift: ContentItem | null, animated: boolean) => {
    const tile = gift && scroller.current?.children[gifts.indexOf(gift)];
    if (scroller.current && tile) scrollToShow(scroller.current, tile as HTMLElement, around, animated);
  };
  const shown = useRef(false);
  useLayoutEffect(() => {
    show(selected, shown.current);
    shown.current = true;
  }, [selected]);

  return (
    <div
      ref={scroller}
      style={{
        display: 'grid',
        gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
        gridAutoRows: 'max-content',
        rowGap: 15,
        height: '100%',
        padding: `${MARGIN}px ${MARGIN}px 30px`,
        overflow: 'hidden auto',
        overscrollBehaviorY: 'contain',
      }}
    >
      {gifts.map((gift) => (
        <GiftTile
          key={gift.id}
          gift={gift}
          selected={gift === selected}
          onSelect={() => panel.selectGift(gift)}
          onConfirm={() => onGive(gift, 1)}
        />
      ))}
    </div>
  );
}
