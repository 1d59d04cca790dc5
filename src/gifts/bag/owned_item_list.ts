import { requestOwnedItems } from '#account/coins/owned_items.ts';
import { enumeration, type MemberOf } from '#core/enumeration.ts';
import { PagedList } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { CALL_CARD, isCard, NAME_CARD, type OwnedItem } from '#data/gifts/owned_item.ts';
import type { Gateway } from '#net/gateway.ts';
import { texts } from '../texts.ts';

/** The tabs of the bag, each with the item kinds that it shows. The service assigns the numbers. */
export const OwnedItemTab = enumeration('OwnedItemTab', {
  all: { label: texts.allOwned },
  expiring: { label: texts.expiringOwned },
  gifts: { label: texts.giftsOwned, kinds: [1, 8, 28] },
  eventCards: { label: texts.eventCardsOwned, kinds: [5, 12, CALL_CARD, 25, 29] },
  toolCards: { label: texts.toolCardsOwned, kinds: [2, 6, 9, 10, NAME_CARD, 14, 17, 18, 19, 27] },
  looks: { label: texts.looksOwned, kinds: [3, 4, 15, 16] },
  pieces: { label: texts.piecesOwned, kinds: [21] },
  featured: { label: texts.featuredOwned },
});
export type OwnedItemTab = MemberOf<typeof OwnedItemTab>;

/** The items of a tab, in the service's order. Only the tab of expiring items is sorted, by date. */
export function filterOwnedItems(items: readonly OwnedItem[], tab: OwnedItemTab): readonly OwnedItem[] {
  if (tab === OwnedItemTab.all) return items;
  if (tab === OwnedItemTab.featured) return items.filter(({ featured }) => featured);
  if (tab === OwnedItemTab.expiring) {
    return items
      .filter(({ expiresAt }) => expiresAt !== null)
      .sort((one, other) => Number(one.expiresAt) - Number(other.expiresAt));
  }
  const kinds: readonly number[] = 'kinds' in tab ? tab.kinds : [];
  return items.filter(({ kind }) => kinds.includes(kind));
}

/** The unit in which a kind of item is counted. */
export function unitOf(item: Pick<OwnedItem, 'kind'>): string {
  return isCard(item) ? texts.card : texts.piece;
}

/** The signed-in person's bag: their owned items, loaded page by page. */
export class OwnedItemList {
  readonly selectedTab = new ValueHolder<OwnedItemTab>(OwnedItemTab.all);
  readonly pages: PagedList<OwnedItem>;

  constructor(gateway: Gateway) {
    this.pages = new PagedList({
      load: (position, signal) => requestOwnedItems(gateway, position, signal),
      keyOf: ({ id }) => id,
    });
  }

  /** Removes some of an item, which leaves the list when none of it are left. */
  take(item: OwnedItem, count: number): void {
    const left = item.count - count;
    const taken = (one: OwnedItem) =>
      one.id === item.id ? { ...one, count: Math.min(one.count, left) } : one;
    this.pages.change((items) => items.map(taken).filter((one) => one.count > 0));
    this.pages.markStale(); // more may have gone on another device
  }

  release(): void {
    this.pages.release();
    this.selectedTab.release();
  }
}
