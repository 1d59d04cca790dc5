import { isTooFewCoins } from '#account/too_few_coins.ts';
import { RouteName } from '#data/route_name.ts';
import { confirm } from './confirm_dialog.tsx';
import { useNavigation } from './layers/navigation.ts';
import { useLayers } from './layers/use_layers.ts';
import { texts } from './texts.ts';

/**
 * For the `failed` of `runAction` where something is paid for: too few coins is no failure to be told, but a
 * question that leads to where there are more. `coins` is what will be needed, if that is known.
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
