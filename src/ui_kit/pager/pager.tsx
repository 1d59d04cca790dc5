import { computed } from '@preact/signals-core';
import type { ComponentChildren, VNode } from 'preact';
import { memo } from 'preact/compat';
import { useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks';
import { useDrag } from '../controls/follow_drag.ts';
import { InSight } from '../frame/in_sight.tsx';
import type { PagePosition } from './page_position.ts';
import './pager.css';
import { PagerScroll, type Shortcut } from './pager_scroll.ts';

interface PagerProps {
  pages: PagePosition;
  count: number;
  renderPage(index: number): ComponentChildren;
  keyOf?(index: number): string | number;
  axis?: 'x' | 'y';
  /**
   * How many pages are rendered ahead on each side. With 0 a page is rendered when it first becomes visible.
   */
  near?: number;
  /** Keeps pages that were shown before. */
  keepsVisited?: boolean;
  /** The share of the width that a page of a horizontal pager takes. With less than 1 its neighbours show. */
  share?: number;
  /** Only `pages.goTo` turns the pages, not a finger, mouse or wheel. */
  locked?: boolean;
  /** Called when the person pulls the last page further. */
  onPastEnd?: () => void;
}

/** How far the last page must be pulled for `onPastEnd`. */
const PULLED_PX = 40;

/** Pages side by side or one below the other, turned by a finger, a mouse or `pages.goTo`. */
export function Pager({ pages, count, axis = 'x', near = 0, share = 1, ...props }: PagerProps) {
  const element = useRef<HTMLDivElement>(null);
  const scroll = useRef<PagerScroll>(undefined);
  const [shortcut, takeShortcut] = useState<Shortcut>();
  const visited = useRef(new Set<string | number>()).current;
  // Not `useComputed`, which would keep following the first `pages`.
  const ends = useMemo(() => {
    const { between } = pages;
    return {
      first: computed(() => Math.floor(between.value + 0.01)),
      last: computed(() => Math.ceil(between.value - 0.01)),
    };
  }, [pages]);
  const [first, last] = [ends.first.value, ends.last.value];
  const index = pages.index.value;

  const { keepsVisited = true, locked, onPastEnd } = props;
  // Listens before the `PagerScroll` does, which would otherwise take the mouse's drag.
  useDrag(
    element,
    onPastEnd && {
      axis,
      backwards: true,
      canBegin: () => !locked && pages.between.peek() === count - 1,
      ended: (by) => by[axis] < -PULLED_PX && onPastEnd(),
    },
  );
  useLayoutEffect(() => {
    takeShortcut(undefined);
    scroll.current = new PagerScroll(element.current as HTMLElement, axis, pages, takeShortcut, share);
    return () => scroll.current?.release();
  }, [axis, pages]);
  useLayoutEffect(() => scroll.current?.followShortcut(shortcut), [shortcut]);
  useLayoutEffect(() => scroll.current?.followShift());

  const beside = share < 1 ? 1 : 0;
  const seen = (page: number) =>
    page === index || (shortcut ? page === shortcut.page : page >= first - beside && page <= last + beside);
  const around = share < 1 ? { '--beside': `${50 * (1 - share)}%` } : undefined;
  const keyOf = (page: number) => props.keyOf?.(page) ?? page;
  const alive = (page: number) => seen(page) || Math.abs(page - index) <= near || visited.has(keyOf(page));
  const present = Array.from({ length: count }, (_, page) => page).filter(
    // The neighbours of the current page need an element to scroll to, even if it is still empty.
    (page) => alive(page) || Math.abs(page - index) <= 1,
  );
  if (keepsVisited) for (const page of present) if (seen(page)) visited.add(keyOf(page));

  const [length, start] = axis === 'x' ? (['width', 'left'] as const) : (['height', 'top'] as const);
  return (
    <div ref={element} class={`pager ${axis}${locked ? ' locked' : ''}`} style={around}>
      <div class="strip" style={{ [length]: `${count * 100}%` }}>
        {present.map((page) => {
          const place = shortcut?.page === page ? shortcut.place : page;
          const covered = shortcut !== undefined && shortcut.place === page;
          return (
            <div
              key={keyOf(page)}
              class="page"
              // Not `inert`, which restyles everything in both pages. Hidden pages cannot be reached anyway.
              aria-hidden={page !== index || undefined}
              onClickCapture={(click) => page !== pages.index.peek() && ignore(click)}
              style={{
                [length]: `${100 / count}%`,
                [start]: `${(place * 100) / count}%`,
                visibility: covered ? 'hidden' : undefined,
                contentVisibility: seen(page) ? undefined : 'hidden', // alive, but no work for layout and paint
              }}
            >
              {alive(page) && <Page pages={pages} index={page} render={props.renderPage} />}
            </div>
          );
        })}
      </div>
    </div>
  );
}

/** Ignores a tap on a page that is no longer the current one. */
function ignore(click: Event): void {
  click.preventDefault();
  click.stopPropagation();
}

interface PageProps {
  pages: PagePosition;
  index: number;
  render: PagerProps['renderPage'];
}

/** Memoised: turning the pages does not render their content again. */
const Page = memo(function Page({ pages, index, render }: PageProps) {
  return (
    <InSight when={() => pages.index.value === index} input={index}>
      {render(index)}
    </InSight>
  );
}) as (props: PageProps) => VNode;
