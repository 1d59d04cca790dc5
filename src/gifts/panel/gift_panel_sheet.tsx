/*
 * Renders the gift panel and turns taps into gifts for a `GiftRecipient`. What is selected, loaded
 * or under way lives in the controller, and the sheet hands that same panel to the card, the
 * drawer, the pages and the send bar. A gift goes from a tile or the send bar through `sendGift`
 * straight to the recipient; an owned item goes from the send bar through `sendOwnedItem` and by
 * way of the panel. `run` carries out both and reports their errors.
 */
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { tryParseUri } from '#core/try_parse_uri.ts';
import { BannerPlace } from '#data/banner_entry.ts';
import type { GiftTab } from '#data/config_list_bundle.ts';
import type { ContentItem } from '#data/gifts/content_item.ts';
import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { useTopUp } from '#shared/coins/top_up.ts';
import { useOpenLink } from '#shared/links/open_link.ts';
import { Pressable } from '#ui_kit/controls/pressable.tsx';
import { TabBar } from '#ui_kit/controls/tab_bar.tsx';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { Box, Center, Column, Positioned, Stack } from '#ui_kit/frame/layout.tsx';
import { RenderLater } from '#ui_kit/frame/render_later.tsx';
import { cappedScreenWidth, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { colors } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import { Text } from '#ui_kit/text/text.tsx';
import type { GiftPanelController } from './gift_panel_controller.ts';
import { GiftPanelExtraDrawer } from './gift_panel_extra_drawer.tsx';
import './gift_panel_sheet.css';
import { OwnedItemPanel } from '../bag/owned_item_panel.tsx';
import { texts } from '../texts.ts';
import { OWNED_TAB } from './gift_rules.ts';
import { GiftSendBar } from './gift_send_bar.tsx';
import { ItemTileGrid } from './item_tile_grid.tsx';
import { MissingGifts } from './missing_gifts.tsx';
import { SelectedGiftCard } from './selected_gift_card.tsx';
import { useKeptPlaces } from './use_kept_places.ts';
import { WalletBalanceChip } from './wallet_balance_chip.tsx';

/** Sends the panel's gifts to somebody. Errors have a message for the person. */
export interface GiftRecipient {
  giveGift(gift: ContentItem, count: number): Promise<void>;
  /**
   * Has to reject if the item did not go out: the panel settles the item's count by how this
   * promise ends.
   */
  giveOwnedItem(item: OwnedItem, count: number): Promise<void>;
}

interface GiftPanelSheetProps {
  panel: GiftPanelController;
  recipient: GiftRecipient;
  /** The gift to select when the panel opens. */
  preselectGiftId?: number;
  /** Handles owned items that need more than a tap. Returns true if it has taken over. */
  beforeSendOwned?: (item: OwnedItem, count: number) => boolean;
  /** Content over the whole screen, the panel included, such as gift animations. Touches pass through. */
  children?: ComponentChildren;
}

const codeOf = ({ code }: GiftTab) => code;

/** The gift panel: tabs of gifts, the balance, and the button that gives. Shown in a sheet. */
export function GiftPanelSheet({ panel, recipient, ...props }: GiftPanelSheetProps) {
  const run = useRunAction();
  const topUp = useTopUp();
  const layer = useLayer();
  // Tabs keep their places when the catalogue loads again while the sheet is open; the code tells
  // which tab is which.
  const tabs = useKeptPlaces(panel.tabs.value, codeOf);
  usePreselection(panel, props.preselectGiftId);

  const sendGift = (gift: ContentItem, count: number) => {
    // Ten gifts at 88 coins hand 880 to `openIfMissing`. The error's message is shown whether or
    // not coins are missing.
    const failed = (error: unknown) => {
      topUp.openIfMissing(error, count * gift.price);
      return false;
    };
    // Each tap gives another gift, without waiting for the previous one.
    void run(() => recipient.giveGift(gift, count), undefined, { overlay: false, key: {}, failed });
  };
  const sendOwnedItem = (item: OwnedItem, count: number) => {
    // True means that the caller has taken the item over and nothing is given here; with false or
    // no handler the item is given.
    if (props.beforeSendOwned?.(item, count)) return;
    // The panel wraps the call, so it knows of an item on its way and can settle the count even if
    // this sheet has closed by then.
    const give = () => panel.giveOwned(item, count, () => recipient.giveOwnedItem(item, count));
    // The id is the same key for each tap on this item, unlike the fresh object in `sendGift`.
    void run(give, undefined, { overlay: false, key: item.id });
  };

  // Above the panel only a tap on the bare area closes the layer, because a tap on the card has
  // another target. The space at the bottom follows the screen inset but is at least 20: an inset
  // of 34 gives 34, and none gives 20.
  return (
    <Column class="gift-panel" width={cappedScreenWidth()}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: same as a tap beside the sheet */}
      <div class="above" onClick={(event) => event.target === event.currentTarget && layer.close()}>
        <SelectedGiftCard panel={panel} />
      </div>
      <GiftPanelExtraDrawer panel={panel} />
      <Column class="body">
        <Stack class="head">
          <TabBar pages={panel.pages} tabs={tabs.map(({ name }) => name)} />
          <Positioned top={0} right={0}>
            <ActivityEntry />
          </Positioned>
        </Stack>
        <Box class="pages" grow={1}>
          <RenderLater>
            <Pages panel={panel} tabs={tabs} onGive={sendGift} />
          </RenderLater>
        </Box>
        <div class="foot">
          <WalletBalanceChip />
          <div class="send-bar">
            <GiftSendBar panel={panel} onSendGift={sendGift} onSendOwnedItem={sendOwnedItem} />
          </div>
        </div>
        <div style={{ flex: 'none', height: Math.max(screenMetrics.value.insets.bottom, 20) }} />
      </Column>
      {props.children && (
        <div class="over" style={{ '--screen': `${screenMetrics.value.height}px` }}>
          {props.children}
        </div>
      )}
    </Column>
  );
}

