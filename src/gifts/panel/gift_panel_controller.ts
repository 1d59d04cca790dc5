import { computed, effect, untracked } from '@preact/signals-core';
import type { CurrentUserStore } from '#account/current_user_store.ts';
import type { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import type { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { Scope } from '#core/scope.ts';
import { fillText } from '#core/text_table.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { GiftTab } from '#data/config_list_bundle.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import type { GiftCountOption } from '#data/people/current_user_profile.ts';
import { isUndone } from '#net/gateway.ts';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import type { OwnedItemList } from '../bag/owned_item_list.ts';
import { texts } from '../texts.ts';
import { CONTEST_TAB, type GiftTier, hasUsableStatus, isPanelTab, OWNED_TAB, tierOf } from './gift_rules.ts';

/** The selected gift or owned item. */
type GiftSelection =
  | { readonly kind: 'gift'; readonly gift: ContentItem }
  | { readonly kind: 'owned'; readonly item: OwnedItem };

/** What the drawer above the panel shows. */
export type GiftPanelExtra =
  | { readonly kind: 'banner' }
  | { readonly kind: 'owned'; readonly item: OwnedItem }
  | { readonly kind: 'tier'; readonly tier: GiftTier };

interface GiftPanelSources {
  readonly catalogue: Pick<MaterialCatalogStore, 'catalogue'>;
  readonly currentUser: Pick<CurrentUserStore, 'profile'>;
  readonly banners: Pick<BannerEntryStore, 'coins'>;
  /** Set where owned items can be given, too. */
  readonly ownedItems?: OwnedItemList;
}

/** When the panel lacks this tab, its gifts are reported as not available yet. */
const LEVEL_TAB = 7;

const usualCounts: readonly GiftCountOption[] = [
  { count: 1, label: texts.one },
  { count: 2, label: texts.two },
  { count: 10, label: texts.ten },
  { count: 99, label: texts.ninetyNine },
  { count: 520, label: texts.fiveHundredTwenty },
  { count: 1314, label: texts.thirteenFourteen },
];

/** The tabs and the selection of a gift panel. It outlives the panel's view, which may open again. */
export class GiftPanelController {
  private readonly scope = new Scope();
  private readonly chosen = this.scope.own(new ValueHolder<ContentItem | OwnedItem['id'] | null>(null));
  private readonly givesOwnedHolder = this.scope.own(new ValueHolder(false));

  readonly ownedItems: OwnedItemList | undefined;
  /** A gift has its present price, an owned item its present count. */
  readonly selection: ReadonlySignal<GiftSelection | null>;
  /** An owned item is on its way. Until its answer no other one can be given, also in a panel opened anew. */
  readonly givesOwned: ReadonlySignal<boolean> = this.givesOwnedHolder;
  readonly extra: ReadonlySignal<GiftPanelExtra | null>;
  readonly tabs: ReadonlySignal<readonly GiftTab[]>;
  /** The gifts of all tabs; null until the catalogue is loaded. */
  readonly gifts: ReadonlySignal<readonly ContentItem[] | null>;
  readonly countOptions: ReadonlySignal<readonly GiftCountOption[]>;
  /** The current tab, kept while the panel is closed. */
  readonly pages = this.scope.own(new PagePosition());

  constructor({ currentUser, banners, ownedItems, ...sources }: GiftPanelSources) {
    const { catalogue } = sources.catalogue;
    this.ownedItems = ownedItems;
    this.gifts = computed(() => catalogue.value?.gifts ?? null);
    this.tabs = computed(() =>
      placeSpecialTab(catalogue.value?.giftTabs ?? [], ownedItems !== undefined).filter(({ code }) =>
        isPanelTab(code),
      ),
    );
    this.countOptions = computed(() => {
      const own = currentUser.profile.value?.giftCounts ?? [];
      return own.length > 0 ? own : usualCounts;
    });
    this.selection = computed(() => {
      const chosen = this.chosen.value;
      if (chosen === null) return null;
      if (typeof chosen !== 'number') {
        const gift = this.gifts.value?.find(({ id }) => id === chosen.id) ?? chosen;
        return { kind: 'gift', gift };
      }
      const item = ownedItems?.pages.state.value.items.find(({ id }) => id === chosen);
      return item ? { kind: 'owned', item } : null;
    });
    this.extra = computed(() => {
      const selection = this.selection.value;
      if (selection?.kind === 'owned') return selection;
      if (selection) {
        const tier = tierOf(selection.gift);
        return tier && { kind: 'tier', tier };
      }
      return banners.coins.value && { kind: 'banner' };
    });
    this.scope.own(followTabs(this.tabs, this.pages));
    this.scope.own(this.pages.index.subscribe(() => untracked(() => this.clearSelection())));
  }

  /** The gifts of a tab, without those that cannot be given from the panel. */
  giftsOf(tab: GiftTab): readonly ContentItem[] {
    return (this.gifts.value ?? []).filter((gift) => gift.tab === tab.code && hasUsableStatus(gift));
  }

  selectGift(gift: ContentItem): void {
    this.chosen.value = gift;
  }

  /** Selects an owned item, or nothing when none of it are left. */
  selectOwnedItem(item: OwnedItem): void {
    this.chosen.value = item.count > 0 ? item.id : null;
  }

  clearSelection(): void {
    this.chosen.value = null;
  }

  /** Opens the gift's tab and selects it. Returns null, or the reason why it cannot be given. */
  preselect(giftId: number): string | null {
    const gift = this.gifts.peek()?.find(({ id }) => id === giftId);
    if (!gift) return texts.giftGone;
    const { name, tab } = gift;
    if (tab === CONTEST_TAB) return fillText(texts.contestOnly, { name });
    if (!isPanelTab(tab) || !hasUsableStatus(gift)) return texts.giftNotHere;
    const index = this.tabs.peek().findIndex(({ code }) => code === tab);
    if (index < 0) return tab === LEVEL_TAB ? fillText(texts.tabMissing, { name }) : texts.giftGone;
    this.pages.goTo(index, { animated: false });
    this.selectGift(gift);
    return null;
  }

  /** Gives some of an owned item away with `give`, unless one is on its way already. */
  async giveOwned(item: OwnedItem, count: number, give: () => Promise<void>): Promise<void> {
    if (this.givesOwned.peek()) return;
    this.givesOwnedHolder.value = true;
    try {
      await give();
      this.takeOwned(item, count);
    } catch (error) {
      if (!isUndone(error)) this.recountOwned();
      throw error;
    } finally {
      this.givesOwnedHolder.value = false;
    }
  }

  /** Removes given items from the list. */
  takeOwned(item: OwnedItem, count: number): void {
    this.ownedItems?.take(item, count);
  }

  /** Reloads the owned items after a lost answer, so that the person sees how many are left. */
  recountOwned(): void {
    if (this.selection.peek()?.kind === 'owned') this.clearSelection();
    void this.ownedItems?.pages.refresh();
  }

  release(): void {
    this.scope.release();
  }
}

/** Moves the tab of owned items to the front, or removes it. */
export function placeSpecialTab(tabs: readonly GiftTab[], shown: boolean): readonly GiftTab[] {
  const at = tabs.findIndex(({ code }) => code === OWNED_TAB);
  if (at < 0) return tabs;
  return [...(shown ? [tabs[at]!] : []), ...tabs.toSpliced(at, 1)];
}

/** Starts at the first tab of gifts, and keeps the index within the available tabs. */
function followTabs(tabs: ReadonlySignal<readonly GiftTab[]>, pages: PagePosition): () => void {
  let begun = false;
  return effect(() => {
    const { length } = tabs.value;
    if (length === 0) return;
    const first = Math.max(
      tabs.value.findIndex(({ code }) => code !== OWNED_TAB),
      0,
    );
    const wanted = begun ? Math.min(pages.index.peek(), length - 1) : first;
    begun = true;
    if (wanted !== pages.index.peek()) untracked(() => pages.goTo(wanted, { animated: false }));
  });
}
