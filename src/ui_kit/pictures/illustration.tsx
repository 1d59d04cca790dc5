/*
 * Holds small pictures drawn in code, and one loaded from an SVG file. The lantern has gradients
 * and therefore makes ids of its own for each instance. The two currency icons use flat colours
 * and share CurrencyArt, which sets their size and coordinates. All of them are hidden from screen
 * readers, so the meaning must be given in text beside them.
 */
import type { ComponentChildren } from 'preact';
import { useId } from 'preact/hooks';
import { colors } from '#ui_kit/frame/theme.ts';
import nobodyUrl from './nobody.svg';

/** The illustration of an empty state: a lantern in the evening. */
export function LanternArt() {
  const id = useId(); // gradient ids must be unique in the document
  // Later shapes cover earlier ones. The body is drawn twice with the same path, first its fill
  // and, after the flame, its outline, so that the flame cannot cover the edge. The view box
  // equals the width and height, so one unit is one pixel.
  return (
    <svg
      viewBox="0 0 113 92"
      width={113}
      height={92}
      aria-hidden="true"
      fill="none"
      style={{ display: 'block' }}
    >
      <defs>
        <radialGradient id={`${id}-glow`}>
          <stop offset="0" stop-color="#ff9d6b" stop-opacity="0.5" />
          <stop offset="0.55" stop-color={colors.accent} stop-opacity="0.13" />
          <stop offset="1" stop-color={colors.accent} stop-opacity="0" />
        </radialGradient>
        <linearGradient id={`${id}-glass`} x1="0" y1="0" x2="0" y2="1">
          <stop offset="0" stop-color="#ffd9a0" />
          <stop offset="1" stop-color="#ff7d6e" />
        </linearGradient>
      </defs>
      <circle cx="56.5" cy="45" r="45" fill={`url(#${id}-glow)`} />
      <ellipse cx="56.5" cy="86" rx="27" ry="3" fill="#000" fill-opacity="0.28" />
      <path d="M56.5 3v9" stroke="#6a6675" stroke-width="2" stroke-linecap="round" />
      <circle cx="56.5" cy="15" r="3.5" stroke="#6a6675" stroke-width="2" />
      <path d="M43 66L45.5 31h22L70 66z" fill={`url(#${id}-glass)`} />
      <path
        d="M56.5 42c4.5 5 6.5 8.2 6.5 11.7a6.5 6.5 0 0 1-13 0c0-3.5 2-6.7 6.5-11.7z"
        fill="#fff"
        fill-opacity="0.78"
      />
      <path d="M43 66L45.5 31h22L70 66z" stroke="#4a4655" stroke-width="2.5" stroke-linejoin="round" />
      <path
        d="M41.5 31l8-11.5h14l8 11.5z"
        fill="#4a4655"
        stroke="#4a4655"
        stroke-width="2"
        stroke-linejoin="round"
      />
      <rect x="38" y="65" width="37" height="7" rx="3.5" fill="#4a4655" />
      <g stroke="#6a6675" stroke-width="2" stroke-linecap="round">
        <path d="M10 62h13M15 68h5M90 34h11M94 40h10" />
        <path d="M22 24v6M19 27h6M92 60v5M89.5 62.5h5" stroke="#a39eb0" stroke-width="1.6" />
      </g>
      <circle cx="32" cy="44" r="1.5" fill="#a39eb0" />
      <circle cx="84" cy="19" r="1.5" fill="#a39eb0" />
    </svg>
  );
}

interface CurrencyArtProps {
  size?: number;
}

/** The icon of coins, which people spend. */
export function CoinArt(props: CurrencyArtProps) {
  // Centred on 12, 12 in the 24-unit box of CurrencyArt: the outer radius of 10.5 leaves 1.5 units
  // free on each side.
  return (
    <CurrencyArt {...props}>
      <circle cx="12" cy="12" r="10.5" fill="#f59b1c" />
      <circle cx="12" cy="12" r="8" fill="#ffd257" />
      <path d="M12 7.2l4.8 4.8-4.8 4.8L7.2 12z" fill="#f59b1c" />
    </CurrencyArt>
  );
}

/** The icon of points, which people earn. */
export function GemArt(props: CurrencyArtProps) {
  // The first path is the whole outline; the two lighter facets lie on it and must come after it.
  return (
    <CurrencyArt {...props}>
      <path d="M6.5 4h11L22 10 12 21 2 10z" fill="#3fa9f5" />
      <path d="M6.5 4L8 10h8l1.5-6z" fill="#b5e4ff" />
      <path d="M8 10h8l-4 11z" fill="#74cbff" />
    </CurrencyArt>
  );
}

/**
 * Children draw in a box of 24 by 24 whatever the size: at the usual 18, one unit is 0.75 pixels.
 * `flex: none` keeps a long text in the same row from squeezing the icon.
 */
function CurrencyArt({ size = 18, children }: CurrencyArtProps & { children: ComponentChildren }) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      aria-hidden="true"
      style={{ display: 'block', flex: 'none' }}
    >
      {children}
    </svg>
  );
}

/** The picture of a person who has none or hides it. */
export function NobodyArt() {
  // Fills its parent, which must therefore have a size. The empty `alt` marks it as decoration,
  // and `draggable` is off so that a drag does not pick up the image.
  return (
    <img
      src={nobodyUrl}
      alt=""
      draggable={false}
      style={{ display: 'block', width: '100%', height: '100%' }}
    />
  );
}
