import { useCallback } from 'preact/hooks';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';

/** Opens the gift panel of the room or the call around a view. */
export abstract class GiftOpener {
  /** With a gift, the panel opens with it selected. Reports name the source: one of `giftSources`. */
  abstract readonly open: (giftId?: number, source?: string) => void;
}

/** Returns `openGifts(giftId)` for a view; reports name `source`, or the usual one of the room or call. */
export function useOpenGifts(source?: string): (giftId?: number) => void {
  const holders = useHolderScope();
  return useCallback((giftId) => holders.get(GiftOpener).open(giftId, source), [holders, source]);
}
