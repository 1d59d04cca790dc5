import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import type { ValueHolder } from '#core/value_holder.ts';
import { OFFERS_HEIGHT, screenMetrics } from '#ui_kit/frame/screen_metrics.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { chatHeight, RoomPanelModel } from './room_panel_model.ts';

/** The current height of the room's chat, in pixels. */
export function useChatHeight(): number {
  const { mode, space, card } = useHolder(RoomPanelModel);
  return chatHeight(mode.value, space.value - OFFERS_HEIGHT, screenMetrics.value, card.value);
}

/** Keeps the height of an element in a signal of the `RoomPanelModel`. It is 0 when the element has gone. */
export function useMeasuredHeight(element: RefObject<HTMLElement | null>, height: ValueHolder<number>): void {
  useLayoutEffect(() => {
    const sizes = new ResizeObserver(([entry]) => {
      height.value = entry!.contentRect.height;
    });
    sizes.observe(element.current as HTMLElement);
    return () => {
      sizes.disconnect();
      height.value = 0;
    };
  }, [height]);
}
