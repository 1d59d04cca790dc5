import { effect } from '@preact/signals-core';
import { type ComponentChildren, Fragment, type VNode } from 'preact';
import { memo } from 'preact/compat';
import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { type Components, type StateSnapshot, Virtuoso, type VirtuosoHandle } from 'react-virtuoso';
import { afterFrame } from '#core/after_frame.ts';
import { END_OF_LIST, wasRefreshed } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { Pressable } from '../controls/pressable.tsx';
import { EmptyStateView } from '../feedback/empty_state_view.tsx';
import { failureText } from '../feedback/run_action.ts';
import { useInSight } from '../frame/in_sight.tsx';
import type { ListEnds, ListSource } from './list_ends.ts';
import { RefreshFrame } from './refresh_frame.tsx';
import './refresh_list.css';
import { Spinner } from '../feedback/spinner.tsx';
import { texts } from '../texts.ts';
import { useListEnds } from './use_list_ends.ts';

interface RefreshListProps<T> {
  /** A `PagedList`, or an array for a fixed list. */
  list: ListSource<T> | readonly T[];
  renderItem(item: T, index: number): ComponentChildren;
  /** A stable key of an item, independent of its position. */
  keyOf(item: T): string | number;
  /** The number of items in a row. */
  columns?: number;
  /** The space between items. */
  gap?: number;
  /** The space to the left and right of the items. */
  margin?: number;
  /** Shown above the items, and scrolls with them. */
  header?: ComponentChildren;
  /** Replaces the text below the last item that says that there are no more. */
  footer?: ComponentChildren;
  /** Shown while the first page loads, and when the list is empty. */
  loading?: ComponentChildren;
  empty?: ComponentChildren;
  /** Refreshes the list when it is first shown. By default only a list that was never loaded is. */
  refreshFirst?: boolean;
  /** The items do not move down for the refresh indicator. */
  clamping?: boolean;
  /** How far the list must be pulled to refresh, in pixels. */
  refreshDistance?: number;
  /** The distance to the end at which more is loaded, in pixels. */
  loadDistance?: number;
}

interface LeftPosition {
  readonly place: StateSnapshot;
  readonly items: readonly unknown[];
}

/** The scroll positions of lists whose view has left. Restored when a list is shown again, unless it was reloaded. */
const positions = new WeakMap<object, LeftPosition>();

function placeToRestore(source: ListSource<unknown>): StateSnapshot | undefined {
  const { items, loaded } = source.state.peek();
  const left = loaded ? positions.get(source) : undefined;
  return left && !wasRefreshed(left.items, items) ? left.place : undefined;
}

/**
 * A long scrolling list that fills its area and renders only the visible rows. Pulling it down refreshes it, and
 * more items load near its end.
 */
export function RefreshList<T>({ list, ...props }: RefreshListProps<T>) {
  if (isSource(list)) return <List key={list} {...props} source={list} items={list.state.value.items} />;
  return <List key="items" {...props} source={unchanging} items={list} />;
}

const isSource = <T,>(list: ListSource<T> | readonly T[]): list is ListSource<T> => !Array.isArray(list);

const unchanging: ListSource<never> = {
  state: new ValueHolder({ items: [], next: END_OF_LIST, loaded: true }),
};

type ListProps<T> = Omit<RefreshListProps<T>, 'list'> & { source: ListSource<T>; items: readonly T[] };

/** The context of the list's header, footer and placeholder. */
interface Surroundings {
  ends: ListEnds<unknown>;
  source: ListSource<unknown>;
  header: ComponentChildren;
  footer: ComponentChildren;
  loading: ComponentChildren;
  empty: ComponentChildren;
}

