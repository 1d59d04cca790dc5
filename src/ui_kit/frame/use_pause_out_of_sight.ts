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

const sight = new IntersectionObserver((entries) => {
  for (const { target, isIntersecting } of entries) {
    for (const movement of target.getAnimations({ subtree: true })) {
      if (isIntersecting) movement.play();
      else movement.pause();
    }
  }
});
