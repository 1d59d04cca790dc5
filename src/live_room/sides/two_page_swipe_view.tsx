import type { ComponentChildren } from 'preact';
import { useEffect, useRef, useState } from 'preact/hooks';
import { useDrag } from '#ui_kit/controls/follow_drag.ts';
import { useBack } from '#ui_kit/layers/use_layers.ts';
import './two_page_swipe_view.css';

interface TwoPageSwipeViewProps {
  /** Null keeps the second page in view. */
  first: ComponentChildren | null;
  /** The page shown at first. */
  second: ComponentChildren;
  /** Called when the second page goes out of view, and when it returns. */
  onAside?: (aside: boolean) => void;
}

/** The duration of the transition in the style sheet. */
const MOVE_MS = 200;

/** Two pages side by side over a picture. A swipe changes between them, and Back returns to the second. */
export function TwoPageSwipeView({ first, second, onAside }: TwoPageSwipeViewProps) {
  const strip = useRef<HTMLDivElement>(null);
  const [turned, turnTo] = useState(1);
  const page = first === null ? 1 : turned;
  const [pulled, pull] = useState(false);
  const firstInSight = useStayWhileMoving(pulled || page === 0);
  useEffect(() => {
    if (page === 1) return;
    onAside?.(true);
    return () => onAside?.(false);
  }, [page]);
  useBack(page === 0 ? () => turnTo(1) : undefined, { byEscape: true });
  /** In widths of a page. */
  const offset = (distance: number) =>
    Math.min(1, Math.max(0, page - distance / (strip.current!.clientWidth / 2)));
  useDrag(strip, {
    axis: 'x',
    bothWays: true,
    begun: () => pull(true),
    moved({ x }) {
      const { style } = strip.current!;
      style.transition = 'none';
      style.transform = `translateX(${-50 * offset(x)}%)`;
    },
    ended({ x }, speed) {
      const { style } = strip.current!;
      style.removeProperty('transition');
      style.removeProperty('transform');
      pull(false);
      turnTo(pageAfter(offset(x), speed.x));
    },
  });
  return (
    <div ref={strip} class={page === 1 ? 'two-pages second' : 'two-pages'}>
      <div inert={page === 1}>{firstInSight && first}</div>
      <div inert={page === 0}>{second}</div>
    </div>
  );
}

/** Stays true until the closing transition has ended. */
function useStayWhileMoving(inSight: boolean): boolean {
  const [stays, stay] = useState(inSight);
  useEffect(() => {
    if (inSight) {
      stay(true);
      return;
    }
    const timer = setTimeout(() => stay(false), MOVE_MS);
    return () => clearTimeout(timer);
  }, [inSight]);
  return inSight || stays;
}

/** A quarter of the width is enough in the direction of the finger's last movement. */
function pageAfter(between: number, speed: number): 0 | 1 {
  return between >= (speed < 0 ? 0.25 : 0.75) ? 1 : 0;
}
