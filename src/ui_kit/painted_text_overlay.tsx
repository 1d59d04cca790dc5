import { type Paint, Painter } from './painter.tsx';
import { fontFamily } from './theme.ts';

const SIZE = 20;
const DISTANCE = 100;
const ANGLE = -0.4;
const OPACITY = 0.2;

/** Writes a text faintly and slanting all over what it lies on. Touches go through. */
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
  canvas.translate(width / 2, height / 2);
  canvas.rotate(ANGLE);
  const step = canvas.measureText(text).width + DISTANCE;
  const reach = Math.hypot(width, height) / 2;
  for (let row = 0, y = -reach; y < reach; row++, y += DISTANCE) {
    // Every other row is moved by half a step, so that no column stays empty.
    for (let x = -reach - (row % 2) * (step / 2); x < reach; x += step) canvas.fillText(text, x, y);
  }
};
