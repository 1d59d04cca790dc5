import type { OwnedItem } from '#data/owned_item.ts';
import type { Gateway } from '#net/gateway.ts';
import type { AccountStateStore } from './account_state_store.ts';
import { checkShortText } from './check_short_text.ts';
import { submitUserRequest } from './owned_items.ts';

/** Uses one of the person's cards for another name. Fails with a text for them. */
export async function changeNameWithCard(
  gateway: Pick<Gateway, 'request'>,
  account: Pick<AccountStateStore, 'userId' | 'change'>,
  card: OwnedItem,
  name: string,
): Promise<void> {
  const problem = checkShortText(name);
  if (problem !== null) throw new Error(problem);
  const text = name.trim();
  await submitUserRequest(gateway, { item: card, count: 1, receiverId: account.userId ?? '', text });
  account.change({ displayName: text });
}
