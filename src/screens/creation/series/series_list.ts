import { type Page, PagedList } from '#core/paged_list.ts';
import { retryLoad } from '#core/retry_load.ts';
import { Scope } from '#core/scope.ts';
import { type ReadonlySignal, ValueHolder } from '#core/value_holder.ts';
import type { SeriesRequests } from './series_requests.ts';

const MAX_TRIES = 5;

/** A paged list of series. Each page also updates whether the person may create another one. */
export class SeriesList<T extends { readonly id: unknown }> {
  private readonly scope = new Scope();
  private readonly createAllowedHolder = this.scope.own(new ValueHolder(false));

  readonly createAllowed: ReadonlySignal<boolean> = this.createAllowedHolder;
  readonly list: PagedList<T>;

  constructor(
    requests: Pick<SeriesRequests, 'fetchCreateAllowed'>,
    loadPage: (position: number, signal: AbortSignal) => Promise<Page<T>>,
  ) {
    this.list = this.scope.own(
      new PagedList<T>({
        load: (position, signal) => {
          // Retried, because without this answer the person does not find the way to their own series.
          retryLoad((signal) => requests.fetchCreateAllowed(signal), { signal, tries: MAX_TRIES }).then(
            (allowed) => {
              this.createAllowedHolder.value = allowed;
            },
            () => {}, // keeps the last known answer
          );
          return loadPage(position, signal);
        },
        keyOf: ({ id }) => id,
      }),
    );
  }

  release(): void {
    this.scope.release();
  }
}
