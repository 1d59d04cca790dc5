import type { ComponentChildren } from 'preact';
import { useContext } from 'preact/hooks';
import { HolderScope } from '#core/holder_scope.ts';
import type { ChatId } from '#data/ids.ts';
import { openCoinPurchaseSheet } from '#gifts/coins/coin_purchase_sheet.tsx';
import { TopUpOpener } from '#shared/coins/top_up.ts';
import { LinkOpener } from '#shared/links/open_link.ts';
import { PersonOpener } from '#shared/people/use_people.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { HolderProvider, useHolder, useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { LayersContext, useLayers } from '#ui_kit/layers/use_layers.ts';
import { RoomChatInput } from '../chat/room_chat_input.ts';
import { useGiftPanel } from '../gifts/use_gift_panel.tsx';
import { RoomMessagesContext } from '../state/room_messages_context.ts';
import { RoomStateHolder } from '../state/room_state_holder.ts';
import { GiftOpener } from './open_gifts.ts';
import { useOpenRoomLink } from './use_open_room_link.tsx';
import { useUserCard } from './use_user_card.tsx';

interface RoomLayersProps {
  layers: LayerStack;
  children: ComponentChildren;
}

/** The layers of a room or a call. The views in them open links, people, gifts and coins over the room. */
export function RoomLayers({ layers, children }: RoomLayersProps) {
  const around = useHolderScope();
  const messages = useContext(RoomMessagesContext);
  // Private conversations open links and people as they do outside the room.
  const renderMessages = (peerId?: ChatId | null) => (
    <HolderProvider scope={around}>{messages(peerId)}</HolderProvider>
  );
  return (
    <LayersContext.Provider value={layers}>
      <RoomMessagesContext.Provider value={renderMessages}>
        <RoomOpeners>
          <LayerHost layers={layers}>{children}</LayerHost>
        </RoomOpeners>
      </RoomMessagesContext.Provider>
    </LayersContext.Provider>
  );
}

function RoomOpeners({ children }: { children: ComponentChildren }) {
  const around = useHolderScope();
  const layers = useLayers();
  const room = useHolder(RoomStateHolder);
  const chatInput = useController(() => new RoomChatInput(room, layers));
  const openLink = useOpenRoomLink();
  const openCard = useUserCard(chatInput);
  const openGifts = useGiftPanel();
  const holders = useController(() =>
    new HolderScope(around)
      .lend(RoomChatInput, chatInput)
      .lend(LinkOpener, { open: openLink })
      .lend(PersonOpener, { open: openCard })
      .lend(GiftOpener, { open: openGifts })
      .lend(TopUpOpener, { open: (amount) => void openCoinPurchaseSheet(layers, amount) }),
  );
  return <HolderProvider scope={holders}>{children}</HolderProvider>;
}
