/*
 * Drives the crop editor with real drags and reads the chosen area from the view object, which is
 * in pixels of the picture and not of the screen. Each test waits by polling, since the picture
 * loads and the layout settles after rendering.
 */
import { expect, test } from 'vitest';
import { drag } from '#testing/drag.ts';
import { render } from '#testing/render.tsx';
import { CropEditor, CropView } from './crop_editor.tsx';
import { texts } from './texts.ts';

/**
 * Nothing is drawn, as only the size of the picture matters.
 */
function draw(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d');
  return canvas.convertToBlob();
}

test('chooses the middle at first, and another part after a drag', async () => {
  const view = new CropView();
  const picture = await draw(800, 400);
  render(
    <div style={{ width: 240, height: 500 }}>
      <CropEditor picture={picture} ratio={1} view={view} />
    </div>,
  );
  // The largest square in 800 by 400 has sides of 400, and (800 - 400) / 2 leaves 200 on the left.
  await expect.poll(() => view.area).toEqual({ left: 200, top: 0, width: 400, height: 400 });
  const held = await drag({ x: 120, y: 250 }, { x: 170, y: 250 }); // 50 on the screen are 100 in the picture
  await held.lift();
  await expect.poll(() => view.area?.left).toBeLessThanOrEqual(100);
  expect(view.area).toMatchObject({ top: 0, width: 400, height: 400 });
});

test('the chosen part stays the same when the phone is turned', async () => {
  const view = new CropView();
  const picture = await draw(1200, 400);
  const show = (width: number, height: number) =>
    render(
      <div style={{ width, height }}>
        <CropEditor picture={picture} ratio={1} view={view} />
      </div>,
    );
  show(240, 500);
  await expect.poll(() => view.area).toEqual({ left: 400, top: 0, width: 400, height: 400 });
  // The drag of 210 is worth 420 in the picture, more than the 400 that remain, so the area stops
  // at the edge: 1200 - 400 = 800.
  await (await drag({ x: 220, y: 250 }, { x: 10, y: 250 })).lift();
  const end = { left: 800, top: 0, width: 400, height: 400 };
  await expect.poll(() => view.area).toEqual(end);
  show(400, 140);
  // Waiting for the new frame matters, because the old area would pass the next check before
  // anything had changed.
  await expect.poll(() => document.querySelector('.crop-frame')!.clientWidth).toBe(100);
  await expect.poll(() => view.area).toEqual(end);
});

test('after a picture that cannot be opened another one can be chosen', async () => {
  // Both pictures share this one view object, so the failure of the first must be cleared by the
  // second.
  const cropped = new CropView();
  const show = (picture: Blob) =>
    render(
      <div style={{ height: 400 }}>
        <CropEditor picture={picture} ratio={1} view={cropped} />
      </div>,
    );
  const view = show(new Blob(['no picture'], { type: 'image/png' }));
  await expect.element(view.getByText(texts.unreadable)).toBeVisible();
  expect([cropped.unreadable, cropped.area]).toEqual([true, null]);
  show(await draw(30, 20));
  // The square has sides of 20, and (30 - 20) / 2 gives 5.
  await expect.poll(() => cropped.area).toEqual({ left: 5, top: 0, width: 20, height: 20 });
  expect(cropped.unreadable).toBe(false);
});
