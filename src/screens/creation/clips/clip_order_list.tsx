import { useRef, useState } from 'preact/hooks';
import { fillText } from '#core/text_table.ts';
import type { Clip } from '#data/posts/clip.ts';
import { Icon } from '#ui_kit/controls/icon.tsx';
import { colors } from '#ui_kit/frame/theme.ts';
import { RemoteImage } from '#ui_kit/pictures/remote_image.tsx';
import './clip_order_list.css';
import { texts } from '../texts.ts';
import { moveItem } from './clip_collection.ts';
import { ClipRow } from './clip_row.tsx';

interface ClipOrderListProps {
  clips: readonly Clip[];
  onArrange: (clips: readonly Clip[]) => void;
}

interface Drag {
  readonly from: number;
  /** How far the row was dragged down in pixels, including scrolling. */
  readonly distance: number;
}

/** Distance between two rows. All rows have the same height. */
const ROW = 135;
/** Dragging this close to an end of the list scrolls it. */
const EDGE = 70;
const SCROLL_STEP = 9;

/** A list of clips that are reordered by dragging their handles. */
export function ClipOrderList({ clips, onArrange }: ClipOrderListProps) {
  const list = useRef<HTMLOListElement>(null);
  const [drag, setDrag] = useState<Drag>();
  const placeOf = ({ from, distance }: Drag) =>
    Math.min(Math.max(from + Math.round(distance / ROW), 0), clips.length - 1);

  const hold = (from: number, down: PointerEvent) => {
    const handle = down.currentTarget as HTMLElement;
    const scroller = list.current;
    if (!scroller) return;
    const listening = new AbortController();
    const { signal } = listening;
    const { top, bottom } = scroller.getBoundingClientRect();
    const scrolledBefore = scroller.scrollTop;
    let y = down.clientY;
    let last: Drag = { from, distance: 0 };
    const follow = () => {
      last = { from, distance: y - down.clientY + scroller.scrollTop - scrolledBefore };
      setDrag(last);
    };
    const scroll = () => {
      if (signal.aborted) return;
      const step = y < top + EDGE ? -SCROLL_STEP : y > bottom - EDGE ? SCROLL_STEP : 0;
      if (step !== 0) {
        scroller.scrollTop += step;
        follow();
      }
      requestAnimationFrame(scroll);
    };
    const end = (keep: boolean) => {
      listening.abort();
      setDrag(undefined);
      if (keep) onArrange(moveItem(clips, from, placeOf(last)));
    };
    handle.setPointerCapture(down.pointerId);
    handle.addEventListener(
      'pointermove',
      (event) => {
        y = event.clientY;
        follow();
      },
      { signal },
    );
    handle.addEventListener('pointerup', () => end(true), { signal });
    handle.addEventListener('pointercancel', () => end(false), { signal });
    follow();
    scroll();
  };

  /** Offset of a row if the dragged one were dropped now. */
  const placeNow = (place: number) => {
    if (!drag) return place;
    const to = placeOf(drag);
    if (place === drag.from) return to;
    if (drag.from < place && place <= to) return place - 1;
    return to <= place && place < drag.from ? place + 1 : place;
  };
  const shiftOf = (place: number) => (drag?.from === place ? drag.distance : (placeNow(place) - place) * ROW);

  return (
    <ol ref={list} class={drag ? 'clip-order dragging' : 'clip-order'}>
      {clips.map((clip, place) => (
        <li
          key={clip.id}
          class={drag?.from === place ? 'held' : undefined}
          style={{ height: ROW, transform: `translateY(${shiftOf(place)}px)` }}
        >
          <ClipRow
            picture={
              <>
                <RemoteImage src={clip.coverUrl} height="100%" fit="cover" />
                <div class="over order">{String(placeNow(place) + 1).padStart(2, '0')}</div>
              </>
            }
            title={clip.title || texts.untitledClip}
            seconds={clip.seconds}
          >
            <button
              type="button"
              class="pressable handle"
              aria-label={fillText(texts.moveClip, { title: clip.title || texts.untitledClip })}
              onPointerDown={(event) => hold(place, event)}
              onKeyDown={({ key }) => {
                if (key === 'ArrowUp') onArrange(moveItem(clips, place, place - 1));
                if (key === 'ArrowDown') onArrange(moveItem(clips, place, place + 1));
              }}
            >
              <Icon name="menu" size={20} color={colors.faintText} />
            </button>
          </ClipRow>
        </li>
      ))}
    </ol>
  );
}
