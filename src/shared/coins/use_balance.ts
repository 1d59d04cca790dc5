/*
 * Passes the wallet's current balance to a component, and null when the wallet has none to give.
 */
import { type WalletBalance, WalletStore } from '#account/coins/wallet_store.ts';
import { useFresh } from '#ui_kit/hooks/use_fresh.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';

/** The person's balance, kept up to date. */
export function useBalance(): WalletBalance | null {
  const wallet = useHolder(WalletStore);
  useFresh(wallet);
  return wallet.balance.value;
}
