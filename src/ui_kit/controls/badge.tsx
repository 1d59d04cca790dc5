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
  const size = dot ? 8 : 17;
  return (
    <span
      style={{
        display: 'inline-flex',
        flex: 'none',
        alignItems: 'center',
        justifyContent: 'center',
        minWidth: size,
        height: size,
        padding: dot ? 0 : '0 5px',
        borderRadius: size,
        background: colors.accent,
        color: colors.lightText,
        font: `700 ${textSizes.compact}px/1 ${figureFont}`,
        ...style,
      }}
    >
      {dot ? null : count > 99 ? '99+' : count}
    </span>
  );
}
