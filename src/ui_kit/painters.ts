import type { Paint } from './painter.tsx';
import { fontFamily } from './theme.ts';

/* Drawings for a `Painter`. */

const TURN = Math.PI * 2;

/** Three bars for a level from 0 to 1, in a square of 12. */
export const paintLevel: Paint<number> = (canvas, { width, height }, level) => {
  canvas.strokeStyle = '#ffa724';
  canvas.lineWidth = 3;
  for (const [x, offset] of [
    [width / 2 - 5, 0.3],
    [width / 2, 0.8],
    [width / 2 + 5, 0.6],
  ] as const) {
    canvas.beginPath();
    canvas.moveTo(x, height);
    canvas.lineTo(x, Math.abs(1 - level - offset) * height);
    canvas.stroke();
  }
};

export interface DuelSide {
  readonly fromLeft: boolean;
  /** Of the whole width, from 0 to 1. */
  readonly share: number;
  readonly label: string;
  readonly fill: readonly string[];
  /** Light on the upper half. */
  readonly gloss: readonly string[];
}

const LABEL_GAP = 5;

/** One side of a bar that two share. Its label stands within it, or beside it while it is short. */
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

/** A ring around something that is celebrated. */
export const paintGradientRing: Paint<unknown> = (canvas, { width, height }) => {
  const top = (height - width) / 2;
  canvas.strokeStyle = gradient(canvas, ['#ff599e', '#ffab68'], [0, top + width, width, top]);
  canvas.lineWidth = 6;
  canvas.beginPath();
  canvas.arc(width / 2, height / 2, width / 2 - 3, 0, TURN);
  canvas.stroke();
};

/** A stroke that leaves the left edge and comes back to it. */
export const paintCurvedStroke: Paint<string> = (canvas, { width, height }, color) => {
  canvas.strokeStyle = color;
  canvas.lineWidth = 3;
  canvas.lineCap = 'round';
  canvas.beginPath();
  canvas.moveTo(0, 0);
  canvas.quadraticCurveTo(width * 0.75, height / 2, 0, height);
  canvas.stroke();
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
