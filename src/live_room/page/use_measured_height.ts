import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import type { ValueHolder } from '#core/value_holder.ts';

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
