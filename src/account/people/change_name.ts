import type { OwnedItem } from '#data/gifts/owned_item.ts';
import { type Gateway, isRefusal } from '#net/gateway.ts';
import type { AccountStateStore } from '../account_state_store.ts';
import { submitUserRequest } from '../coins/owned_items.ts';
import { checkShortText } from './check_short_text.ts';

export const MAX_NAME_LENGTH = 10;

/**
 * Reloads the account after a failed change of name: perhaps only the answer was lost, and the new name is set.
 */
export function reloadUncertainName(
  account: Pick<AccountStateStore, 'refreshCurrentUser'>,
  error: unknown,
): void {
  if (!isRefusal(error)) account.refreshCurrentUser().catch(() => {}); // the last value stays
}

/** Changes the name with one of the person's name cards. Errors have a message for the person. */
export async function changeNameWithCard(
  gateway: Pick<Gateway, 'request'>,
  account: Pick<AccountStateStore, 'userId' | 'change' | 'refreshCurrentUser'>,
  card: OwnedItem,
  name: string,
): Promise<void> {
  const problem = checkShortText(name);
  if (problem !== null) throw new Error(problem);
  const text = name.trim();
  try {
    await submitUserRequest(gateway, { item: card, count: 1, receiverId: account.userId ?? '', text });
  } catch (error) {
    reloadUncertainName(account, error);
    throw error;
  }
  account.change({ displayName: text });
}
