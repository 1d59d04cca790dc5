import { useEffect } from 'preact/hooks';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { RoomChatLine } from '#data/rooms/room_messages.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { LayerStack } from '#ui_kit/layers/layer_stack.ts';
import type { RoomStateHolder } from '../state/room_state_holder.ts';
import { texts } from '../texts.ts';

interface Speaking {
  /** The line that the person answers. */
  readonly to: RoomChatLine | null;
}

/** The state of the input bar of a room's chat. It stays closed while the host has switched the chat off. */
export class RoomChatInput {
  private readonly speakingHolder = new ValueHolder<Speaking | null>(null);
  readonly speaking: ReadonlySignal<Speaking | null> = this.speakingHolder;

  constructor(
    private readonly room: Pick<RoomStateHolder, 'entry'>,
    private readonly layers: Pick<LayerStack, 'toast'>,
  ) {}

  readonly speak = (to: RoomChatLine | null): void => {
    if (this.room.entry.peek()?.chatOff) this.layers.toast(texts.chatOff);
    else this.speakingHolder.value = { to };
  };

  readonly closeInput = (): void => {
    this.speakingHolder.value = null;
  };

  release(): void {
    this.speakingHolder.release();
  }
}

/** The input bar's state for the view that contains the bar. Closes the bar when the view leaves. */
export function useRoomChatInput() {
  const chatInput = useHolder(RoomChatInput);
  useEffect(() => chatInput.closeInput, [chatInput]);
  return { speaking: chatInput.speaking.value, speak: chatInput.speak, closeInput: chatInput.closeInput };
}
