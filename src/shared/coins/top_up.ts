import { isTooFewCoins } from '#account/coins/too_few_coins.ts';
import { RouteName } from '#data/route_name.ts';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useHolderScope } from '#ui_kit/hooks/use_holder.tsx';
import { useInFront, useLayers } from '#ui_kit/layers/use_layers.ts';
import { Navigation } from '../navigation/navigation.ts';
import { texts } from '../texts.ts';

/** Lent by a place where people buy coins without leaving it, such as a room. Elsewhere a page opens. */
export abstract class TopUpOpener {
  /** `requiredAmount` is the price of the thing that the person needs coins for. */
  abstract readonly open: (requiredAmount?: number) => void;
}

interface TopUp {
  /** Opens the purchase of coins. */
  open(requiredAmount?: number): void;
  /**
   * Opens the purchase if a payment failed for lack of coins, unless the person does something else by now. Returns whether
   * it did.
   */
  openIfMissing(error: unknown, price: number): boolean;
  /** Like `openIfMissing`, but first shows the error's message and asks. */
  askIfMissing(error: unknown, price: number): boolean;
}

/** Lets the person buy coins. Gifts and clips open the purchase at once; locked items and rooms ask first. */
export function useTopUp(): TopUp {
  const holders = useHolderScope();
  const layers = useLayers();
  const inFront = useInFront();
  const open = (requiredAmount?: number) => {
    const opener = holders.find(TopUpOpener);
    if (opener) opener.open(requiredAmount);
    else void holders.get(Navigation).push(RouteName.topUp, { requiredAmount });
  };
  return {
    open,
    openIfMissing(error, price) {
      if (!isTooFewCoins(error) || !inFront()) return false;
      open(price);
      return true;
    },
    askIfMissing(error, price) {
      if (!isTooFewCoins(error) || !inFront()) return false;
      void confirm(layers, { message: error.message, accept: texts.topUp }).then((wanted) => {
        if (wanted) open(price);
      });
      return true;
    },
  };
}