function List<T>({ source, items, columns = 1, gap = 0, margin = 0, ...props }: ListProps<T>) {
  const refreshFirst = props.refreshFirst ?? !source.state.peek().loaded;
  const scroller = useRef<HTMLElement>(null);
  const needed = () => {
    const element = scroller.current;
    // The first rows cannot have moved. Asking for the scroll position would delay them by a layout.
    if (!element || source.state.peek().items.length === 0 || element.scrollTop <= 0) return 1;
    const last = rowsInList(element).findLast(({ top }) => top < element.clientHeight);
    return ((last?.index ?? 0) + 1) * columns;
  };
  const ends = useListEnds(source, { refreshDistance: props.refreshDistance ?? 100, refreshFirst, needed });
  const [firstPlace] = useState(() => (refreshFirst ? undefined : placeToRestore(source)));
  const list = useRef<VirtuosoHandle>(null);
  const cancelLook = useRef<() => void>(undefined);
  const rows = useMemo(() => inRows(items, columns), [items, columns]);

  useLayoutEffect(
    () => () => {
      cancelLook.current?.();
      list.current?.getState((place) => positions.set(source, { place, items: source.state.peek().items }));
    },
    [],
  );
  const loadDistance = props.loadDistance ?? 100;
  /** Waits for the next frame, because the list reports its end and its height before it has drawn its rows. */
  const lookAtEnd = () => {
    cancelLook.current?.();
    cancelLook.current = afterFrame(() => {
      const { loaded, items } = source.state.peek();
      if (!scroller.current || !loaded) return;
      // The list first draws a single row to measure it, and looks short until then.
      const last = Math.ceil(items.length / columns) - 1;
      if (last >= 0 && !scroller.current.querySelector(`[data-index="${last}"]`)) return;
      const { scrollHeight, scrollTop, clientHeight } = scroller.current;
      if (scrollHeight - scrollTop - clientHeight <= loadDistance) ends.nearEnd();
    });
  };
  const inSight = useInSight();
  // Without this, new items that leave the height as it was would end the loading.
  useLayoutEffect(() => effect(() => (inSight.value ? lookAtEnd() : undefined)), [items, inSight]);

  const { keyOf, renderItem } = props;
  const firstItemIndex = useKeptPlace(scroller.current, { items, columns, keyOf });
  useMovedRows(scroller.current, { items, columns, keyOf });
  const look = useMemo(
    () => ({ columns, gap, margin, keyOf, renderItem }),
    [columns, gap, margin, keyOf, renderItem],
  );
  const surroundings: Surroundings = {
    ends: ends as ListEnds<unknown>,
    source,
    header: props.header,
    footer: props.footer,
    loading: props.loading,
    empty: props.empty,
  };
  return (
    <RefreshFrame ends={ends as ListEnds<unknown>} clamping={props.clamping}>
      <Virtuoso<RowOfItems<T>, Surroundings>
        ref={list}
        scrollerRef={(element) => {
          scroller.current = element as HTMLElement | null;
        }}
        style={{
          height: '100%',
          overflowX: 'hidden', // otherwise the browser takes swipes to the side, and views around cannot follow them
          overscrollBehaviorY: 'contain',
          outline: undefined, // keeps the focus ring
        }}
        data={rows}
        firstItemIndex={firstItemIndex}
        context={surroundings}
        components={parts}
        computeItemKey={(_, row) => keyOf(row.items[0] as T)}
        itemContent={(_, row) => <RowView row={row} look={look} />}
        increaseViewportBy={{ top: 300, bottom: 600 }}
        restoreStateFrom={firstPlace}
        itemSize={(row, side) => row[side]} // unaffected by transforms of the page
        atBottomThreshold={loadDistance}
        atBottomStateChange={(near) => near && lookAtEnd()}
        totalListHeightChanged={lookAtEnd}
        endReached={lookAtEnd}
      />
    </RefreshFrame>
  );
}

interface PlaceOptions<T> extends Pick<RefreshListProps<T>, 'keyOf'> {
  readonly items: readonly T[];
  readonly columns: number;
}

/** More rows than will ever be added above. */
const FIRST_ROW = 1_000_000;

/**
 * Keeps the rows that the person reads in their place when the items above them change. Returns the number of the first
 * row, which tells the list how many rows have come or gone above them.
 */
function useKeptPlace<T>(scroller: HTMLElement | null, { items, columns, keyOf }: PlaceOptions<T>): number {
  const first = useRef(FIRST_ROW);
  const last = useRef(items);
  const before = last.current;
  last.current = items;
  let kept: HTMLElement | undefined;
  // More items at the end move nothing.
  if (scroller && before.some((item, at) => item !== items[at]) && scroller.scrollTop > 0) {
    const places = new Map(items.map((item, at) => [keyOf(item), Math.floor(at / columns)]));
    for (const { row, index, bottom } of rowsInList(scroller)) {
      const item = before[index * columns];
      const place = item && places.get(keyOf(item));
      // A row that has risen to the top does not take the person with it.
      if (bottom <= 0 || !place) continue;
      first.current += index - place;
      kept = row;
      break;
    }
  }
  useLayoutEffect(() => {
    const row = kept;
    if (!scroller || !row) return;
    const offset = () => row.getBoundingClientRect().top + scroller.scrollTop;
    requestAnimationFrame(() => {
      const before = offset();
      // In this frame the list draws the new rows, which may be higher than it expects. The observer is called before
      // they are painted.
      const drawn = new ResizeObserver(() => {
        drawn.disconnect();
        const higher = offset() - before;
        if (!row.isConnected || higher === 0) return;
        const content = scroller.firstElementChild as HTMLElement;
        content.style.transform = `translateY(${-higher}px)`;
        // The list knows their height only in the next frame. Before that it would scroll to other rows.
        requestAnimationFrame(() => {
          content.style.transform = '';
          scroller.scrollTop += higher;
        });
      });
      drawn.observe(scroller);
    });
  }, [items]);
  return first.current;
}

