import { effect } from '@preact/signals-core';
import type { CSSProperties } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { Scope } from '#core/scope.ts';
import { ValueHolder } from '#core/value_holder.ts';

interface PaintArea {
  readonly width: number;
  readonly height: number;
}

/** Draws on an empty canvas, in logical pixels. Runs again when a signal it reads changes. */
export type Paint<T> = (canvas: CanvasRenderingContext2D, area: PaintArea, input: T) => void;

interface PainterProps<T> {
  paint: Paint<T>;
  /** A new value is painted again. */
  input: T;
  /** The accessible name, where no text beside the drawing says the same. */
  label?: string;
  style?: CSSProperties;
}

/** A canvas drawing at the screen's resolution that fills its area. Out of sight it is not repainted. */
export function Painter<T>({ paint, input, label, style }: PainterProps<T>) {
  const element = useRef<HTMLCanvasElement>(null);
  const latest = useRef(new ValueHolder({ paint, input })).current;
  useLayoutEffect(() => {
    latest.value = { paint, input };
  }, [paint, input]);
  useLayoutEffect(() => keepPainted(element.current as HTMLCanvasElement, latest), []);
  return (
    <canvas
      ref={element}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      style={{ display: 'block', width: '100%', height: '100%', ...style }}
    />
  );
}

function keepPainted<T>(canvas: HTMLCanvasElement, latest: ValueHolder<{ paint: Paint<T>; input: T }>) {
  const context = canvas.getContext('2d');
  if (!context) return;
  const scope = new Scope();
  const inSight = new ValueHolder(false);
  const area = new ValueHolder<PaintArea>({ width: 0, height: 0 });

  const sight = new IntersectionObserver((entries) => {
    inSight.value = entries.at(-1)?.isIntersecting ?? false;
  });
  sight.observe(canvas);
  scope.own(() => sight.disconnect());

  const sizes = new ResizeObserver((entries) => {
    const size = entries.at(-1)?.contentRect;
    if (size) area.value = { width: size.width, height: size.height };
  });
  sizes.observe(canvas);
  scope.own(() => sizes.disconnect());

  const stop = effect(() => {
    const { width, height } = area.value;
    if (!inSight.value || width === 0 || height === 0) return;
    const columns = Math.round(width * devicePixelRatio);
    const rows = Math.round(height * devicePixelRatio);
    if (canvas.width !== columns) canvas.width = columns;
    if (canvas.height !== rows) canvas.height = rows;
    context.reset();
    context.scale(columns / width, rows / height);
    latest.value.paint(context, area.value, latest.value.input);
  });
  scope.own(stop);
  return () => scope.release();
}
