import type { ReadonlySignal } from '@preact/signals-core';
import type { ComponentChildren, CSSProperties } from 'preact';
import { type TextSize, textSizes } from '../frame/theme.ts';

export interface TextProps {
  children?: ComponentChildren | ReadonlySignal<string | number>;
  /** A size of the theme. A number, in pixels, only where a text has a size of its own. */
  size?: TextSize | number;
  weight?: number;
  color?: string;
  spacing?: number;
  lineHeight?: number;
  align?: 'left' | 'center' | 'right';
  /** The text is cut with an ellipsis after this many lines. */
  lines?: number;
  /** The HTML element, where its meaning matters: a heading, a label. */
  as?: 'span' | 'div' | 'p' | 'h1' | 'h2' | 'h3' | 'label';
  grow?: number;
  style?: CSSProperties;
  class?: string;
}

export function Text({ as: Tag = 'div', children, lines, grow, ...look }: TextProps) {
  const style: CSSProperties = {
    fontSize: typeof look.size === 'string' ? textSizes[look.size] : look.size,
    fontWeight: look.weight,
    color: look.color,
    letterSpacing: look.spacing,
    lineHeight: look.lineHeight,
    textAlign: look.align,
    ...(grow === undefined ? undefined : { flex: `${grow} 1 0%`, minWidth: 0 }),
    ...(lines === 1 ? { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' } : undefined),
    ...(lines && lines > 1
      ? { display: '-webkit-box', WebkitBoxOrient: 'vertical', WebkitLineClamp: lines, overflow: 'hidden' }
      : undefined),
    ...look.style,
  };
  return (
    <Tag class={look.class} style={style}>
      {children as ComponentChildren}
    </Tag>
  );
}
