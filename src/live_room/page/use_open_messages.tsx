import { useContext } from 'preact/hooks';
import type { ChatId } from '#data/ids.ts';
import { shade } from '#ui_kit/frame/theme.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { RoomMessagesContext } from '../state/room_messages_context.ts';
import { texts } from '../texts.ts';
import './room_sheet.css';

/** Opens the private conversations over the room, or the one with a peer. */
export function useOpenMessages(): (peerId?: ChatId | null) => void {
  const layers = useLayers();
  const messages = useContext(RoomMessagesContext);
  return (peerId) =>
    void layers.sheet(() => <div class="room-sheet">{messages(peerId)}</div>, {
      barrier: shade(20),
      label: texts.messages,
      outlasts: true,
    });
}
