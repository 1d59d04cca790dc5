import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { useBack } from './use_layers.ts';

/**
 * Makes a view that covers the rest of its layer behave like a dialog. While `close` is given, Back and Escape
 * run it, the elements beside the view are inert, and the focus stays inside.
 */
export function useOverlay(element: RefObject<HTMLElement | null>, close: (() => unknown) | undefined): void {
  const open = close !== undefined;
  useBack(close, { byEscape: true });
  useLayoutEffect(() => {
    const over = element.current;
    if (!open || !over) return;
    const before = document.activeElement as HTMLElement | null;
    const focusVisible = before?.matches(':focus-visible');
    const covered = [...(over.parentElement?.children ?? [])].filter(
      (one): one is HTMLElement => one instanceof HTMLElement && one !== over && !one.inert,
    );
    for (const one of covered) one.inert = true;
    if (!over.contains(before)) {
      over.tabIndex = -1;
      over.focus({ preventScroll: true, focusVisible: false });
      // Below a sheet it cannot take the focus yet: its layer remembers it for the time after the sheet.
      if (document.activeElement !== over) over.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
    }
    return () => {
      for (const one of covered) one.inert = false;
      const { activeElement } = document;
      const lost = activeElement === document.body || over.contains(activeElement);
      if (!lost) return;
      if (before?.isConnected && before !== document.body)
        before.focus({ preventScroll: true, focusVisible });
      else over.closest<HTMLElement>('.layer-surface')?.focus({ preventScroll: true, focusVisible: false });
    };
  }, [open]);
}
