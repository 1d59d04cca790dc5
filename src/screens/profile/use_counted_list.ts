import { useMemo } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import type { PagedList } from '#core/paged_list.ts';
import type { ListSource } from '#ui_kit/list_ends.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';

/** A list of people whose number the account tells: a refresh asks for both, so that they fit together. */
export function useCountedList<T>(list: PagedList<T>): Required<ListSource<T>> {
  const account = useHolder(AccountStateStore);
  return useMemo(
    () => ({
      state: list.state,
      refresh() {
        account.refreshCurrentUser().catch(() => {}); // the number stays as it was
        return list.refresh();
      },
      loadMore: () => list.loadMore(),
    }),
    [list, account],
  );
}
