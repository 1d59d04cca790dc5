/*
 * Draws a small picture of a feed layout as SVG: one tall card for the pager, four uneven cards in
 * two columns for any other layout.
 */
import { useId } from 'preact/hooks';
import type { FeedLayout } from '#account/settings_provider.ts';

/** One picture after the other, or many beside each other. */
export function FeedLayoutArt({ layout }: { layout: FeedLayout }) {
  // Both layouts' pictures may be in the document at once, so each gradient needs its own id for
  // the url reference.
  const id = useId();
  // Each card is x, y, width and height in viewBox units. The dot sits 13 in from the right edge
  // and 14 down: the single card puts it at 44 + 72 - 13 = 103 and 10 + 14 = 24.
  const cards =
    layout.name === 'pager'
      ? [[44, 10, 72, 116]]
      : [
          [30, 10, 47, 66],
          [83, 10, 47, 46],
          [30, 82, 47, 44],
          [83, 62, 47, 64],
        ];
  return (
    <svg viewBox="0 0 160 136" width={160} height={136} aria-hidden="true" style={{ display: 'block' }}>
      <defs>
        <linearGradient id={id} x1="0" y1="0" x2="0.5" y2="1">
          <stop offset="0" stop-color="#5b3a6e" />
          <stop offset="0.6" stop-color="#b0566b" />
          <stop offset="1" stop-color="#f0a36f" />
        </linearGradient>
      </defs>
      {cards.map(([x, y, width, height]) => (
        <g key={`${x} ${y}`}>
          <rect x={x} y={y} width={width} height={height} rx="9" fill={`url(#${id})`} />
          <circle cx={x! + width! - 13} cy={y! + 14} r="5" fill="#ffe6bd" />
        </g>
      ))}
    </svg>
  );
}
