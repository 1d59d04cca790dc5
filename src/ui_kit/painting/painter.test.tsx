/*
 * Checks when Painter calls its paint function and what then stands on the canvas. The first test
 * changes the input, a signal and the size in turn and counts the calls. The second keeps the
 * drawing below the visible part of a scroller until it is scrolled there.
 */
import { expect, test, vi } from 'vitest';
import { ValueHolder } from '#core/value_holder.ts';
import { render } from '#testing/render.tsx';
import { type Paint, Painter } from './painter.tsx';

const frames = async (count: number) => {
  for (; count > 0; count--) await new Promise(requestAnimationFrame);
};

test('paints at the screen’s resolution, and again only when the input, the size or a signal changes', async () => {
  const lit = new ValueHolder(false);
  // Reading the signal in here, not outside, is what makes a change of it repaint.
  const paint = vi.fn<Paint<string>>((canvas, { width, height }, color) => {
    canvas.fillStyle = lit.value ? 'white' : color;
    canvas.fillRect(0, 0, width, height);
  });
  const drawing = (input: string, width: number) => (
    <div style={{ width, height: 40 }}>
      <Painter paint={paint} input={input} label="图案" />
    </div>
  );
  const view = render(drawing('red', 60));
  await expect.poll(() => paint.mock.calls.length).toBe(1);
  const canvas = view.getByRole('img', { name: '图案' }).element() as HTMLCanvasElement;
  // The last pixel has the colour only if the drawing is scaled up to the full resolution.
  const corner = () => [
    ...(canvas.getContext('2d')?.getImageData(canvas.width - 1, canvas.height - 1, 1, 1).data ?? []),
  ];
  expect([canvas.width, canvas.height]).toEqual([60 * devicePixelRatio, 40 * devicePixelRatio]);
  expect(corner()).toEqual([255, 0, 0, 255]);

  render(drawing('red', 60));
  // Waits so that an unwanted repaint would have time to show.
  await frames(3);
  expect(paint).toHaveBeenCalledOnce();
  render(drawing('blue', 60));
  await expect.poll(corner).toEqual([0, 0, 255, 255]);
  lit.value = true;
  // There is no polling here: the repaint must be done when the assignment returns.
  expect(corner()).toEqual([255, 255, 255, 255]);
  render(drawing('blue', 90));
  await expect.poll(() => canvas.width).toBe(90 * devicePixelRatio);
  // Red, blue, the signal and the new width make four.
  expect(paint).toHaveBeenCalledTimes(4);
});

test('a drawing out of sight is painted once it comes into sight', async () => {
  const paint = vi.fn();
  const view = render(
    <div style={{ height: 200, overflow: 'auto' }} data-testid="scroller">
      <div style={{ height: 1000 }} />
      <div style={{ width: 50, height: 50 }}>
        <Painter paint={paint} input={1} />
      </div>
    </div>,
  );
  await frames(5);
  expect(paint).not.toHaveBeenCalled();
  view.getByTestId('scroller').element().scrollTop = 1000;
  await expect.poll(() => paint.mock.calls.length).toBe(1);
});
