/*
 * Shows one list of items as a refreshable grid and opens a tapped item in the context of that
 * list. The list comes from the page before if it was passed, otherwise the page uses one made
 * from the kind and category.
 */
import { labeledItemList } from '#account/lists/labeled_item_lists.ts';
import type { PagedList } from '#core/paged_list.ts';
import { type ItemGridKind, ItemOrigin, type LabeledItem } from '#data/posts/labeled_item.ts';
import { Gateway } from '#net/gateway.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { gridColumnsForWidth, scaleByDesignWidth } from '#ui_kit/frame/screen_metrics.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { RefreshList } from '#ui_kit/lists/refresh_list.tsx';
import { ContentTallCard } from './item_cards.tsx';
import { texts } from './texts.ts';
import { useOpenItem } from './use_open_item.ts';

interface ItemGridPageProps {
  kind: ItemGridKind;
  categoryId?: number;
  /** The list of the page that opened this one, so that both share what is loaded. */
  list?: PagedList<LabeledItem>;
}

/**
 * Looked up by the kind's name, so a new kind needs an entry here.
 */
const titles = { all: texts.all, category: texts.byPlace, featured: texts.featured };

/** A grid with all items of one list. */
export function ItemGridPage({ kind, categoryId, list }: ItemGridPageProps) {
  const gateway = useHolder(Gateway);
  // Created even when a list was passed, since hooks must run in the same order on every render.
  // It is then simply not used for the grid.
  const own = useController(() => labeledItemList(gateway, queryOf(kind, categoryId)));
  const items = list ?? own;
  const openItem = useOpenItem();
  const gap = scaleByDesignWidth(6);
  return (
    <PageFrame title={titles[kind.name]} scrolls={false}>
      <RefreshList
        list={items}
        columns={gridColumnsForWidth()}
        gap={gap}
        margin={gap}
        keyOf={({ id }) => id}
        renderItem={(item) => (
          <ContentTallCard
            item={item}
            onPress={() => openItem(item, items, `list_${kind.name}`, ItemOrigin.list)}
          />
        )}
      />
    </PageFrame>
  );
}

/**
 * Turns the page's props into the query for the list. A category without an id can't be asked for,
 * so it falls back to all items.
 */
function queryOf({ name }: ItemGridKind, categoryId: number | undefined) {
  if (name === 'featured') return { of: name } as const;
  return name === 'category' && categoryId !== undefined
    ? ({ of: name, categoryId } as const)
    : ({ of: 'all' } as const);
}
