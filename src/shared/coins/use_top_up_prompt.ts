import { isTooFewCoins } from '#account/coins/too_few_coins.ts';
import { RouteName } from '#data/route_name.ts';
import { confirm } from '#ui_kit/feedback/confirm_dialog.tsx';
import { useNavigation } from '#ui_kit/layers/navigation.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { texts } from '#ui_kit/texts.ts';

/**
 * Returns a handler for the `failed` option of `runAction` where something is paid for. When coins are missing it
 * offers to buy some in place of the error. `coins` is the price, if it is known.
 */
export function useTopUpPrompt(): (error: unknown, coins?: number) => boolean {
  const layers = useLayers();
  const navigation = useNavigation();
  return (error, coins) => {
    if (!isTooFewCoins(error)) return false;
    void confirm(layers, { message: error.message, accept: texts.topUp }).then((wanted) => {
      if (wanted) void navigation.push(RouteName.topUp, { requiredAmount: coins });
    });
    return true;
  };
}
