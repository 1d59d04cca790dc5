import { type ComponentChildren, Fragment, type VNode } from 'preact';
import { memo } from 'preact/compat';
import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { type Components, type StateSnapshot, Virtuoso, type VirtuosoHandle } from 'react-virtuoso';
import { afterFrame } from '#core/after_frame.ts';
import { END_OF_LIST, isLoadedAnew } from '#core/paged_list.ts';
import { ValueHolder } from '#core/value_holder.ts';
import { EmptyStateView } from './empty_state_view.tsx';
import { ListEnds, type ListSource } from './list_ends.ts';
import { Pressable } from './pressable.tsx';
import { RefreshFrame } from './refresh_frame.tsx';
import './refresh_list.css';
import { Spinner } from './spinner.tsx';
import { texts } from './texts.ts';
import { useController } from './use_controller.ts';

interface RefreshListProps<T> {
  /** A `PagedList`, or just the items of a list that neither refreshes nor grows. */
  list: ListSource<T> | readonly T[];
  renderItem(item: T, index: number): ComponentChildren;
  /** What stays the same about an item when others come before it. */
  keyOf(item: T): string | number;
  /** Items side by side. */
  columns?: number;
  /** Between the items. */
  gap?: number;
  /** Left and right of the items. */
  margin?: number;
  /** Scrolls with the items, above them. */
  header?: ComponentChildren;
  /** Below the last item, in place of the words that there are no more. */
  footer?: ComponentChildren;
  /** Instead of items: while the first page is on its way, and when there are none. */
  loading?: ComponentChildren;
  empty?: ComponentChildren;
  /** Refreshes when the list is first shown; without this only a list that was never loaded does. */
  refreshFirst?: boolean;
  /** The items stay in place while the sign at the top shows. */
  clamping?: boolean;
  /** How far to pull for a refresh. */
  refreshDistance?: number;
  /** More is loaded when the end is this near. */
  loadDistance?: number;
}

interface LeftPosition {
  readonly place: StateSnapshot;
  readonly items: readonly unknown[];
}

/** Where each list was when its view left: it begins there when it is shown again, unless it was loaded anew. */
const positions = new WeakMap<object, LeftPosition>();

function placeToRestore(source: ListSource<unknown>): StateSnapshot | undefined {
  const { items, loaded } = source.state.peek();
  const left = loaded ? positions.get(source) : undefined;
  return left && !isLoadedAnew(left.items, items) ? left.place : undefined;
}

/**
 * A long list: only what can be seen is there. Pulled down it refreshes, near its end it loads more.
 * It fills the place that it is given and scrolls by itself.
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

/** What the parts of the list that scroll with it are made of. */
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
  const ends = useController(
    () => new ListEnds(source, { refreshDistance: props.refreshDistance ?? 100, refreshFirst }),
  );
  const [firstPlace] = useState(() => (refreshFirst ? undefined : placeToRestore(source)));
  const scroller = useRef<HTMLElement>(null);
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
  /** The list tells of its end and its height before they are quite so. */
  const lookAtEnd = () => {
    cancelLook.current?.();
    cancelLook.current = afterFrame(() => {
      if (!scroller.current) return;
      const { scrollHeight, scrollTop, clientHeight } = scroller.current;
      if (scrollHeight - scrollTop - clientHeight <= loadDistance) ends.nearEnd();
    });
  };

  const { keyOf, renderItem } = props;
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
        style={{ height: '100%', overscrollBehaviorY: 'contain', outline: undefined }} // the keyboard's focus shows
        data={rows}
        context={surroundings}
        components={parts}
        computeItemKey={(_, row) => keyOf(row.items[0] as T)}
        itemContent={(_, row) => <RowView row={row} look={look} />}
        increaseViewportBy={{ top: 300, bottom: 600 }}
        restoreStateFrom={firstPlace}
        itemSize={(row, side) => row[side]} // also while the page is shown smaller
        atBottomThreshold={loadDistance}
        atBottomStateChange={(near) => near && lookAtEnd()}
        totalListHeightChanged={lookAtEnd}
      />
    </RefreshFrame>
  );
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

/** Scrolling and loading more render the list's frame; the rows that are there stay as they are. */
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

// The list compares these by identity: made anew they would build the whole list anew.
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
  const phase = ends.loadingMore.value;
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
        <EmptyStateView message={texts.loadFailed} action={reload} />
      ) : loaded ? (
        (empty ?? <EmptyStateView message={texts.nothingHere} action={reload} />)
      ) : (
        (loading ?? <Spinner />)
      )}
    </div>
  );
}
