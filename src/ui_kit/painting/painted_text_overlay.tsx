/*
 * Fills an area with slanting rows of one text, and leaves size, resolution and repainting to
 * Painter, which sees the same module-level paint function on every render.
 */
import { fontFamily } from '../frame/theme.ts';
import { type Paint, Painter } from './painter.tsx';

const SIZE = 20;
const GAP = 100;
const ANGLE = -0.4;
const OPACITY = 0.2;

/** A watermark: faint, slanting text repeated over the whole area. Touches pass through. */
export function PaintedTextOverlay({ text }: { text: string }) {
  return (
    <Painter
      paint={paintText}
      input={text}
      style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}
    />
  );
}

const paintText: Paint<string> = (canvas, { width, height }, text) => {
  canvas.font = `${SIZE}px ${fontFamily}`;
  canvas.fillStyle = `rgb(255 255 255 / ${OPACITY})`;
  canvas.textAlign = 'center';
  canvas.textBaseline = 'middle';
  canvas.translate(width / 2, height / 2);
  canvas.rotate(ANGLE);
  const { width: length, fontBoundingBoxAscent, fontBoundingBoxDescent } = canvas.measureText(text);
  const [across, down] = [length + GAP, fontBoundingBoxAscent + fontBoundingBoxDescent + GAP];
  // The whole diagonal reaches past the corners at any angle: for 300 by 400 it is 500, and the
  // corners are 250 from the middle.
  const reach = Math.hypot(width, height);
  // GAP keeps both steps above zero, so the loops end even for an empty text.
  for (let x = -reach; x <= reach; x += across) {
    for (let y = -reach; y <= reach; y += down) canvas.fillText(text, x, y);
  }
};
