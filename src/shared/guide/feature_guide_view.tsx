import { useContext, useLayoutEffect, useRef, useState } from 'preact/hooks';
import { FeatureGuide, type GuideAnchor } from './feature_guide.ts';
import './feature_guide_view.css';
import { sameValue } from '#core/same_value.ts';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { useHolder } from '#ui_kit/hooks/use_holder.tsx';
import { LayerContext } from '#ui_kit/layers/use_layers.ts';
import { useUnasked } from '#ui_kit/layers/use_unasked.ts';

/**
 * Shows the current hint: dims everything but the view it points at, and goes on with a tap. Place it last in each
 * page whose views have hints. It shows only the hints of that page, and none while something lies over the page or the
 * person writes.
 */
export function FeatureGuideView() {
  const guide = useHolder(FeatureGuide);
  const [step] = guide.current.value;
  const anchor = step && guide.anchorOf(step);
  const layer = useContext(LayerContext);
  const clear = layer?.clear.value ?? true;
  const shown = useWriting() || !clear ? undefined : anchor;
  const before = useRef<GuideAnchor>(undefined);
  useLayoutEffect(() => {
    before.current = shown;
  }, [shown]);
  if (!step || !shown) return null;
  return (
    <Hint key={step.name} anchor={shown} unasked={!before.current} onSeen={() => guide.completeStep()} />
  );
}

const isWriting = () => document.activeElement?.matches('input, textarea') === true;

/** Whether a text field has the focus. A hint would take it, and the rest of the text would be lost. */
function useWriting(): boolean {
  const [writing, setWriting] = useState(isWriting);
  useLayoutEffect(() => {
    const listening = new AbortController();
    // No event is sent when a focused field is removed, so `click` checks again.
    for (const event of ['focusin', 'focusout', 'click']) {
      // During `focusout` nothing has the focus, but the next field gets it before this renders.
      document.addEventListener(event, () => setWriting(isWriting()), { signal: listening.signal });
    }
    return () => listening.abort();
  }, []);
  return writing;
}

interface Hole {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
  /** The sides on which the bubble has room, as class names. */
  readonly side: string;
}

interface HintProps {
  anchor: GuideAnchor;
  /** False for a hint that follows a tap on the one before. */
  unasked: boolean;
  onSeen: () => void;
}

function Hint({ anchor, unasked, onSeen }: HintProps) {
  const cover = useRef<HTMLButtonElement>(null);
  const [hole, setHole] = useState<Hole | null>(null);
  const [letsTapsThrough] = useState(unasked); // in later renders, this hint is the one before
  useUnasked(cover, letsTapsThrough && hole !== null);
  // The page of the view may still slide in, or the view may move when others load above it.
  useLayoutEffect(() => {
    let frame = 0;
    const follow = () => {
      const next = cover.current && findHole(anchor, cover.current);
      setHole((hole) => (sameValue(hole, next) ? hole : next));
      frame = requestAnimationFrame(follow);
    };
    follow();
    return () => cancelAnimationFrame(frame);
  }, [anchor]);
  useLayoutEffect(() => {
    if (hole) cover.current?.focus({ preventScroll: true });
  }, [hole !== null]);
  const { onSwipe } = anchor;
  useDrag(
    cover,
    onSwipe && {
      axis: 'y',
      bothWays: true,
      ended({ y }, _, cancelled) {
        if (cancelled) return;
        onSeen();
        onSwipe(y < 0);
      },
    },
  );
  // The hint lies over what the wheel would scroll.
  const turn = ({ deltaY }: WheelEvent) => {
    if (!onSwipe || deltaY === 0) return;
    onSeen();
    onSwipe(deltaY > 0);
  };
  const press = (event: KeyboardEvent) => {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    onSeen();
  };
  const tap = (event: MouseEvent) => {
    const onView = (event.target as Element).closest('.feature-guide-hole') !== null;
    onSeen();
    if (onView) anchor.onTap?.();
  };
  return (
    <button
      ref={cover}
      type="button"
      class="feature-guide"
      style={{ visibility: hole ? 'visible' : 'hidden' }}
      onClick={tap}
      onWheel={turn}
      onKeyDown={press}
    >
      {hole && (
        <span
          class="feature-guide-hole"
          style={{ left: hole.left, top: hole.top, width: hole.width, height: hole.height }}
        >
          <span class={`feature-guide-bubble ${hole.side}`}>
            {anchor.title && <b>{anchor.title}</b>}
            {anchor.hint}
          </span>
        </span>
      )}
    </button>
  );
}

function findHole(anchor: GuideAnchor, cover: HTMLElement): Hole | null {
  const view = anchor.element();
  if (!view || !cover.parentElement?.contains(view)) return null;
  const area = cover.getBoundingClientRect();
  const page = view.closest('.pager .page');
  if (page && Math.abs(page.getBoundingClientRect().left - area.left) >= 1) return null;
  const { left, top, width, height } = view.getBoundingClientRect();
  const above = top + height / 2 > area.top + area.height / 2;
  const aside = left + width / 2 - (area.left + area.width / 2);
  const along = Math.abs(aside) <= 1 ? 'centred' : aside > 0 ? 'leftwards' : 'rightwards';
  const free = width <= 1; // a hint about the whole page has an anchor of one pixel: no hole and no arrow
  return {
    left: left - area.left,
    top: top - area.top,
    width: free ? 0 : width,
    height: free ? 0 : height,
    side: `${above ? 'above' : 'below'} ${along}${free ? ' free' : ''}`,
  };
}
