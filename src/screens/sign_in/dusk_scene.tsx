/*
 * Draws the evening scene behind the sign-in pages from inline SVG, with the name and motto as
 * real text next to it. The lake scales to cover its box, while the eave keeps its height and
 * repeats its pattern over the width. Both are hidden from screen readers. Their gradients and
 * pattern are referenced by ids from useId, so that several drawings in one document do not pick
 * up each other's definitions.
 */
import { useId } from 'preact/hooks';
import { colors } from '#ui_kit/frame/theme.ts';
import './dusk_scene.css';
import { HangingLantern } from './hanging_lantern.tsx';
import { texts } from './texts.ts';

/** Background picture: an evening at a lake, seen from a covered walk with a lantern. Fits any height. */
export function DuskScene() {
  return (
    <header class="dusk">
      <div class="dusk-picture">
        <Lake />
        <HangingLantern />
        <Eave />
      </div>
      <div class="dusk-name">
        <h1>{texts.name}</h1>
        <p>{texts.motto}</p>
      </div>
    </header>
  );
}

function Lake() {
  const id = useId();
  // Slice with YMax fills the box and cuts what is too much from the top, so the shore and water
  // stay. In a box of 375 by 200 the scale is 1 and only the part from 145 down to 345 is visible.
  // Later shapes cover earlier ones: the hills hide the lower half of the sun, and the water,
  // starting at 230, hides the feet of the hills. Its gradient reaches the page background at 85
  // percent, about 328, so the picture ends without an edge. The stars are lines of no length that
  // appear as dots through their round caps.
  return (
    <svg class="dusk-lake" viewBox="0 0 375 345" preserveAspectRatio="xMidYMax slice" aria-hidden="true">
      <defs>
        <linearGradient id={`${id}-sky`} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stop-color="#15132a" />
          <stop offset="0.4" stop-color="#35244d" />
          <stop offset="0.66" stop-color="#7f4069" />
          <stop offset="0.87" stop-color="#dc7862" />
          <stop offset="1" stop-color="#f7b780" />
        </linearGradient>
        <linearGradient id={`${id}-water`} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stop-color="#c06d6b" />
          <stop offset="0.3" stop-color="#613657" />
          <stop offset="0.85" stop-color={colors.background} />
        </linearGradient>
      </defs>
      <path d="M0 0h375v232H0z" fill={`url(#${id}-sky)`} />
      <g stroke="#fff" stroke-linecap="round">
        <path d="M42 96h0M141 118h0M186 82h0M343 104h0M20 146h0M226 128h0" stroke-width="1.6" opacity="0.6" />
        <path d="M96 70h0M150 56h0" stroke-width="2.2" opacity="0.85" />
      </g>
      <circle cx="168" cy="213" r="17" fill="#ffe6bd" />
      <path
        d="M0 207c18-3 32-20 54-18 22 2 34 17 60 21 22 3 36 3 62 3 34 0 48-6 76-15 26-8 34-16 56-14 24 2 42 16 67 14v40H0z"
        fill="#8b4a6b"
      />
      <path
        d="M0 222c30-3 46-15 80-11 28 3 40 12 74 14h50c40 0 66-9 98-11 30-2 54 5 73 3v16H0z"
        fill="#53305a"
      />
      <path
        d="M309 212h20v18h-20zM304 213l15-9 15 9zM337 218h13v12h-13zM333 219l10.5-7 10.5 7z"
        fill="#3a2246"
      />
      <path d="M314 217h4v4h-4zM321 217h4v4h-4zM341 222h4v3.5h-4z" fill="#ffcf85" />
      <path d="M0 230h375v115H0z" fill={`url(#${id}-water)`} />
      <g stroke="#ffd9a3" stroke-width="1.5" stroke-linecap="round">
        <path d="M151 234h36" opacity="0.9" />
        <path d="M157 240h24" opacity="0.7" />
        <path d="M148 247h40M313 234h13M340 235h7" opacity="0.45" />
        <path d="M160 255h18M316 239h7" opacity="0.3" />
        <path d="M154 265h30" opacity="0.2" />
      </g>
    </svg>
  );
}

/**
 * The tile is drawn for exactly this width: its middle line leaves at 15 and enters the next tile
 * at 0. Changing the number alone would open gaps or cut the pattern.
 */
const FRETWORK_WIDTH = 15;

/** The edge of the roof with its fretwork. */
function Eave() {
  const id = useId();
  // Without a viewBox nothing is stretched: a width of 375 shows 25 tiles, and a wider screen
  // shows more. The height of 31 is a beam of 14 and a fretwork of 17, and the pattern starts at
  // 14 so that its tiles line up with the lower rectangle.
  return (
    <svg class="dusk-eave" width="100%" height="31" aria-hidden="true">
      <defs>
        <pattern id={id} width={FRETWORK_WIDTH} height="17" y="14" patternUnits="userSpaceOnUse">
          <path d="M0 0v16M0 8h4M11 8h4M4 4h7v8H4zM0 16h15" stroke="#110e17" stroke-width="2" fill="none" />
        </pattern>
      </defs>
      <rect width="100%" height="14" fill="#110e17" />
      <rect y="14" width="100%" height="17" fill={`url(#${id})`} />
    </svg>
  );
}
