/*
 * Turns a query into a path with parameters and gives it to a paged list, which then asks for one
 * page after another. Categories are requested one page at a time instead, and the caller passes
 * on the position.
 */
import { type Page, PagedList } from '#core/paged_list.ts';
import type { UserId } from '#data/ids.ts';
import {
  type CategoryEntry,
  type LabeledItem,
  readCategoryEntry,
  readLabeledItemFromJson,
} from '#data/posts/labeled_item.ts';
import type { Gateway, GatewayCall } from '#net/gateway.ts';
import { requestPageWithSize } from '#net/request_page.ts';
import { itemRequests as wire } from '../wire.ts';

const PAGE_SIZE = 20;
const FIRST_CATEGORIES = 100;
const MORE_CATEGORIES = 10;

/** Which items a list shows. */
export type ItemQuery =
  | { readonly of: 'all' | 'featured' }
  | { readonly of: 'category'; readonly categoryId: number }
  | { readonly of: 'user'; readonly userId: UserId };

/** Creates a list of items, loaded page by page. The caller releases it. */
export function labeledItemList(gateway: Gateway, query: ItemQuery): PagedList<LabeledItem> {
  // The query is resolved once; each load adds only the position and the signal that the list
  // hands it.
  const page = { ...requestOf(query), size: PAGE_SIZE, readItem: readLabeledItemFromJson };
  return new PagedList({
    load: (position, signal) => requestPageWithSize(gateway, { ...page, position, signal }),
    // An item that comes again on a later page is recognised by its id and not listed twice.
    keyOf: ({ id }) => id,
  });
}

/**
 * Only a category or a user needs a parameter; the other lists differ by path alone.
 */
function requestOf(query: ItemQuery): Pick<GatewayCall, 'path' | 'params'> {
  switch (query.of) {
    case 'all':
      return { path: wire.allPath };
    case 'featured':
      return { path: wire.featuredPath };
    case 'category':
      return { path: wire.categoryPath, params: { [wire.categoryId]: query.categoryId } };
    case 'user':
      return { path: wire.userPath, params: { [wire.userId]: query.userId } };
  }
}

/** Loads the first categories, or a few more from `position`. */
export function requestCategories(
  gateway: Gateway,
  { position = 0, signal }: { position?: number; signal?: AbortSignal } = {},
): Promise<Page<CategoryEntry>> {
  return requestPageWithSize(gateway, {
    path: wire.categoriesPath,
    position,
    size: position === 0 ? FIRST_CATEGORIES : MORE_CATEGORIES,
    readItem: readCategoryEntry,
    signal,
  });
}