/**
 * At the top of the list, a refresh may move rows. For a moment these ignore taps, which are meant for the rows that were
 * there before. Other changes, such as a removal by the person, let them take taps at once.
 */
function useMovedRows<T>(scroller: HTMLElement | null, { items, columns, keyOf }: PlaceOptions<T>): void {
  const last = useRef(items);
  useLayoutEffect(() => {
    const before = last.current;
    last.current = items;
    if (!scroller || before.length === 0 || scroller.scrollTop > 0 || !wasRefreshed(before, items)) return;
    const hasMoved = (row: HTMLElement) => {
      const at = Number(row.dataset['index']) * columns;
      const [old, item] = [before[at], items[at]];
      return old !== undefined && item !== undefined && keyOf(old) !== keyOf(item);
    };
    // The frame comes late if the window is hidden.
    requestAnimationFrame(() => {
      for (const row of scroller.querySelectorAll<HTMLElement>('[data-index]')) {
        if (hasMoved(row)) row.dataset['since'] = String(performance.now());
      }
    });
  }, [items]);
}

/** The rendered rows, with their distance from the top of the list's area. */
function rowsInList(scroller: HTMLElement) {
  const { top: start } = scroller.getBoundingClientRect();
  return [...scroller.querySelectorAll<HTMLElement>('[data-index]')].map((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return { row, index: Number(row.dataset['index']), top: top - start, bottom: bottom - start };
  });
}

interface RowOfItems<T> {
  readonly first: number;
  readonly items: readonly T[];
}

function inRows<T>(items: readonly T[], columns: number): RowOfItems<T>[] {
  const rows: RowOfItems<T>[] = [];
  for (let first = 0; first < items.length; first += columns) {
    rows.push({ first, items: items.slice(first, first + columns) });
  }
  return rows;
}

interface RowLook<T> extends Pick<RefreshListProps<T>, 'keyOf' | 'renderItem'> {
  readonly columns: number;
  readonly gap: number;
  readonly margin: number;
}

interface RowViewProps<T> {
  row: RowOfItems<T>;
  look: RowLook<T>;
}

const sameRow = <T,>(a: RowViewProps<T>, b: RowViewProps<T>) =>
  a.look === b.look &&
  a.row.first === b.row.first &&
  a.row.items.length === b.row.items.length &&
  a.row.items.every((item, at) => item === b.row.items[at]);

/** Memoised: scrolling and loading more do not render the existing rows again. */
const RowView = memo(function RowView<T>({ row, look }: RowViewProps<T>) {
  const { columns, gap, margin } = look;
  return (
    <div
      style={{
        display: 'grid',
        gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
        gap,
        padding: `0 ${margin}px ${gap}px`,
      }}
    >
      {row.items.map((item, at) => (
        <Fragment key={look.keyOf(item)}>{look.renderItem(item, row.first + at)}</Fragment>
      ))}
    </div>
  );
}, sameRow) as <T>(props: RowViewProps<T>) => VNode;

// The list compares these by identity. New ones would mount the whole list again.
const parts: Pick<Components<unknown, Surroundings>, 'Header' | 'Footer' | 'EmptyPlaceholder'> = {
  Header: ({ context }) => <>{context.header}</>,
  Footer: ({ context }) => (
    <>
      <End {...context} />
      <div class="list-foot" />
    </>
  ),
  EmptyPlaceholder: ({ context }) => <Instead {...context} />,
};

function End({ ends, source, footer }: Surroundings) {
  const { items, next } = source.state.value;
  const phase = ends.morePhase.value;
  if (!source.loadMore || items.length === 0) return null;
  if (phase === 'failure') {
    return (
      <Pressable class="list-notice" onPress={() => void ends.loadMore()}>
        {texts.moreFailed}
      </Pressable>
    );
  }
  return (
    <div class="list-notice">
      {next === END_OF_LIST
        ? (footer ?? texts.noMore)
        : phase === 'loading' && <Spinner size={20} stroke={2} />}
    </div>
  );
}

function Instead({ ends, source, loading, empty }: Surroundings) {
  const { loaded, error } = source.state.value;
  const reload = source.refresh && (() => ends.load());
  return (
    <div class={loaded || error !== undefined ? 'list-instead' : 'list-instead waiting'}>
      {error !== undefined ? (
        // With a label of its own the view leaves the network's return to the list, if that keeps itself fresh.
        <EmptyStateView
          message={failureText(error) || texts.loadFailed}
          buttonLabel={source.refreshIfStale && texts.reload}
          action={reload}
        />
      ) : loaded ? (
        (empty ?? <EmptyStateView message={texts.nothingHere} action={reload} />)
      ) : (
        (loading ?? <Spinner />)
      )}
    </div>
  );
}
