import type { Page } from '#core/paged_list.ts';
import { type OwnedItem, readOwnedItem } from '#data/gifts/owned_item.ts';
import type { RoomId, UserId } from '#data/ids.ts';
import { askOnce, type Gateway } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { ownedItemRequests as wire } from '../wire.ts';

const FIRST_PAGE = 30;
const LATER_PAGES = 50;

export function requestOwnedItems(
  gateway: Gateway,
  position: number,
  signal: AbortSignal,
): Promise<Page<OwnedItem>> {
  const size = position === 0 ? FIRST_PAGE : LATER_PAGES;
  return requestPageWithSize(gateway, {
    path: wire.listPath,
    position,
    size,
    readItem: readOwnedItem,
    signal,
  });
}

interface OwnedItemUse {
  readonly item: Pick<OwnedItem, 'id'>;
  readonly count: number;
  /** The receiver: the person themselves for items that change something of their own. */
  readonly receiverId: UserId;
  /** The room in which it is given. */
  readonly roomId?: RoomId;
  /** The text that some items need, such as a new name. */
  readonly text?: string;
}

/** Gives away or uses some of the person's owned items. */
export function submitUserRequest(
  gateway: Gateway,
  { item, count, receiverId, roomId, text }: OwnedItemUse,
): Promise<void> {
  const params = {
    [wire.itemId]: item.id,
    [wire.count]: count,
    [wire.receiverId]: receiverId,
    [wire.roomId]: roomId ?? null,
    [wire.text]: text ?? null,
  };
  return askOnce(gateway, { kind: 'plain', path: wire.usePath, params });
}
