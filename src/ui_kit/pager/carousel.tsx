import type { ComponentChildren } from 'preact';
import { useCallback, useEffect, useRef } from 'preact/hooks';
import { useInSight } from '../frame/in_sight.tsx';
import { prefersReducedMotion } from '../frame/reduced_motion.ts';
import { useController } from '../hooks/use_controller.ts';
import { PagePosition } from './page_position.ts';
import { Pager } from './pager.tsx';

interface CarouselProps<T> {
  items: readonly T[];
  renderItem(item: T): ComponentChildren;
  /** The index of the first item shown. */
  first?: number;
  axis?: 'x' | 'y';
  onShown?: (item: T) => void;
  /** False while the carousel is folded away. */
  turns?: boolean;
  everyMs?: number;
  /** See `Pager`. Pages beside the middle are smaller. */
  share?: number;
  /** The item to turn to. A new object with the same item turns to it again. */
  call?: { readonly item: T };
}

/** How often the items repeat: more than anyone will turn. */
const ROUNDS = 200;

/** An endless carousel, horizontal or vertical. It turns by itself while it is in sight and nobody touches it. */
export function Carousel<T>({
  items,
  renderItem,
  first = 0,
  axis,
  onShown,
  turns = true,
  everyMs = 3000,
  share,
  call,
}: CarouselProps<T>) {
  const { length } = items;
  const several = length > 1;
  const count = several ? length * ROUNDS : length;
  const middle = several ? length * (ROUNDS / 2) : 0;
  const last = useRef<{ item: T | undefined; at: number }>(undefined);
  // When items come or go, the one in front stays there.
  const start = () => {
    if (!last.current) return Math.max(0, first);
    const at = items.indexOf(last.current.item as T);
    return at < 0 ? Math.min(last.current.at, length - 1) : at;
  };
  const pages = useController(() => new PagePosition(middle + start()), [length]);
  const index = pages.index.value;
  const inSight = useInSight().value;
  const rests = !several || !turns || !inSight || pages.held.value;

  useEffect(() => {
    last.current = { item: items[index % length], at: index % length };
  });
  useEffect(() => {
    const item = items[index % length];
    if (item) onShown?.(item);
  }, [pages, index]);
  useEffect(() => {
    if (rests || prefersReducedMotion()) return;
    const timer = setTimeout(() => pages.goTo((index + 1) % count), everyMs);
    return () => clearTimeout(timer);
  }, [pages, index, rests]);

  useEffect(() => {
    const at = call ? items.indexOf(call.item) : -1;
    if (at < 0) return;
    const now = pages.index.peek();
    const ahead = (at - (now % length) + length) % length;
    if (ahead === 0) return;
    const way = 2 * ahead > length ? ahead - length : ahead; // the shorter way round
    pages.goTo((now + way + count) % count);
  }, [call]);

  const renderPage = useCallback(
    (at: number) => {
      const item = items[at % length];
      return item && renderItem(item);
    },
    [items, renderItem],
  );
  return (
    <Pager
      pages={pages}
      count={count}
      axis={axis}
      share={share}
      renderPage={renderPage}
      near={1}
      keepsVisited={false}
    />
  );
}
