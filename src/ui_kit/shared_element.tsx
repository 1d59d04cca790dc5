import type { ComponentChildren, CSSProperties } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { wantsStillness } from './reduced_motion.ts';

export interface SharedElementProps {
  /** The same on both pages. */
  tag: string;
  /** Comes from its place on the page before; without it this is such a place. */
  flies?: boolean;
  children: ComponentChildren;
  style?: CSSProperties;
}

/** Where each tag can be seen now, the latest last. */
const places = new Map<string, Set<HTMLElement>>();

const FLIGHT = { duration: 300, easing: 'cubic-bezier(0.4, 0, 0.2, 1)' };

/** A picture that two pages have in common: on the second it flies in from its place on the first. */
export function SharedElement({ tag, flies = false, children, style }: SharedElementProps) {
  const element = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const own = element.current as HTMLElement;
    const all = places.get(tag) ?? new Set();
    if (flies) {
      const origin = [...all].at(-1);
      if (!origin || wantsStillness()) return;
      const flight = own.animate(flightFrom(origin, own), FLIGHT);
      return () => flight.cancel();
    }
    places.set(tag, all.add(own));
    return () => {
      all.delete(own);
      if (all.size === 0) places.delete(tag);
    };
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
