/*
 * Draws a static, decorative landscape as a single inline SVG. The shapes are painted in source
 * order, from the sky through the moon and stars to three ever darker ranges, so moving a path
 * changes what covers what. The picture fills its parent, and "slice" crops whatever does not
 * match the 375 by 360 proportions.
 */
import { useId } from 'preact/hooks';

/** Background picture: hills behind a lake on a clear night. */
export function HillsArt() {
  // Names the gradient uniquely, so that a second SVG on the page cannot capture the url(#...)
  // reference.
  const id = useId();
  return (
    <svg
      viewBox="0 0 375 360"
      preserveAspectRatio="xMidYMid slice"
      width="100%"
      height="100%"
      aria-hidden="true"
    >
      <defs>
        <linearGradient id={id} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stop-color="#1c1733" />
          <stop offset="0.45" stop-color="#4b2f63" />
          <stop offset="0.75" stop-color="#8a4a6c" />
        </linearGradient>
      </defs>
      <path d="M0 0h375v360H0z" fill={`url(#${id})`} />
      <circle cx="268" cy="66" r="17" fill="#ffe9c4" />
      <path
        d="M38 40h0M96 74h0M150 30h0M205 52h0M338 36h0M322 118h0M60 112h0M180 104h0"
        stroke="#fff"
        stroke-opacity="0.7"
        stroke-width="2"
        stroke-linecap="round"
      />
      <path d="M0 196c46-6 70-46 116-42s64 38 108 34 62-40 98-38 38 14 53 18v192H0z" fill="#3d2751" />
      <path d="M0 236c60-4 92-34 150-28s84 30 132 26 66-18 93-16v142H0z" fill="#2a1d3b" />
      <path d="M0 280c70-8 130-20 200-10s120 14 175 4v86H0z" fill="#1b1527" />
    </svg>
  );
}
