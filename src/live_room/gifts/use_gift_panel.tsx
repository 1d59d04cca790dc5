/*
 * Opens the gift panel over a room and connects it to the room's gift sending. The hook collects
 * the holders while rendering and returns a plain function, which event handlers can call later.
 * That function refuses when the room has ended, and otherwise shows the sheet with a recipient
 * that forwards to RoomGifts. An invisible child of the sheet publishes the panel's height to the
 * room's model while the sheet is fully in.
 */
import { useRef } from 'preact/hooks';
import { CALL_CARD, NAME_CARD } from '#data/gifts/owned_item.ts';
import { ItemTextEntryDialog } from '#gifts/bag/item_text_entry_dialog.tsx';
import { GiftPanelController } from '#gifts/panel/gift_panel_controller.ts';
import { GiftPanelSheet } from '#gifts/panel/gift_panel_sheet.tsx';
import { toastIfClosed } from '#gifts/panel/toast_if_closed.ts';
import { texts as giftTexts } from '#gifts/texts.ts';
import { shade } from '#ui_kit/frame/theme.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { useCallCard } from '../call_offer/use_call_card.tsx';
import type { GiftOpener } from '../page/open_gifts.ts';
import { RoomPanelModel } from '../page/room_panel_model.ts';
import { useMeasuredHeight } from '../page/use_measured_height.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';
import { RoomGifts } from './room_gifts.ts';

const dim = shade(50);

/**
 * Opens the room's gift panel, with a gift chosen if one is given. `source` is for telemetry: one of
 * `giftSources`, or the room's default.
 */
export function useGiftPanel(): GiftOpener['open'] {
  const layers = useLayers();
  const panel = useHolder(GiftPanelController);
  const recipient = useHolder(RoomGifts);
  const { ended } = useHolder(RoomStateHolder);
  const openCallCard = useCallCard();
  return (preselectGiftId, source) => {
    // Peeked at the moment of the call, so the answer is current and the component that uses the
    // hook does not render again when the room ends.
    if (ended.peek()) return void layers.toast(texts.ended);
    void layers.showModalRoute(
      (sheet) => (
        <GiftPanelSheet
          panel={panel}
          recipient={{
            // The source is fixed when the panel opens, and goes with each gift sent from this
            // sheet. Owned items carry none.
            giveGift: (gift, count) => toastIfClosed(sheet, recipient.giveGift(gift, count, source)),
            giveOwnedItem: (item, count) => toastIfClosed(sheet, recipient.giveOwnedItem(item, count)),
          }}
          preselectGiftId={preselectGiftId}
          beforeSendOwned={(item) => {
            // The two cards need a further step: one starts a call offer, the other asks for a
            // text. For other kinds this returns false before anything is closed.
            if (item.kind !== NAME_CARD && item.kind !== CALL_CARD) return false;
            // The sheet goes first, so that the next step does not open on top of it. The dialog
            // belongs to the layers around the room's view, not to this sheet.
            sheet.close();
            if (item.kind === CALL_CARD) openCallCard();
            else
              void layers.dialog(() => <ItemTextEntryDialog item={item} panel={panel} />, {
                barrier: dim,
                label: giftTexts.useNameCard,
                outlasts: true,
              });
            return true;
          }}
        >
          <PanelHeight />
        </GiftPanelSheet>
      ),
      { label: texts.gifts },
    );
  };
}

/** Tells the views above the gift panel how high it is, from when it has come in until it begins to leave. */
function PanelHeight() {
  // This is the sheet's own layer, since the component is rendered inside it. Its entered flag
  // alone would not do, as the height must also be withdrawn once the layer has left the stack's
  // list.
  const layer = useLayer();
  const stays = layer.entered.value && layer.stack.layers.value.includes(layer);
  return stays ? <MeasuredPanel /> : null;
}

/**
 * A component of its own because a hook cannot be called conditionally: mounting it starts the
 * measuring, and unmounting it ends it. The element has no content and is there only to be
 * measured.
 */
function MeasuredPanel() {
  const panel = useRef<HTMLDivElement>(null);
  useMeasuredHeight(panel, useHolder(RoomPanelModel).giftPanel);
  return <div ref={panel} style={{ top: 0, bottom: 0 }} />;
}
