import type { VNode } from 'preact';
import { memo } from 'preact/compat';
import { type Dispatch, type StateUpdater, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { Clip } from '#data/posts/clip.ts';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './clip_order_list.css';
import { texts } from '../texts.ts';
import { ClipRow } from './clip_row.tsx';

interface ClipOrderListProps {
  clips: readonly Clip[];
  /** The scroll position at the start, so that the clips that the person was looking at stay in sight. */
  firstTop?: number;
  onMove: (from: number, to: number) => void;
}

interface HeldRow {
  readonly from: number;
  /** Where the finger took hold of the row. */
  readonly y: number;
  /** How far the finger has moved since, and how far the list has scrolled. */
  readonly moved: number;
  readonly scrolled: number;
}

/** The object stays the same while a row moves, so that the other rows are not rendered again. */
interface HandleActions {
  readonly hold: Dispatch<StateUpdater<HeldRow | undefined>>;
  /** Moves a row to another place; without one, to where it is held. */
  readonly arrange: (from: number, place?: number) => void;
}

/** Distance between two rows. All rows have the same height. */
const ROW = 135;
/** Rows further away from the first one in sight are empty, so that a long list opens fast. */
const MAX_ROWS_AWAY = 20;
/** Dragging this close to an end of the list scrolls it. */
const EDGE = 70;
const SCROLL_STEP = 9;

/** A list of clips that are reordered by dragging their handles. */
export function ClipOrderList({ clips, firstTop = 0, onMove }: ClipOrderListProps) {
  const list = useRef<HTMLOListElement>(null);
  useLayoutEffect(() => {
    if (list.current) list.current.scrollTop = firstTop;
  }, []);
  const [firstInSight, setFirstInSight] = useState(Math.round(firstTop / ROW));
  const [held, hold] = useState<HeldRow>();
  useScrollAtEdge(list, held, hold);
  const distance = held ? held.moved + held.scrolled : 0;
  const to = held && Math.min(Math.max(held.from + Math.round(distance / ROW), 0), clips.length - 1);

  const arrange: HandleActions['arrange'] = (from, place = to) => {
    hold(undefined);
    if (place !== undefined) onMove(from, place);
  };
  const latest = useRef(arrange);
  latest.current = arrange;
  const [actions] = useState<HandleActions>(() => ({
    hold,
    arrange: (from, place) => latest.current(from, place),
  }));

  /** Offset of a row if the dragged one were dropped now. */
  const placeNow = (place: number) => {
    if (!held || to === undefined) return place;
    if (place === held.from) return to;
    if (held.from < place && place <= to) return place - 1;
    return to <= place && place < held.from ? place + 1 : place;
  };
  const shiftOf = (place: number) => (held?.from === place ? distance : (placeNow(place) - place) * ROW);

  return (
    <ol
      ref={list}
      class={held ? 'clip-order dragging' : 'clip-order'}
      onScroll={({ currentTarget }) => setFirstInSight(Math.round(currentTarget.scrollTop / ROW))}
    >
      {clips.map((clip, place) => (
        <li
          key={clip.id}
          class={held?.from === place ? 'held' : undefined}
          style={{ height: ROW, transform: `translateY(${shiftOf(place)}px)` }}
        >
          {(Math.abs(place - firstInSight) <= MAX_ROWS_AWAY || place === held?.from) && (
            <Row clip={clip} place={place} number={placeNow(place) + 1} actions={actions} />
          )}
        </li>
      ))}
    </ol>
  );
}

interface RowProps {
  clip: Clip;
  place: number;
  /** The clip's number, from 1, if the held row were dropped now. */
  number: number;
  actions: HandleActions;
}

/** Memoised, so that moving the held row does not render the others. */
const Row = memo(function Row({ clip, place, number, actions }: RowProps) {
  const title = clip.title || texts.untitledClip;
  return (
    <ClipRow
      picture={
        <>
          <RemoteImage src={clip.coverUrl} height="100%" fit="cover" />
          <div class="over order">{String(number).padStart(2, '0')}</div>
        </>
      }
      title={title}
      seconds={clip.seconds}
    >
      <Handle label={fillText(texts.moveClip, { title })} place={place} actions={actions} />
    </ClipRow>
  );
}) as (props: RowProps) => VNode;

function Handle({ label, place, actions }: { label: string; place: number; actions: HandleActions }) {
  const button = useRef<HTMLButtonElement>(null);
  // A row that is moved by key stays in sight: further away it would not be drawn, and lose the focus.
  useLayoutEffect(() => {
    if (button.current === document.activeElement) button.current?.scrollIntoView({ block: 'nearest' });
  }, [place]);
  useDrag(button, {
    atOnce: true,
    begun: ({ clientY }) => actions.hold({ from: place, y: clientY, moved: 0, scrolled: 0 }),
    moved: ({ y }) => actions.hold((row) => row && { ...row, moved: y }),
    ended: (_by, _speed, cancelled) => (cancelled ? actions.hold(undefined) : actions.arrange(place)),
  });
  return (
    <button
      ref={button}
      type="button"
      class="pressable handle"
      aria-label={label}
      onKeyDown={(event) => {
        const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
        if (!step) return;
        event.preventDefault(); // prevents scrolling
        actions.arrange(place, place + step);
      }}
    >
      <Icon name="menu" size={20} color={colors.faintText} />
    </button>
  );
}

/** Scrolls the list while a row is held near one of its ends. */
function useScrollAtEdge(
  list: { readonly current: HTMLElement | null },
  held: HeldRow | undefined,
  hold: Dispatch<StateUpdater<HeldRow | undefined>>,
): void {
  useLayoutEffect(() => {
    const scroller = list.current;
    if (!held || !scroller) return;
    const { top, bottom } = scroller.getBoundingClientRect();
    const y = held.y + held.moved;
    const step = y < top + EDGE ? -SCROLL_STEP : y > bottom - EDGE ? SCROLL_STEP : 0;
    if (step === 0) return;
    const frame = requestAnimationFrame(() => {
      const before = scroller.scrollTop;
      scroller.scrollTop += step;
      const by = scroller.scrollTop - before;
      if (by !== 0) hold((row) => row && { ...row, scrolled: row.scrolled + by });
    });
    return () => cancelAnimationFrame(frame);
  }, [held]);
}
