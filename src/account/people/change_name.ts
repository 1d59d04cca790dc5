import type { OwnedItem } from '#data/gifts/owned_item.ts';
import type { Gateway } from '#net/gateway.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import { submitUserRequest } from '../coins/owned_items.ts';
import type { WalletStore } from '../coins/wallet_store.ts';
import { checkShortText } from './check_short_text.ts';

export const MAX_NAME_LENGTH = 10;

interface NameCardServices {
  readonly gateway: Pick<Gateway, 'request'>;
  readonly account: Pick<AccountStateStore, 'accountRecord' | 'userId' | 'change' | 'refreshCurrentUser'>;
  readonly wallet: Pick<WalletStore, 'payOnce'>;
}

/**
 * Changes the name with one of the person's name cards. After a lost answer it checks whether the name has changed, so
 * that the same name never costs two cards. Errors have a message for the person.
 */
export async function changeNameWithCard(
  { gateway, account, wallet }: NameCardServices,
  card: OwnedItem,
  name: string,
): Promise<void> {
  const problem = checkShortText(name);
  if (problem !== null) throw new Error(problem);
  const text = name.trim();
  await wallet.payOnce({
    key: `name ${text}`,
    pay: () => submitUserRequest(gateway, { item: card, count: 1, receiverId: account.userId ?? '', text }),
    async isOpen() {
      await account.refreshCurrentUser();
      return account.accountRecord.peek()?.displayName === text;
    },
  });
  account.change({ displayName: text });
}
