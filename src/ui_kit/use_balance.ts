import { type WalletBalance, WalletStore } from '#account/wallet_store.ts';
import { useRouteListener } from './layers/use_layers.ts';
import { useController } from './use_controller.ts';
import { useHolder } from './use_holder.tsx';

/** The person's balance. A stale one is loaded again when the view is shown or uncovered. */
export function useBalance(): WalletBalance | null {
  const wallet = useHolder(WalletStore);
  const look = () => void wallet.refreshIfStale();
  useController(() => ({ start: look }));
  useRouteListener({ uncovered: look });
  return wallet.balance.value;
}
