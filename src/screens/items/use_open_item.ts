import type { PagedList } from '#core/paged_list.ts';
import { type ItemGridKind, ItemOrigin, type LabeledItem } from '#data/posts/labeled_item.ts';
import { RouteName } from '#data/route_name.ts';
import { useNavigation } from '#shared/navigation/navigation.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { openVisit } from '#telemetry/visits.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';

/** Returns a function that opens an item of a list. `source` names the list in the report. */
export function useOpenItem() {
  const navigation = useNavigation();
  const telemetry = useHolder(Telemetry);
  return (
    item: LabeledItem,
    list: PagedList<LabeledItem>,
    source: string,
    origin: ItemOrigin = ItemOrigin.home,
  ) => {
    void navigation.push(RouteName.itemPager, {
      origin,
      list,
      firstItemId: item.id,
      firstItem: item,
      visitKey: openVisit(telemetry, { contentKind: 'replay', contentId: item.id, source }),
    });
  };
}

/** Returns a function that opens the page of a whole list, and continues a given one. */
export function useOpenItemList() {
  const navigation = useNavigation();
  return (kind: ItemGridKind, list?: PagedList<LabeledItem>, categoryId?: number) => {
    void navigation.push(RouteName.itemGrid, {
      kind,
      categoryId,
      list,
    });
  };
}
