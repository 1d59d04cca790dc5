/*
 * Gives a conversation two ways to send its other person a gift: a panel with all gifts, and a
 * quick sheet for when access is refused. Gifts from the panel are reported through the events of
 * one ConversationGifts, which start the animations in the panel and, while access is refused, a
 * reconnect. The quick sheet reconnects by itself once it is answered. Its course is kept in a map
 * outside the hook, by peer, so a later call waits for it even if it comes from another use of the
 * hook.
 */
import { AccountStateStore } from '#account/account_state_store.ts';
import { ConversationGifts } from '#account/chat/conversation_gifts.ts';
import type { ConversationHolder } from '#account/chat/conversation_holder.ts';
import { WalletStore } from '#account/coins/wallet_store.ts';
import { CurrentUserStore } from '#account/current_user_store.ts';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { MaterialCatalogStore } from '#account/material_catalog_store.ts';
import { ProfileCache } from '#account/people/profile_cache.ts';
import { AppSessionNotifier } from '#account/session/app_session.ts';
import type { ChatId, UserId } from '#data/ids.ts';
import { GiftAnimationView } from '#gifts/animation/gift_animation_view.tsx';
import { GiftComboLanes } from '#gifts/animation/gift_combo_lanes.tsx';
import { GiftEffects } from '#gifts/animation/gift_effects.ts';
import { GiftPanelController } from '#gifts/panel/gift_panel_controller.ts';
import { GiftPanelSheet } from '#gifts/panel/gift_panel_sheet.tsx';
import { toastIfClosed } from '#gifts/panel/toast_if_closed.ts';
import { openQuickGiftSheet } from '#gifts/quick_gift/quick_gift_sheet.tsx';
import { giftSources } from '#gifts/wire.ts';
import { Gateway } from '#net/gateway.ts';
import { useRunAction } from '#ui_kit/feedback/run_action.ts';
import { shade } from '#ui_kit/frame/theme.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useEvents } from '#ui_kit/hooks/use_events.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useLayer, useLayers } from '#ui_kit/layers/use_layers.ts';
import { texts } from './texts.ts';

/** The running offer to each person. Resolves once its gift has arrived, also if the giver has left meanwhile. */
const offers = new Map<ChatId, Promise<void>>();

/** Opens the gift panels for the other person of a conversation. */
export function usePeerGifts(conversation: ConversationHolder) {
  const { peerId } = conversation;
  const wallet = useHolder(WalletStore);
  const gateway = useHolder(Gateway);
  const profiles = useHolder(ProfileCache);
  const account = useHolder(AccountStateStore);
  const services = { wallet, gateway, profiles, account };
  // The hook and the panel share this one object, so a gift sent in the panel reaches the
  // listeners of both.
  const gifts = useController(() => new ConversationGifts(peerId, services));
  const layers = useLayers();
  const run = useRunAction();
  // A rejected reconnect is swallowed here: the event listener does not wait for it, and an offer
  // should not fail because of it after the gift was given.
  const reconnect = () => conversation.accessCheck.reconnectConversation().catch(() => {});
  useEvents(gifts.events, () => {
    if (conversation.access.peek().availability === 'refused') void reconnect();
  });
  return {
    /** Opens the panel of all gifts, with one preselected if given. */
    openGiftPanel(preselectGiftId?: number): void {
      const options = { barrier: shade(50), label: texts.gifts };
      void layers.sheet(() => <PeerGiftPanel gifts={gifts} preselectGiftId={preselectGiftId} />, options);
    },
    /** Offers a gift that may open the conversation, unless an earlier one has opened it. */
    async openPeerGiftPanel(): Promise<void> {
      const findReceiver = async () => {
        // Without a running offer this passes at once. The access is read only afterwards, because
        // before that it could still say refused although the earlier gift is about to open the
        // conversation.
        await offers.get(peerId);
        return conversation.access.peek().availability === 'refused' ? gifts.findPeerUserId() : null;
      };
      const open = async (receiverId: UserId) => {
        const { message: reason, leastCoins } = conversation.access.peek();
        // There are three outcomes. Undefined ends the offer without a reconnect, a true result
        // shows the toast and reconnects, and any other result reconnects without the toast.
        const given = await openQuickGiftSheet(layers, { receiverId, reason, leastCoins });
        if (given === undefined) return;
        if (given) layers.toast(texts.giftSent);
        await reconnect(); // even without an answer the gift may have arrived
      };
      await run(findReceiver, (receiverId) => {
        // Null also stands for a conversation that is no longer refused, so no sheet opens then.
        if (receiverId === null) return;
        // The entry goes away when the offer ends, whether it succeeded or failed; otherwise later
        // calls would keep waiting on an old result. This runs after the line below even if the
        // offer ends quickly, since promise callbacks wait for the current code to finish.
        const offer = open(receiverId).finally(() => offers.delete(peerId));
        offers.set(peerId, offer);
      });
    },
  };
}

interface PeerGiftPanelProps {
  gifts: ConversationGifts;
  preselectGiftId: number | undefined;
}

function PeerGiftPanel({ gifts, preselectGiftId }: PeerGiftPanelProps) {
  const catalogue = useHolder(MaterialCatalogStore);
  const currentUser = useHolder(CurrentUserStore);
  const banners = useHolder(BannerEntryStore);
  const { userId } = useHolder(AppSessionNotifier);
  const panel = useController(() => new GiftPanelController({ catalogue, currentUser, banners }));
  // The effects belong to the panel and are drawn inside its sheet, above whatever the
  // conversation shows.
  const effects = useController(() => new GiftEffects(catalogue, userId));
  const layer = useLayer();
  useEvents(gifts.events, (sent) => void effects.showGift(sent));
  return (
    <GiftPanelSheet
      panel={panel}
      recipient={{
        // Only gifts from the catalogue carry the chat panel as their source; owned items go
        // through a separate request without one.
        giveGift: (gift, count) =>
          toastIfClosed(layer, gifts.sendItemToPeer(gift, count, giftSources.chatPanel)),
        giveOwnedItem: (item, count) => toastIfClosed(layer, gifts.submitPeerRequest(item, count)),
      }}
      preselectGiftId={preselectGiftId}
    >
      <GiftAnimationView queue={effects.queue} />
      <GiftComboLanes combos={effects.combos} />
    </GiftPanelSheet>
  );
}
