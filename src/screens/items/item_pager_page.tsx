/*
 * Shows items as full-screen pages that are swiped vertically, and loads more of the list as the
 * person nears its end. The pages are the list's items, preceded by the tapped item if the list
 * lacks it. The resting page index drives the rest: it decides which viewer is active, when the
 * next page of the list is requested, and which item the visit report turns to. All viewers share
 * one cache of opened items, so paging back doesn't need a new request.
 */
import { useEffect, useMemo } from 'preact/hooks';
import type { PagedList } from '#core/paged_list.ts';
import type { ItemOrigin, LabeledItem } from '#data/posts/labeled_item.ts';
import { Gateway } from '#net/gateway.ts';
import { Telemetry } from '#telemetry/telemetry.ts';
import { Visits } from '#telemetry/visits.ts';
import { LoadingView } from '#ui_kit/feedback/loading_view.tsx';
import { failureText } from '#ui_kit/feedback/run_action.ts';
import { PageFrame } from '#ui_kit/frame/page_frame.tsx';
import { useController } from '#ui_kit/hooks/use_controller.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { usePastEnd } from '#ui_kit/lists/use_past_end.ts';
import { PagePosition } from '#ui_kit/pager/page_position.ts';
import { Pager } from '#ui_kit/pager/pager.tsx';
import { OpenedItems } from './item_viewer.ts';
import { ItemViewerPage } from './item_viewer_page.tsx';
import { texts } from './texts.ts';

/**
 * All but the origin is optional: with only an item id the pager shows that single item.
 */
export interface ItemPagerPageProps {
  origin: ItemOrigin;
  /** The list of the page that opened this one, so that both share what is loaded. */
  list?: PagedList<LabeledItem>;
  firstItemId?: string;
  firstItem?: LabeledItem;
  /** Key of the visit report that the list has started. */
  visitKey?: string;
}

/** More items are loaded when only this many are left. */
const LOAD_AHEAD = 3;

/** Full-screen items, one below the other, starting with the tapped one. */
export function ItemPagerPage({ origin, list, firstItemId, firstItem, visitKey }: ItemPagerPageProps) {
  const gateway = useHolder(Gateway);
  const telemetry = useHolder(Telemetry);
  const visits = useController(() => new Visits(telemetry, visitKey));
  const opened = useMemo(() => new OpenedItems(gateway), [gateway]);
  const listed = list?.state.value;
  const known = listed?.items;
  // The result is -1 both without a list and when the item is not in it.
  const place = known?.findIndex(({ id }) => id === firstItemId) ?? -1;
  // An item found at place 4 starts the pager at page 4. With -1 it starts at 0, which is where an
  // unlisted item is put.
  const pages = useController(() => new PagePosition(Math.max(0, place)));
  // With x tapped and a list of a and b, the pages are x, a, b. If only the id of x is known, an
  // object with just that id holds its place.
  const all = useMemo(() => {
    // An item that is not in the list comes before it.
    const unlisted = place < 0 && firstItemId !== undefined ? [firstItem ?? { id: firstItemId }] : [];
    return pages.keep<Pick<LabeledItem, 'id'>>([...unlisted, ...(known ?? [])]);
  }, [known, place, firstItemId]);
  const index = pages.resting.value;
  const shownId = all[index]?.id;

  const pastEnd = usePastEnd(list);

  // A list that arrives unloaded gets its first page here. Peeking reads the state without
  // subscribing to it.
  useEffect(() => {
    if (list && !list.state.peek().loaded) void list.refresh();
  }, [list]);
  // With 10 items this first runs at index 7, when the shown item and two more are left. The
  // length is a dependency so that the check repeats after each load.
  useEffect(() => {
    if (list && index >= all.length - LOAD_AHEAD) void list.loadMore();
  }, [list, index, all.length]);
  // Depends on the id rather than the index, so a visit isn't reported again when the same item
  // moves to another index.
  useEffect(() => {
    if (shownId === undefined) return;
    const source = visitKey === undefined ? origin.name : undefined; // otherwise the list has reported it
    visits.turnTo(shownId, { contentKind: 'replay', contentId: shownId, source });
  }, [shownId]);

  // Reached only when no item was tapped and the list is missing or empty. Loading, failure and
  // emptiness are told apart by the list's state, and without a list there is nothing to retry.
  if (all.length === 0) {
    return (
      <PageFrame>
        <LoadingView
          loading={listed !== undefined && !listed.loaded && listed.error === undefined}
          message={(listed?.error !== undefined && failureText(listed.error)) || texts.noItems}
          onRetry={list && (() => list.refresh())}
        />
      </PageFrame>
    );
  }
  // Pages are keyed by item id, so that a page keeps its identity when the items before it change.
  return (
    <Pager
      pages={pages}
      count={all.length}
      axis="y"
      near={1}
      keepsVisited={false}
      keyOf={(at) => all[at]?.id ?? at}
      onPastEnd={pastEnd}
      renderPage={(at) => {
        // The index may have no item, and an item may be just an id. The check for an image
        // address tells a full item from such a placeholder, so the viewer gets undefined instead
        // of a partial item.
        const item = all[at];
        if (!item) return null;
        return (
          <ItemViewerPage
            origin={origin}
            itemId={item.id}
            item={'imageUrl' in item ? (item as LabeledItem) : undefined}
            items={opened}
            active={at === index}
            onPlaying={() => visits.played(item.id)}
          />
        );
      }}
    />
  );
}
