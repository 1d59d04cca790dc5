import { callEntryKey, callRunKey, itemIdKey, RouteName } from '#data/route_name.ts';
import { openCoinPurchaseSheet } from '#gifts/coins/coin_purchase_sheet.tsx';
import { useNavigation } from '#ui_kit/layers/navigation.ts';
import { useLayers } from '#ui_kit/layers/use_layers.ts';
import { failureText } from '#ui_kit/run_action.ts';
import { useEvents } from '#ui_kit/use_events.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';
import { CallRequestController } from './call_request_controller.ts';
import { texts } from './texts.ts';

/** What comes of asking the host for a call. For the whole room: the host may pick up whatever is shown by then. */
export function useHostCall(): void {
  const { answered, failed, shortfall } = useHolder(CallRequestController);
  const layers = useLayers();
  const navigation = useNavigation();
  useEvents(answered, ({ entry, run }) => {
    layers.toast(texts.answered);
    const call = { [itemIdKey]: entry.id, [callEntryKey]: entry, [callRunKey]: run.key };
    void navigation.push(RouteName.call, call);
  });
  useEvents(shortfall, (coins) => void openCoinPurchaseSheet(layers, coins));
  useEvents(failed, (error) => layers.toast(failureText(error)));
}
