/*
 * Drives `ZoomableImage` with made-up pointer events in a frame of 400 by 400 and reads the result
 * from the computed transform of the image. Gestures are sent only after the spinner has gone,
 * because zooming is attached once the picture has loaded. Places are compared after `rest`, when
 * the animations that follow a release have ended.
 */
import { expect, test } from 'vitest';
import { render } from '#testing/render.tsx';
import { ZoomableImage } from './zoomable_image.tsx';

const picture = (width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"/>`)}`;

/** Shows the picture in a frame of 400 by 400 in the corner of the screen. */
async function show(src: string) {
  const view = render(
    <div style={{ width: 400, height: 400 }}>
      <ZoomableImage src={src} label="照片" />
    </div>,
  );
  const image = view.getByRole('img', { name: '照片' }).element() as HTMLImageElement;
  await expect.poll(() => view.getByRole('progressbar').elements()).toHaveLength(0);
  const finger = (type: string, pointerId: number, clientX: number, clientY: number) =>
    image.dispatchEvent(new PointerEvent(type, { pointerId, clientX, clientY, bubbles: true }));
  const place = () => {
    // `a` is the scale, `e` and `f` are the shift in x and y.
    const { a, e, f } = new DOMMatrix(getComputedStyle(image).transform);
    return [a, e, f].map((value) => Number(value.toFixed(2)));
  };
  const rest = () => Promise.all(image.getAnimations().map((way) => way.finished));
  return { view, finger, place, rest };
}

// The fingers start 50 apart, so a spread of 100 asks for 2, 1000 for 20 and 25 for 0.5. The last
// two go past the limits: `held` is the size under the fingers, `left` the one after they let go.
test.each([
  ['twice as far apart: twice the size', 100, 2, 2],
  ['further than fingers may go, and back to the largest', 1000, 4.8, 4],
  ['together', 25, 0.64, 0.8],
])('two fingers enlarge a picture: %s', async (_, spread, held, left) => {
  const { finger, place, rest } = await show(picture(400, 400));
  finger('pointerdown', 1, 175, 200);
  finger('pointerdown', 2, 225, 200);
  // Both fingers end equally far from 200, the middle of the frame, so the picture grows without a
  // shift.
  finger('pointermove', 1, 200 - spread / 2, 200);
  finger('pointermove', 2, 200 + spread / 2, 200);
  expect(place()[0]).toBe(held);
  finger('pointerup', 1, 0, 200);
  finger('pointerup', 2, 400, 200);
  await rest();
  expect(place()).toEqual([left, 0, 0]);
});

test('an enlarged picture moves up to its edges, a fitted one stays', async () => {
  const { view, finger, place, rest } = await show(picture(400, 100)); // 100 high in the frame, 200 when enlarged
  const pull = async () => {
    finger('pointerdown', 1, 200, 200);
    // 700 to the right and 190 down, further than the picture may move in either direction.
    finger('pointermove', 1, 900, 390);
    finger('pointerup', 1, 900, 390);
    await rest();
  };
  await pull();
  expect(place()).toEqual([1, 0, 0]);
  finger('pointerdown', 1, 150, 200);
  finger('pointerdown', 2, 250, 200);
  // From 100 apart to 200: twice the size.
  finger('pointermove', 2, 350, 200);
  finger('pointerup', 1, 150, 200);
  finger('pointerup', 2, 350, 200);
  await pull();
  // At twice the size it is 800 by 200. It can move (800 - 400) / 2 = 200 sideways, but not up or
  // down, as 200 still fits into 400.
  expect(place()).toEqual([2, 200, 0]);
  const frame = view.element().firstElementChild as HTMLElement;
  // Fitted to 200 it is 400 wide when enlarged, which leaves (400 - 200) / 2 = 100 to each side.
  frame.style.width = '200px'; // the phone is turned
  await expect.poll(place).toEqual([2, 100, 0]);
});

test('says when the picture cannot be loaded', async () => {
  const view = render(<ZoomableImage src="data:image/png,none" label="照片" />);
  await expect.element(view.getByText('图片打不开')).toBeVisible();
});
