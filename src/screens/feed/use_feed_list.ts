import { useMemo } from 'preact/hooks';
import { BannerEntryStore } from '#account/banner_entry_store.ts';
import { RemovableListState } from '#account/removable_list_state.ts';
import type { FeedEntry } from '#data/feed_entry.ts';
import type { ListSource } from '#ui_kit/list_ends.ts';
import { useHolder } from '#ui_kit/use_holder.tsx';

/** The rooms of the feed. A refresh also reloads the banners above them. */
export function useFeedList(): ListSource<FeedEntry> {
  const rooms = useHolder(RemovableListState);
  const banners = useHolder(BannerEntryStore);
  return useMemo(
    () => ({
      state: rooms.state,
      refresh: () => {
        void banners.refresh().catch(() => {});
        return rooms.refresh();
      },
      loadMore: () => rooms.loadMore(),
    }),
    [rooms, banners],
  );
}
