import { fontFamily } from '../frame/theme.ts';
import type { Paint } from './painter.tsx';

/* Drawings for a `Painter`. */

export interface DuelSide {
  readonly fromLeft: boolean;
  /** The share of the whole width, from 0 to 1. */
  readonly share: number;
  readonly label: string;
  readonly fill: readonly string[];
  /** The colours of the highlight on the upper half. */
  readonly gloss: readonly string[];
}

const LABEL_GAP = 5;

/** Paints one side of a two-sided score bar. The label stands inside the side, or beside it while it is short. */
export const paintDuelSide: Paint<DuelSide> = (canvas, { width, height }, side) => {
  const length = width * Math.min(Math.max(side.share, 0), 1);
  const left = side.fromLeft ? 0 : width - length;
  if (length > 0) {
    canvas.beginPath();
    canvas.roundRect(left, 0, length, height, height / 2);
    canvas.fillStyle = gradient(canvas, side.fill, [left, 0, left + length, 0]);
    canvas.fill();
    canvas.globalCompositeOperation = 'screen';
    canvas.fillStyle = gradient(canvas, side.gloss, [0, 0, 0, height / 2]);
    canvas.fill();
    canvas.globalCompositeOperation = 'source-over';
  }
  canvas.font = `600 11px ${fontFamily}`;
  canvas.fillStyle = '#fff4fc';
  canvas.textBaseline = 'middle';
  const text = canvas.measureText(side.label).width;
  const start = text < length - 2 * LABEL_GAP ? LABEL_GAP : length + LABEL_GAP;
  canvas.fillText(side.label, side.fromLeft ? start : width - start - text, (height + 1) / 2);
};

function gradient(
  canvas: CanvasRenderingContext2D,
  colors: readonly string[],
  line: readonly [number, number, number, number],
): CanvasGradient {
  const made = canvas.createLinearGradient(...line);
  for (const [at, color] of colors.entries()) made.addColorStop(at / Math.max(colors.length - 1, 1), color);
  return made;
}
