/*
 * Draws a purely decorative SVG with no props or state. Gradients and one lantern group are
 * defined first; the shapes after them refer to these by id and are painted in order, so sky,
 * stars and lanterns lie behind the two hill outlines.
 */
import { useId } from 'preact/hooks';
import { colors } from '#ui_kit/frame/theme.ts';

/** Background picture: lanterns over hills at night, dark enough for text on top. */
export function CreationBackground() {
  // Ids count for the whole document, so a prefix of its own keeps two mounted backgrounds from
  // using each other's gradients or lantern.
  const id = useId();
  // The slice setting fills the box and keeps the top: in a box of 750 by 812 the scale is 2, and
  // the lower half is cut off. The stars are zero-length lines, visible only through their round
  // caps.
  return (
    <svg
      viewBox="0 0 375 812"
      preserveAspectRatio="xMidYMin slice"
      width="100%"
      height="100%"
      aria-hidden="true"
      fill="none"
    >
      <defs>
        <linearGradient id={`${id}-sky`} x1="0" y1="0" x2="0.3" y2="1">
          <stop offset="0" stop-color="#2b2546" />
          <stop offset="0.5" stop-color="#191622" />
          <stop offset="1" stop-color={colors.background} />
        </linearGradient>
        <radialGradient id={`${id}-glow`}>
          <stop offset="0" stop-color="#ffb878" stop-opacity="0.34" />
          <stop offset="1" stop-color="#ff7d6e" stop-opacity="0" />
        </radialGradient>
        <g id={`${id}-lantern`}>
          <circle r="62" fill={`url(#${id}-glow)`} />
          <path d="M0-26v8M0 18v14" stroke="#6b5f86" />
          <ellipse rx="17" ry="19" fill="#d9735a" fill-opacity="0.75" />
          <path d="M-7-17c-6 10-6 24 0 34M7-17c6 10 6 24 0 34" stroke="#ffd9a0" stroke-opacity="0.4" />
          <path d="M-8-19h16M-8 19h16" stroke="#ffd9a0" stroke-opacity="0.7" stroke-width="3" />
        </g>
      </defs>
      <path d="M0 0h375v812H0z" fill={`url(#${id}-sky)`} />
      <path
        d="M96 24h0M348 236h0M204 210h0M282 300h0M330 398h0M238 352h0"
        stroke="#fff"
        stroke-opacity="0.4"
        stroke-width="2"
        stroke-linecap="round"
      />
      <use href={`#${id}-lantern`} opacity="0.75" x="326" y="166" />
      <use href={`#${id}-lantern`} opacity="0.75" transform="translate(252 232) scale(0.7)" />
      <path d="M0 722c50 6 70-26 112-14s50 24 92 2 62 22 98 18 48-26 73-28v112H0z" fill="#1d1929" />
      <path d="M0 768c60 2 82-22 140-8s70 12 118-2 78 16 117 2v52H0z" fill="#17141f" />
    </svg>
  );
}
