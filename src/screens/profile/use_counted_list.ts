import { useMemo } from 'preact/hooks';
import { AccountStateStore } from '#account/account_state_store.ts';
import type { PagedList } from '#core/paged_list.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { ListSource } from '#ui_kit/lists/list_ends.ts';

/** A list of people whose total is in the account record. A refresh reloads both, so that they match. */
export function useCountedList<T>(list: PagedList<T>): ListSource<T> {
  const account = useHolder(AccountStateStore);
  return useMemo(() => {
    const recount = () => account.refreshCurrentUser().catch(() => {}); // a failure keeps the old number
    return {
      state: list.state,
      refresh() {
        void recount();
        return list.refresh();
      },
      refreshIfStale() {
        void account.refreshIfStale();
        void list.refreshIfStale();
      },
      loadMore: () => list.loadMore(),
    };
  }, [list, account]);
}
