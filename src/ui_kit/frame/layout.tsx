import type { ComponentChildren, CSSProperties } from 'preact';

type Edges =
  number | readonly [vertical: number, horizontal: number] | readonly [number, number, number, number];

/** Lengths are in logical pixels. Use `style` for everything else. */
interface BoxProps {
  children?: ComponentChildren;
  width?: number | string;
  height?: number | string;
  /** One number for all sides, [vertical, horizontal], or [top, right, bottom, left]. */
  padding?: Edges;
  margin?: Edges;
  background?: string;
  radius?: number;
  /** The share of the free space of a row or column that the box takes. It may also shrink. */
  grow?: number;
  clip?: boolean;
  style?: CSSProperties;
  class?: string;
}

const edges = (sides: Edges | undefined) =>
  typeof sides === 'number' || sides === undefined ? sides : sides.map((side) => `${side}px`).join(' ');

function boxStyle({
  width,
  height,
  padding,
  margin,
  background,
  radius,
  grow,
  clip,
  style,
}: BoxProps): CSSProperties {
  return {
    width,
    height,
    padding: edges(padding),
    margin: edges(margin),
    background,
    borderRadius: radius,
    ...(grow === undefined ? undefined : { flex: `${grow} 1 0%`, minWidth: 0, minHeight: 0 }),
    ...(clip ? { overflow: 'hidden' } : undefined),
    ...style,
  };
}

export function Box(props: BoxProps) {
  return (
    <div class={props.class} style={boxStyle(props)}>
      {props.children}
    </div>
  );
}

type Align = 'start' | 'center' | 'end' | 'stretch' | 'baseline';
type Justify = 'start' | 'center' | 'end' | 'between' | 'around';

interface FlexProps extends BoxProps {
  gap?: number;
  /** The alignment across the direction. Defaults to the middle for a row, the full width for a column. */
  align?: Align;
  /** The alignment along the direction. */
  justify?: Justify;
  wrap?: boolean;
}

const place = {
  start: 'flex-start',
  end: 'flex-end',
  between: 'space-between',
  around: 'space-around',
} as const;
const placed = (value: Align | Justify | undefined) =>
  value && value in place ? place[value as keyof typeof place] : value;

function Flex({ direction, ...props }: FlexProps & { direction: 'row' | 'column' }) {
  const style: CSSProperties = {
    display: 'flex',
    flexDirection: direction,
    gap: props.gap,
    alignItems: placed(props.align ?? (direction === 'row' ? 'center' : 'stretch')),
    justifyContent: placed(props.justify),
    flexWrap: props.wrap ? 'wrap' : undefined,
    ...props.style,
  };
  return <Box {...props} style={style} />;
}

export function Row(props: FlexProps) {
  return <Flex direction="row" {...props} />;
}

export function Column(props: FlexProps) {
  return <Flex direction="column" {...props} />;
}

export function Center(props: FlexProps) {
  return <Flex direction="column" align="center" justify="center" {...props} />;
}

/** Stacks its children on top of each other. Place them with `Positioned`. */
export function Stack(props: BoxProps) {
  return <Box {...props} style={{ position: 'relative', ...props.style }} />;
}

interface PositionedProps extends BoxProps {
  top?: number | string;
  right?: number | string;
  bottom?: number | string;
  left?: number | string;
  /** All four sides at 0. */
  fill?: boolean;
}

export function Positioned({ top, right, bottom, left, fill, ...props }: PositionedProps) {
  const place = fill ? { inset: 0 } : { top, right, bottom, left };
  return <Box {...props} style={{ position: 'absolute', ...place, ...props.style }} />;
}

/** Empty space along a row or column. */
export function Gap({ size }: { size: number }) {
  return <div style={{ flex: 'none', width: size, height: size }} />;
}

/** Takes up the free space of a row or column. Several spacers share it. */
export function Spacer({ grow = 1 }: { grow?: number }) {
  return <div style={{ flex: `${grow} 1 0%` }} />;
}
