import { useLayoutEffect, useRef } from 'preact/hooks';

/**
 * For a part in which something moves without end: it rests while nobody sees it. What is scrolled out of sight
 * would be moved by the page itself, frame after frame, and everything else on the page with it.
 */
export function useMovingInSight<Part extends HTMLElement>(): { readonly current: Part | null } {
  const part = useRef<Part>(null);
  useLayoutEffect(() => {
    const element = part.current;
    if (!element) return;
    sight.observe(element);
    return () => sight.unobserve(element);
  }, []);
  return part;
}

const sight = new IntersectionObserver((entries) => {
  for (const { target, isIntersecting } of entries) {
    for (const movement of target.getAnimations({ subtree: true })) {
      if (isIntersecting) movement.play();
      else movement.pause();
    }
  }
});
