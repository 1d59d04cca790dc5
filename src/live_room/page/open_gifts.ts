import { useCallback } from 'preact/hooks';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';

/** Opens the gift panel of the room or the call around a view. */
export abstract class GiftOpener {
  /**
   * Opens the panel, with a gift selected if its id is given. `source` is for telemetry: one of
   * `giftSources`.
   */
  abstract readonly open: (giftId?: number, source?: string) => void;
}

/**
 * Returns a function that opens the gift panel. `source` is for telemetry; it defaults to the room's or the
 * call's own.
 */
export function useOpenGifts(source?: string): (giftId?: number) => void {
  const holders = useHolderScope();
  return useCallback((giftId) => holders.get(GiftOpener).open(giftId, source), [holders, source]);
}
