import { type WalletBalance, WalletStore } from '#account/coins/wallet_store.ts';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { useRouteListener } from '#ui_kit/layers/use_layers.ts';

/** The person's balance. A stale one is loaded again when the view is shown or uncovered. */
export function useBalance(): WalletBalance | null {
  const wallet = useHolder(WalletStore);
  const look = () => void wallet.refreshIfStale();
  useController(() => ({ start: look }));
  useRouteListener({ uncovered: look });
  return wallet.balance.value;
}
