/*
 * Wraps the views of a room so that their layers and their links belong to it. RoomLayers hands
 * out the layer stack, and RoomOpeners, beneath it, replaces the link opener and the way private
 * conversations are drawn. LayerHost comes innermost, so what it draws gets all of these.
 */
import type { ComponentChildren } from 'preact';
import { useContext } from 'preact/hooks';
import { HolderScope } from '#core/holder_scope.ts';
import { LayerHost } from '#ui_kit/layers/layer_host.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import { LayersContext } from '#ui_kit/layers/use_layers.ts';
import { LinkOpener } from '#ui_kit/open_link.ts';
import { useController } from '#ui_kit/use_controller.ts';
import { HolderProvider, useHolderScope } from '#ui_kit/use_holder.tsx';
import { RoomMessagesContext } from './room_messages_context.ts';
import { useOpenRoomLink } from './use_open_room_link.tsx';

interface RoomLayersProps {
  layers: LayerStack;
  children: ComponentChildren;
}

/** The layers of a room or a call. The views in them open links over the room instead of leaving it. */
export function RoomLayers({ layers, children }: RoomLayersProps) {
  return (
    <LayersContext.Provider value={layers}>
      <RoomOpeners>
        <LayerHost layers={layers}>{children}</LayerHost>
      </RoomOpeners>
    </LayersContext.Provider>
  );
}

function RoomOpeners({ children }: { children: ComponentChildren }) {
  // The scope and the messages are read here, above the providers returned below, so they are the
  // outer ones. renderMessages needs exactly that scope to give conversations back the outer link
  // opener.
  const around = useHolderScope();
  const messages = useContext(RoomMessagesContext);
  const openLink = useOpenRoomLink();
  // Built on the outer scope and replaces just the LinkOpener.
  const holders = useController(() => new HolderScope(around).lend(LinkOpener, { open: openLink }));
  // Private conversations open links as they do outside the room.
  const renderMessages = (peerId?: string | null) => (
    <HolderProvider scope={around}>{messages(peerId)}</HolderProvider>
  );
  return (
    <RoomMessagesContext.Provider value={renderMessages}>
      <HolderProvider scope={holders}>{children}</HolderProvider>
    </RoomMessagesContext.Provider>
  );
}
