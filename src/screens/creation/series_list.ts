import { type Page, PagedList } from '#core/paged_list.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { SeriesRequests } from './series_requests.ts';

/** Series page by page, and whether the person may begin another, which is asked anew with each page. */
export class SeriesList<T extends { readonly id: unknown }> {
  private readonly scope = new Scope();
  private readonly allowed = this.scope.own(new ValueHolder(false));

  readonly createAllowed: ReadonlySignal<boolean> = this.allowed;
  readonly list: PagedList<T>;

  constructor(
    requests: Pick<SeriesRequests, 'fetchCreateAllowed'>,
    loadPage: (position: number, signal: AbortSignal) => Promise<Page<T>>,
    onError: (error: unknown) => void,
  ) {
    this.list = this.scope.own(
      new PagedList<T>({
        load: (position, signal) => {
          requests.fetchCreateAllowed(signal).then(
            (allowed) => {
              this.allowed.value = allowed;
            },
            () => {}, // it stays as it was known last
          );
          return loadPage(position, signal);
        },
        keyOf: ({ id }) => id,
        onError,
      }),
    );
  }

  release(): void {
    this.scope.release();
  }
}
