import { decodeJsonMap, readJsonList, requiredInt } from '#core/json.ts';
import { nextPosition, type Page } from '#core/paged_list.ts';
import { textTable } from '#core/text_table.ts';
import { ask, type Gateway, type GatewayCall } from './gateway.ts';

/** The keys that all paged lists share. */
export const pageWire = textTable({ position: 'position', size: 'size', next: 'next', items: 'items' });

interface PageRequest<T> {
  readonly path: string;
  /** Where the page begins; 0 for the first. */
  readonly position: number;
  readonly size: number;
  /** Reads one item. Items that cannot be read are left out. */
  readItem(item: unknown): T;
  readonly params?: GatewayCall['params'];
  readonly signal?: AbortSignal;
  readonly forFirstPage?: boolean;
}

/** Requests one page of a list, for a `PagedList`. */
export function requestPageWithSize<T>(
  gateway: Gateway,
  { path, position, size, readItem, params, signal, forFirstPage }: PageRequest<T>,
): Promise<Page<T>> {
  return ask(
    gateway,
    {
      path,
      params: { [pageWire.position]: position, [pageWire.size]: size, ...params },
      signal,
      forFirstPage,
    },
    (data) => readPage(data, position, readItem),
  );
}

/** Reads the page of a list that begins at `position`. */
export function readPage<T>(data: unknown, position: number, readItem: (item: unknown) => T): Page<T> {
  const page = decodeJsonMap(data);
  return {
    next: nextPosition(position, requiredInt(page, pageWire.next)),
    items: readJsonList(page[pageWire.items], readItem),
  };
}
