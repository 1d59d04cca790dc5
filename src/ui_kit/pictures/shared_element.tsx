import type { ComponentChildren, CSSProperties } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { prefersReducedMotion } from '../frame/reduced_motion.ts';

interface SharedElementProps {
  /** The tag given to `flyFrom`. */
  tag: string;
  children: ComponentChildren;
  style?: CSSProperties;
}

/** The element tapped last, until the page it opens appears. */
let start: { readonly tag: string; readonly element: HTMLElement } | undefined;

const FLIGHT = { duration: 300, easing: 'cubic-bezier(0.4, 0, 0.2, 1)' };

/** Call it before a tap opens a page: the page's `SharedElement` with this tag then flies in from the element. */
export function flyFrom(element: HTMLElement | null, tag: string): void {
  start = element ? { tag, element } : undefined;
}

/** A picture that flies in from the element that was tapped to open its page. */
export function SharedElement({ tag, children, style }: SharedElementProps) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (start?.tag !== tag) return;
    const origin = start.element;
    start = undefined;
    const own = element.current as HTMLElement;
    if (!origin.isConnected || prefersReducedMotion()) return;
    let flight: Animation | undefined;
    // Measures later, because a pager around it scrolls to this page in its own layout effect, which runs after this one.
    queueMicrotask(() => {
      if (own.isConnected) flight = own.animate(flightFrom(origin, own), FLIGHT);
    });
    return () => flight?.cancel();
  }, [tag]);
  return (
    <div ref={element} style={style}>
      {children}
    </div>
  );
}

/** Scales the picture evenly and clips it to the shape of the tapped element, so that it is never stretched. */
function flightFrom(origin: HTMLElement, target: HTMLElement): Keyframe[] {
  const from = origin.getBoundingClientRect();
  const to = target.getBoundingClientRect();
  const scale = Math.max(from.width / to.width, from.height / to.height) || 1;
  const x = from.left + from.width / 2 - (to.left + to.width / 2);
  const y = from.top + from.height / 2 - (to.top + to.height / 2);
  const cutX = Math.max(0, (to.width - from.width / scale) / 2);
  const cutY = Math.max(0, (to.height - from.height / scale) / 2);
  return [
    {
      transform: `translate(${x}px, ${y}px) scale(${scale})`,
      clipPath: `inset(${cutY}px ${cutX}px round ${8 / scale}px)`,
    },
    { transform: 'none', clipPath: 'inset(0 round 8px)' },
  ];
}