/** Selects the gift that the panel was opened for, once the gifts are loaded. */
function usePreselection(panel: GiftPanelController, giftId: number | undefined): void {
  const layers = useLayers();
  const ready = panel.gifts.value !== null;
  // A reload that replaces one list of gifts with another leaves `ready` true, so the effect does
  // not run again and take the selection back from the person. `preselect` returns a message if it
  // refuses the gift.
  useEffect(() => {
    if (giftId === undefined || !ready) return;
    const refused = panel.preselect(giftId);
    if (refused) layers.toast(refused);
  }, [giftId, ready]);
}

interface PagesProps {
  panel: GiftPanelController;
  tabs: readonly GiftTab[];
  onGive: (gift: ContentItem, count: number) => void;
}

function Pages({ panel, tabs, onGive }: PagesProps) {
  // Null means not loaded yet, which is different from a loaded catalogue that has no tabs to
  // show.
  if (!panel.gifts.value) return <MissingGifts />;
  if (tabs.length === 0) {
    return (
      <Center height="100%">
        <Text color={colors.faintText}>{texts.noGifts}</Text>
      </Center>
    );
  }
  // The tab with code 5 shows the owned items only if the panel has such a list; otherwise it is a
  // grid of gifts like the other tabs.
  const page = (tab: GiftTab) =>
    tab.code === OWNED_TAB && panel.ownedItems ? (
      <OwnedItemPanel panel={panel} list={panel.ownedItems} />
    ) : (
      <ItemTileGrid panel={panel} gifts={panel.giftsOf(tab)} onGive={onGive} />
    );
  return (
    <Pager
      pages={panel.pages}
      count={tabs.length}
      keyOf={(index) => tabs[index]!.code}
      renderPage={(index) => page(tabs[index]!)}
    />
  );
}

/** The icon of the current activity. */
function ActivityEntry() {
  const openLink = useOpenLink();
  const entries = useHolder(BannerEntryStore).entries.value;
  // The first entry for this place that has a link; an icon without one would have nothing to
  // open.
  const entry = entries?.find(({ kind, linkUrl }) => kind === BannerPlace.giftPanel && linkUrl);
  if (!entry) return null;
  const open = () => {
    const address = tryParseUri(entry.linkUrl);
    if (!address) return;
    // `set` replaces a `banner` parameter that is already there and keeps the others: with the id
    // 7, ?a=1 becomes ?a=1&banner=7.
    address.searchParams.set('banner', entry.id);
    openLink(address.href);
  };
  return (
    <Pressable onPress={open} label={texts.activity}>
      <RemoteImage src={entry.imageUrl} height={41} width={41} fit="contain" />
    </Pressable>
  );
}
