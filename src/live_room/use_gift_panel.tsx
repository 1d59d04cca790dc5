/*
 * Builds the function that shows the gift panel as a sheet over the room. The panel's controller
 * and the receiving side are looked up while the view renders and handed to each sheet opened
 * later.
 */
import { openCoinPurchaseSheet } from '#gifts/coins/coin_purchase_sheet.tsx';
import { GiftPanelController } from '#gifts/gift_panel_controller.ts';
import { GiftPanelSheet } from '#gifts/gift_panel_sheet.tsx';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useOpenLink } from '#ui_kit/open_link.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomGifts } from './room_gifts.ts';
import { texts } from './texts.ts';

/** Opens the room's gift panel, with a gift already chosen where one is named. */
export function useGiftPanel(): (preselectGiftId?: number) => void {
  // Hooks may run only during rendering, so everything the later call needs is fetched here and
  // kept by the closure.
  const layers = useLayers();
  const panel = useHolder(GiftPanelController);
  const recipient = useHolder(RoomGifts);
  const openLink = useOpenLink();
  // Without an id the panel gets undefined and no gift is named.
  return (preselectGiftId) =>
    void layers.sheet(
      () => (
        <GiftPanelSheet
          panel={panel}
          recipient={recipient}
          preselectGiftId={preselectGiftId}
          onInsufficientBalance={(amount) => void openCoinPurchaseSheet(layers, amount)}
          onOpenLink={openLink}
        />
      ),
      { barrier: 'transparent', label: texts.gifts },
    );
}
