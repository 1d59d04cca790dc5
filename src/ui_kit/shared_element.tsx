import type { ComponentChildren, CSSProperties } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { wantsStillness } from './reduced_motion.ts';

interface SharedElementProps {
  /** The one that `flyFrom` was given. */
  tag: string;
  children: ComponentChildren;
  style?: CSSProperties;
}

/** What was tapped last, until its page has come. */
let start: { readonly tag: string; readonly element: HTMLElement } | undefined;

const FLIGHT = { duration: 300, easing: 'cubic-bezier(0.4, 0, 0.2, 1)' };

/** Called when a tap opens a page: its `SharedElement` with this tag comes from the place of the element. */
export function flyFrom(element: HTMLElement | null, tag: string): void {
  start = element ? { tag, element } : undefined;
}

/** A picture that a page has in common with what was tapped to open it: it flies in from there. */
export function SharedElement({ tag, children, style }: SharedElementProps) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    if (start?.tag !== tag) return;
    const origin = start.element;
    start = undefined;
    const own = element.current as HTMLElement;
    if (!origin.isConnected || wantsStillness()) return;
    const flight = own.animate(flightFrom(origin, own), FLIGHT);
    return () => flight.cancel();
  }, [tag]);
  return (
    <div ref={element} style={style}>
      {children}
    </div>
  );
}

/** Grows evenly, and shows at first only what had place there: the picture is never stretched. */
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
