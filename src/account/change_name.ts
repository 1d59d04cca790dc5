import type { OwnedItem } from '#data/owned_item.ts';
import { type Gateway, isRefusal } from '#net/gateway.ts';
import type { AccountStateStore } from './account_state_store.ts';
import { checkShortText } from './check_short_text.ts';
import { submitUserRequest } from './owned_items.ts';

/** After a change of name that failed: perhaps only the answer was lost, and the person has the name. */
export function findOutName(account: Pick<AccountStateStore, 'refreshCurrentUser'>, error: unknown): void {
  if (!isRefusal(error)) account.refreshCurrentUser().catch(() => {}); // it stays as it was
}

/** Uses one of the person's cards for another name. Fails with a text for them. */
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
    findOutName(account, error);
    throw error;
  }
  account.change({ displayName: text });
}
