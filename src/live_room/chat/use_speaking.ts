import { useState } from 'preact/hooks';
import type { RoomChatLine } from '#data/room_messages.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { RoomStateHolder } from '../room_state_holder.ts';
import { texts } from '../texts.ts';

/**
 * Whether the chat input is open, and whom it replies to. It cannot open while the host has switched the chat
 * off.
 */
export function useSpeaking() {
  const { entry } = useHolder(RoomStateHolder);
  const layers = useLayers();
  const [speaking, setSpeaking] = useState<{ to: RoomChatLine | null } | null>(null);
  const speak = (to: RoomChatLine | null) => {
    if (entry.peek()?.chatOff) layers.toast(texts.chatOff);
    else setSpeaking({ to });
  };
  return { speaking, speak, closeInput: () => setSpeaking(null) };
}
