import { useLayoutEffect, useRef } from 'preact/hooks';

/**
 * Pauses the endless animations of an element while it is out of sight. The browser would otherwise run them on
 * the main thread and restyle the page in every frame.
 */
export function usePauseOutOfSight<Part extends HTMLElement>(): { readonly current: Part | null } {
  const part = useRef<Part>(null);
  useLayoutEffect(() => {
    const element = part.current;
    if (!element) return;
    sight.observe(element);
    return () => sight.unobserve(element);
  }, []);
  return part;
}

/** After this time an element that has come into sight is usually complete, with its rows and pictures. */
const SETTLE_MS = 1500;

/** The observed elements that are in sight now. */
const inSight = new WeakSet<Element>();

const sight = new IntersectionObserver((entries) => {
  for (const { target, isIntersecting } of entries) {
    if (isIntersecting) inSight.add(target);
    else inSight.delete(target);
    for (const movement of target.getAnimations({ subtree: true })) {
      if (isIntersecting) movement.play();
      else movement.pause();
    }
    if (isIntersecting) setTimeout(() => beginAnew(target), SETTLE_MS);
  }
});

/**
 * Lets the browser decide anew where the animations run. While a page is still being built, it often leaves them on
 * the main thread for good, also those that move by transform and opacity alone.
 */
function beginAnew(part: Element): void {
  if (!inSight.has(part)) return;
  for (const movement of part.getAnimations({ subtree: true })) {
    if (movement.playState !== 'running') continue;
    movement.pause();
    movement.play(); // goes on where it was
  }
}
