import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { chatHeight, MessagePanelMode, RoomPanelModel } from './room_panel_model.ts';

/** The current height of the room's chat, in pixels. */
export function useChatHeight(): number {
  const { mode, space } = useHolder(RoomPanelModel);
  return chatHeight(mode.value, space.value, screenMetrics.value);
}

/** Whether the person has made the chat higher than the space below the pictures. */
export function useRaisedChat(): boolean {
  return useHolder(RoomPanelModel).mode.value.code > MessagePanelMode.belowPicture.code;
}
