/*
 * Joins the room list and the banner store into one list source, whose state and paging come from
 * the rooms alone.
 */
import { useMemo } from 'preact/hooks';
import { BannerEntryStore } from '#account/lists/banner_entry_store.ts';
import { RemovableListState } from '#account/lists/removable_list_state.ts';
import type { FeedEntry } from '#data/rooms/feed_entry.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import type { ListSource } from '#ui_kit/lists/list_ends.ts';

/** The rooms of the feed. A refresh also reloads the banners above them. */
export function useFeedList(): ListSource<FeedEntry> {
  const rooms = useHolder(RemovableListState);
  const banners = useHolder(BannerEntryStore);
  return useMemo(
    () => ({
      state: rooms.state,
      refresh: (needed) => {
        // Not awaited, and its failure is swallowed: the caller's refresh result depends only on
        // the rooms, so broken banners neither delay nor fail it.
        void banners.refresh().catch(() => {});
        return rooms.refresh(needed);
      },
      refreshIfStale: () => {
        void banners.refreshIfStale();
        void rooms.refreshIfStale();
      },
      loadMore: () => rooms.loadMore(),
    }),
    [rooms, banners],
  );
}
