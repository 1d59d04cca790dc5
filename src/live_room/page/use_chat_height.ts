import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import type { ValueHolder } from '#core/value_holder.ts';
import { screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { chatHeight, RoomPanelModel } from './room_panel_model.ts';

/** The current height of the room's chat, in pixels. */
export function useChatHeight(): number {
  const { mode, space, card } = useHolder(RoomPanelModel);
  return chatHeight(mode.value, space.value, screenMetrics.value, card.value);
}

/** The height of the header's last row, which the links share. */
const LAST_ROW = 64;
/** The least space between the header and the scores, for the icon of the host's menu. */
const MENU = 52;
/** From the top of the scores down to the chat. */
const SCORES = 69;

/** Whether the chat is so high that the scores above it are beside the links at the right edge, not below them. */
export function useScoresBesideLinks(): boolean {
  const panel = useHolder(RoomPanelModel);
  const scoresTop = Math.max(MENU, panel.space.value - useChatHeight() - SCORES);
  return panel.links.value - LAST_ROW > scoresTop && !panel.busy;
}

/** Keeps the height of an element in a signal of the `RoomPanelModel`. */
export function useMeasuredHeight(element: RefObject<HTMLElement | null>, height: ValueHolder<number>): void {
  useLayoutEffect(() => {
    const sizes = new ResizeObserver(([entry]) => {
      height.value = entry!.contentRect.height;
    });
    sizes.observe(element.current as HTMLElement);
    return () => sizes.disconnect();
  }, [height]);
}
