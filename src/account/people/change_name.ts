import type { OwnedItem } from '#data/gifts/owned_item.ts';
import type { Gateway } from '#net/gateway.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import { submitUserRequest } from '../coins/owned_items.ts';
import type { WalletStore } from '../coins/wallet_store.ts';
import { checkShortText } from './check_short_text.ts';

export const MAX_NAME_LENGTH = 10;

interface NameCardServices {
  readonly gateway: Gateway;
  readonly account: Pick<AccountStateStore, 'accountRecord' | 'userId' | 'change' | 'refreshCurrentUser'>;
  readonly wallet: Pick<WalletStore, 'payOnce'>;
  /** Aborted when the view closes. */
  readonly signal: AbortSignal;
}

/**
 * Changes the name with one of the person's name cards. The same name never costs two cards: resolves to false if the
 * person already has it. Errors have a message for the person.
 */
export async function changeNameWithCard(
  { gateway, account, wallet, signal }: NameCardServices,
  card: OwnedItem,
  name: string,
): Promise<boolean> {
  const problem = checkShortText(name);
  if (problem !== null) throw new Error(problem);
  const text = name.trim();
  const used = await wallet.payOnce({
    key: `name ${text}`,
    shownPrice: 1, // card
    signal,
    async presentPrice() {
      await account.refreshCurrentUser();
      return account.accountRecord.peek()?.displayName === text ? 'paid' : 1;
    },
    pay: () => submitUserRequest(gateway, { item: card, count: 1, receiverId: account.userId ?? '', text }),
  });
  // Who has left the view may have changed the name again.
  if (signal.aborted) account.refreshCurrentUser().catch(() => {});
  else account.change({ displayName: text });
  return used;
}
