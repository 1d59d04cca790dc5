/*
 * Lays out gifts in a scrolling grid and connects each tile with the panel. A selecting tap goes
 * to panel.selectGift and comes back through the selection, which marks the tile and scrolls to
 * it; a confirming tap goes to onGive with a count of 1. The order on screen is that of
 * useKeptPlaces, so the tiles and the lookup for scrolling both use its list and not props.gifts.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import { cappedScreenWidth } from '#ui_kit/frame/screen_metrics.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { GiftPanelController } from './gift_panel_controller.ts';
import { GiftTile } from './gift_tile.tsx';
import { scrollToShow } from './scroll_to_show.ts';
import { useKeptPlaces } from './use_kept_places.ts';

const MAX_TILE_WIDTH = 120;
const MARGIN = 10;
const around = { above: 15, below: 15 };

interface ItemTileGridProps {
  panel: Pick<GiftPanelController, 'selection' | 'selectGift'>;
  gifts: readonly ContentItem[];
  onGive: (gift: ContentItem, count: number) => void;
}

const idOf = ({ id }: ContentItem) => id;

/**
 * A grid of gifts with their present prices. The selection is kept by the panel and scrolled into view when the grid
 * appears.
 */
export function ItemTileGrid({ panel, onGive, ...props }: ItemTileGridProps) {
  useFresh(useHolder(MaterialCatalogStore));
  const gifts = useKeptPlaces(props.gifts, idOf);
  const scroller = useRef<HTMLDivElement>(null);
  const selection = panel.selection.value;
  const selected = selection?.kind === 'gift' ? selection.gift.id : null;
  // Rounding up keeps a column within MAX_TILE_WIDTH: a width of 375 leaves 355 between the
  // margins, 355 / 120 is 2.96, so there are 3 columns of about 118.
  const columns = Math.ceil((cappedScreenWidth() - 2 * MARGIN) / MAX_TILE_WIDTH);

  const show = (animated: boolean) => {
    // The tiles are the scroller's direct children in the order of gifts, so one index serves
    // both; another child before them would shift it. Without a match the index is -1, tile is
    // undefined and nothing scrolls.
    const tile = scroller.current?.children[gifts.findIndex(({ id }) => id === selected)];
    if (scroller.current && tile) scrollToShow(scroller.current, tile as HTMLElement, around, animated);
  };
  // False for the first run only, so the grid appears already scrolled and later selections may
  // scroll smoothly.
  const shown = useRef(false);
  useLayoutEffect(() => {
    show(shown.current);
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
          selected={gift.id === selected}
          onSelect={() => panel.selectGift(gift)}
          onConfirm={() => onGive(gift, 1)}
        />
      ))}
    </div>
  );
}
