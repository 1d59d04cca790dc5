import { prefersReducedMotion } from '../frame/reduced_motion.ts';

interface NumberMove {
  readonly from: number;
  readonly to: number;
  readonly ms: number;
  /** Which share of the way is done after a share of the time. By default the speed is constant. */
  readonly curve?: (share: number) => number;
  readonly show: (value: number) => void;
}

/**
 * Shows a number at once and in every frame until it has reached its goal. For what no style can animate.
 * Returns a function that stops it.
 */
export function moveNumber({ from, to, ms, curve = (share) => share, show }: NumberMove): () => void {
  const end = performance.now() + (prefersReducedMotion() ? 0 : ms);
  let frame = 0;
  const step = () => {
    const left = (end - performance.now()) / ms;
    if (left <= 0) return show(to);
    show(from + (to - from) * curve(1 - left));
    frame = requestAnimationFrame(step);
  };
  step();
  return () => cancelAnimationFrame(frame);
}
