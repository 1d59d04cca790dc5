import { decodeJsonMap, readJsonList, requiredInt } from '#core/json.ts';
import { END_OF_LIST, type Page } from '#core/paged_list.ts';
import { textTable } from '#core/text_table.ts';
import { ask, type Gateway, type GatewayCall } from './gateway.ts';

/** The same for every list that arrives page by page. */
export const pageWire = textTable({ position: 'position', size: 'size', next: 'next', items: 'items' });

interface PageRequest<T> {
  readonly path: string;
  /** Where the page begins, 0 for the first. */
  readonly position: number;
  readonly size: number;
  /** An item that cannot be read is left out. */
  readItem(item: unknown): T;
  readonly params?: GatewayCall['params'];
  readonly signal?: AbortSignal;
  readonly forFirstPage?: boolean;
}

/** Fetches one page of a list, for a `PagedList`. */
export function requestPageWithSize<T>(
  gateway: Pick<Gateway, 'request'>,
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
    (data) => {
      const page = decodeJsonMap(data);
      const next = requiredInt(page, pageWire.next);
      return {
        next: next === position ? END_OF_LIST : next, // else the same page would be asked for without end
        items: readJsonList(page[pageWire.items], readItem),
      };
    },
  );
}
