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
  /** Identifies an item among those that are loaded later. */
  keyOf(item: T): unknown;
  /** The index of the first item shown. */
  first?: number;
  axis?: 'x' | 'y';
  onShown?: (item: T) => void;
  /** False while the carousel is folded away. */
  turns?: boolean;
  everyMs?: number;
  /** Turns by itself to the previous item, which comes from the other side. */
  backwards?: boolean;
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
  keyOf,
  first = 0,
  axis,
  onShown,
  turns = true,
  everyMs = 3000,
  backwards = false,
  share,
  call,
}: CarouselProps<T>) {
  const { length } = items;
  const several = length > 1;
  const count = several ? length * ROUNDS : length;
  const middle = several ? length * (ROUNDS / 2) : 0;
  const pages = useController(() => new PagePosition(middle + Math.max(0, first)));
  const placeOf = (one: T) => items.findIndex((item) => keyOf(item) === keyOf(one));
  const drawn = useRef(items);
  if (drawn.current !== items) {
    // The item in front stays there. If it is gone, the next one takes its place.
    const before = drawn.current;
    const now = pages.index.peek();
    const at = now % before.length;
    const found = placeOf(before[at] as T);
    const round = before.length === length ? now - at : middle;
    pages.shift(round + (found < 0 ? Math.min(at, length - 1) : found) - now);
    drawn.current = items;
  }
  const index = pages.index.value;
  const inSight = useInSight().value;
  const rests = !several || !turns || !inSight || pages.held.value;

  const shown = items[index % length];
  useEffect(() => {
    if (shown) onShown?.(shown);
  }, [index, shown]);
  useEffect(() => {
    if (rests || prefersReducedMotion()) return;
    const timer = setTimeout(() => pages.goTo((index + (backwards ? count - 1 : 1)) % count), everyMs);
    return () => clearTimeout(timer);
  }, [index, rests]);

  useEffect(() => {
    const at = call ? placeOf(call.item) : -1;
    if (at < 0) return;
    const now = pages.index.peek();
    const ahead = (at - (now % length) + length) % length;
    if (ahead === 0) return;
    const way = 2 * ahead > length ? ahead - length : ahead; // the shorter way round
    pages.goTo((now + way + count) % count);
  }, [call]);

  const renderPage = useCallback(
    (at: number) => {
      const item = items[at % items.length];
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
