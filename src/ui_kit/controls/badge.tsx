import type { CSSProperties } from 'preact';
import { colors, textSizes } from '../frame/theme.ts';
import { figureFont } from '../text/figures.ts';

export interface BadgeProps {
  /** A count of 0 shows no badge. */
  count: number;
  /** Shows a dot in place of the number. */
  dot?: boolean;
  style?: CSSProperties;
}

export function Badge({ count, dot, style }: BadgeProps) {
  if (count <= 0) return null;
  return (
    <span
      style={{
        display: 'inline-flex',
        flex: 'none',
        alignItems: 'center',
        justifyContent: 'center',
        // `lh` follows larger text, `em` does not. A single digit stands in a circle.
        ...(dot ? { width: 8, height: 8 } : { minWidth: '1lh', padding: '0 5px' }),
        borderRadius: 99,
        background: colors.accent,
        color: colors.lightText,
        font: `700 ${textSizes.compact}px/1.3 ${figureFont}`,
        ...style,
      }}
    >
      {dot ? null : count > 99 ? '99+' : count}
    </span>
  );
}
